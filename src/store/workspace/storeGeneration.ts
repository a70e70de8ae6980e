let generation = 0;

/**
 * Changes whenever the workspace is stored, replaced or wiped. Work that waits on the network compares
 * it inside its own transaction, to learn whether what it fetched still belongs to this store.
 */
export function getStoreGeneration(): number {
  return generation;
}

export function advanceStoreGeneration(): void {
  generation += 1;
}
