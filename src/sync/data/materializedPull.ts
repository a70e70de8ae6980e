import { HOUR_MS, MINUTE_MS, parseInstant } from "#src/lib/dates.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getStoreGeneration } from "#src/store/workspace/storeGeneration.ts";
import {
  loadBackendMaterializedRecords,
  loadBackendMaterializedRecordsPage,
  type SyncCaller,
} from "../api/syncApi.ts";
import { earliestInstant, pulledBackReadInstant, toTypesKey } from "../rules/pullCursor.ts";
import { loadPullCursor, type PullCursor, type PullScope, savePullCursor } from "./pullCursors.ts";
import { restoreOperationalRecordsFromBackendMaterializedRecords } from "./restore/restoreRecords.ts";
import { onSyncChain } from "./syncChain.ts";

const EPOCH = "1970-01-01T00:00:00.000Z";
const MAX_PAGES_PER_CALL = 5;
const REWIND_MS = HOUR_MS;
const MIN_REWIND_INTERVAL_MS = 30 * MINUTE_MS;

const lastRewindAt = new Map<PullScope, number>();

export type PullOptions = {
  scope: PullScope;
  aggregateTypes: readonly string[];
  /** Asks again for the last hour, at most every half hour, to pick up what was skipped. */
  rewind?: boolean;
  /** Reads one page without a cursor, and leaves the cursor alone. */
  fullPull?: boolean;
  now?: () => Date;
};

/** Who pulls, into which database, and whether that database has been wiped or reset since. */
export type Puller = { db: LocalDatabase; session: SyncCaller; isObsolete: () => boolean };

/** A run of pages: `since` opens one, `after` resumes one whose first page was read at `readAt`. */
type Sequence = { since?: string; after?: string; readAt?: string; rewound?: boolean };

export function createPuller(db: LocalDatabase, session: SyncCaller): Puller {
  const generation = getStoreGeneration();
  return { db, session, isObsolete: () => getStoreGeneration() !== generation };
}

/** Restores what changed on the server since the scope's last pull. Tells how many records it read. */
export function pullMaterializedRecords(
  db: LocalDatabase,
  session: SyncCaller,
  options: PullOptions,
): Promise<number> {
  const puller = createPuller(db, session);
  return onSyncChain(() => pullHoldingChain(puller, options));
}

/** As `pullMaterializedRecords`, for a caller that is already a step of the sync chain. */
export async function pullHoldingChain(puller: Puller, options: PullOptions): Promise<number> {
  const { scope, aggregateTypes, now = () => new Date() } = options;
  if (options.fullPull) return pullSinglePage(puller, aggregateTypes);

  const startedAt = now();
  const slot = { scope, types_key: toTypesKey(aggregateTypes) };
  const cursor = await loadPullCursor(puller.db, slot);
  const isRewindDue = startedAt.getTime() - (lastRewindAt.get(scope) ?? 0) >= MIN_REWIND_INTERVAL_MS;
  const sequence = openSequence(cursor, options.rewind === true && isRewindDue);
  const saveProgress = (progress: Partial<PullCursor>) =>
    savePullCursor(
      puller.db,
      { ...slot, ...cursor, ...progress, updated_at: startedAt.toISOString() },
      puller.isObsolete,
    );

  const { count, isTracked } = await pullPages(puller, aggregateTypes, sequence, saveProgress);
  if (sequence.rewound && isTracked) lastRewindAt.set(scope, startedAt.getTime());
  return count;
}

export async function pullSinglePage(puller: Puller, aggregateTypes: readonly string[]): Promise<number> {
  const records = await loadBackendMaterializedRecords({ ...puller.session, aggregateTypes });
  await restoreOperationalRecordsFromBackendMaterializedRecords(puller.db, records, puller.isObsolete);
  return records.length;
}

function openSequence(cursor: PullCursor, rewind: boolean): Sequence {
  if (cursor.continue_after && cursor.sequence_read_at) {
    return { after: cursor.continue_after, readAt: cursor.sequence_read_at };
  }
  const since = parseInstant(cursor.since);
  if (cursor.since === null || since === null) return { since: EPOCH };
  return rewind
    ? { since: new Date(since - REWIND_MS).toISOString(), rewound: true }
    : { since: cursor.since };
}

/** `isTracked` is false when no cursor can follow the pull: no read instant came, or the cursors were reset. */
async function pullPages(
  { db, session, isObsolete }: Puller,
  aggregateTypes: readonly string[],
  sequence: Sequence,
  saveProgress: (progress: Partial<PullCursor>) => Promise<void>,
): Promise<{ count: number; isTracked: boolean }> {
  let { after, readAt } = sequence;
  let earliestSkippedAt: string | null = null;
  let count = 0;
  for (let pageNumber = 1; pageNumber <= MAX_PAGES_PER_CALL; pageNumber += 1) {
    const page = await loadBackendMaterializedRecordsPage({
      ...session,
      aggregateTypes,
      since: sequence.since,
      after,
    });
    const restored = await restoreOperationalRecordsFromBackendMaterializedRecords(
      db,
      page.records,
      isObsolete,
    );
    count += page.records.length;
    if (!page.readAt || isObsolete()) return { count, isTracked: false };

    readAt ??= page.readAt;
    earliestSkippedAt = earliestInstant(earliestSkippedAt, restored.minSkippedChangedAt);
    const nextSince = pulledBackReadInstant(readAt, earliestSkippedAt);
    if (!page.hasMore) {
      const hasProgress = count > 0 || after !== undefined;
      if (hasProgress) await saveProgress({ since: nextSince, continue_after: null, sequence_read_at: null });
      break;
    }
    if (!page.nextAfter) throw new Error("El servidor devolvió una paginación inválida.");
    after = page.nextAfter;
    await saveProgress({ continue_after: after, sequence_read_at: nextSince });
  }
  return { count, isTracked: true };
}
