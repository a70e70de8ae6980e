// An empty outbox doesn't show that the device is up to date: it may be hearing nothing from the others.

let isStalled = false;
const listeners = new Set<() => void>();

/** Whether the last run was skipped or failed. */
export function isSyncStalled(): boolean {
  return isStalled;
}

export function setSyncStalled(stalled: boolean): void {
  if (isStalled === stalled) return;
  isStalled = stalled;
  announceSyncChange();
}

/** Tells the screens that the status they show has changed behind them. */
export function announceSyncChange(): void {
  for (const listener of listeners) listener();
}

/** Returns the function that ends the subscription. */
export function subscribeToSyncChanges(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
