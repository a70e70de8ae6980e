import { DAY_MS, MINUTE_MS, parseInstant } from "#src/lib/dates.ts";

/**
 * `operational` reads every change once and in order, and is never started over. The others only bring
 * sooner what it would bring, or bring it again: `workspace` what a stored workspace overwrote or a backlog
 * skipped, `loyalty` the customers' points on a new device, `recent` the last day while a long backlog is being read,
 * `kds` the kitchen's orders between two runs.
 */
export type PullScope = "operational" | "workspace" | "loyalty" | "recent" | "kds";

/** Idle, only `since` is set; inside an unfinished sequence of pages the other two are as well. */
export type PullCursor = {
  since: string | null;
  continue_after: string | null;
  sequence_read_at: string | null;
};

export const NO_CURSOR: PullCursor = { since: null, continue_after: null, sequence_read_at: null };

/** Some records are skipped for good (those of other devices), so none may hold the cursor for longer. */
const MAX_PULL_BACK_MS = 10 * MINUTE_MS;

/** Where the next pull starts: the read instant, held back so that skipped records are asked for again. */
export function pulledBackReadInstant(readAt: string, earliestSkippedAt: string | null): string {
  const read = parseInstant(readAt);
  const skipped = parseInstant(earliestSkippedAt);
  if (read === null || skipped === null || skipped >= read) return readAt;
  return new Date(Math.max(skipped, read - MAX_PULL_BACK_MS)).toISOString();
}

/** Where the last day of a backlog starts; null unless the cursor is inside one that goes further back. */
export function lastDayOfBacklog({ since, sequence_read_at }: PullCursor): string | null {
  const readAt = parseInstant(sequence_read_at);
  if (readAt === null || (parseInstant(since) ?? 0) >= readAt - DAY_MS) return null;
  return new Date(readAt - DAY_MS).toISOString();
}

/** The cursor, moved up if it is behind: history is the operational pull's alone to read. */
export function pastHistory(cursor: PullCursor, operational: PullCursor): PullCursor {
  const since = lastDayOfBacklog(operational) ?? operational.since;
  const reached = parseInstant(cursor.sequence_read_at ?? cursor.since) ?? 0;
  return reached < (parseInstant(since) ?? 0) ? { ...NO_CURSOR, since } : cursor;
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
