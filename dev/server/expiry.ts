/**
 * Expiry instants as ISO text, live only while strictly later than now.
 */
export function isoFromNow(offsetMs: number): string {
  return new Date(Date.now() + offsetMs).toISOString();
}

export function isLive(expiring: { expiresAt: string }): boolean {
  return Date.parse(expiring.expiresAt) > Date.now();
}
