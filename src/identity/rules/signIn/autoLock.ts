export const AUTO_LOCK_IDLE_MS = 300_000;

/** A till stays signed in through quiet hours. */
const NO_AUTO_LOCK_ROLES: readonly string[] = ["cashier"];

export function isAutoLockedRole(role: string | null | undefined): boolean {
  return !!role && !NO_AUTO_LOCK_ROLES.includes(role);
}

export function shouldAutoLock(role: string | null | undefined, idleMs: number, limitMs: number): boolean {
  return isAutoLockedRole(role) && idleMs >= limitMs;
}
