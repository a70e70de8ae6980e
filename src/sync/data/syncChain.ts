import { createLock } from "#src/lib/createLock.ts";

/**
 * Runs pushes and pulls one at a time. Were they to overlap, a page fetched before an edit was
 * acknowledged would be restored over the now synced row. A step must not wait for another step.
 */
export const onSyncChain = createLock();
