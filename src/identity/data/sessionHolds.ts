const holds = new Set<Promise<unknown>>();

/** Runs work that must not be cut short by a loss of access, such as a payment: the session ends after it. */
export function holdingSession<Result>(work: () => Promise<Result>): Promise<Result> {
  const hold = work().finally(() => holds.delete(hold));
  holds.add(hold);
  return hold;
}

export async function waitForSessionHolds(): Promise<void> {
  while (holds.size > 0) await Promise.allSettled(holds);
}
