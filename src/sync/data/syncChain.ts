let lastStep: Promise<unknown> = Promise.resolve();

/**
 * Runs pushes and pulls one at a time. Were they to overlap, a page fetched before an edit was
 * acknowledged would be restored over the now synced row. A step must not wait for another step.
 */
export function onSyncChain<T>(step: () => Promise<T>): Promise<T> {
  const result = lastStep.then(step);
  lastStep = result.catch(() => {});
  return result;
}
