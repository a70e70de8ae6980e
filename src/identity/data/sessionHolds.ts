import { wait } from "#src/lib/wait.ts";

/** A card terminal may never answer. Work that outlasts this goes on without the session. */
const LONGEST_HOLD_MS = 30_000;

const holds = new Set<Promise<unknown>>();

/** Runs work that must not be cut short by a loss of access, such as a payment: the session ends after it. */
export function holdingSession<Result>(work: () => Promise<Result>): Promise<Result> {
  const hold = work().finally(() => holds.delete(hold));
  holds.add(hold);
  return hold;
}

export async function waitForSessionHolds(): Promise<void> {
  if (holds.size > 0) await Promise.race([Promise.allSettled(holds), wait(LONGEST_HOLD_MS)]);
}
