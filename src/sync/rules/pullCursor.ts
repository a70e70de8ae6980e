import { MINUTE_MS, parseInstant } from "#src/lib/dates.ts";

/** Some records are skipped for good (those of other devices), so none may hold the cursor for longer. */
const MAX_PULL_BACK_MS = 10 * MINUTE_MS;

/** Where the next pull starts: the read instant, held back so that skipped records are asked for again. */
export function pulledBackReadInstant(readAt: string, earliestSkippedAt: string | null): string {
  const read = parseInstant(readAt);
  const skipped = parseInstant(earliestSkippedAt);
  if (read === null || skipped === null || skipped >= read) return readAt;
  return new Date(Math.max(skipped, read - MAX_PULL_BACK_MS)).toISOString();
}

/** A candidate that is no instant is ignored. */
export function earliestInstant(kept: string | null, candidate: string | null = null): string | null {
  const keptTime = parseInstant(kept);
  const candidateTime = parseInstant(candidate);
  if (candidateTime === null) return kept;
  return keptTime === null || candidateTime < keptTime ? candidate : kept;
}

/** Names the set of types that a cursor was made for; a cursor for another set would miss records. */
export function toTypesKey(aggregateTypes: readonly string[]): string {
  return aggregateTypes.toSorted().join(",");
}
