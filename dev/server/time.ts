/**
 * Gives time spans in milliseconds and ISO timestamps in UTC.
 */
export const MINUTE_MS = 60_000;
export const HOUR_MS = 60 * MINUTE_MS;
export const DAY_MS = 24 * HOUR_MS;

export function nowIso(): string {
  return new Date().toISOString();
}

export function isoFromNow(offsetMs: number): string {
  return new Date(Date.now() + offsetMs).toISOString();
}

export function isLive(expiring: { expiresAt: string }): boolean {
  // An unreadable date parses to NaN, so it counts as expired.
  return Date.parse(expiring.expiresAt) > Date.now();
}
