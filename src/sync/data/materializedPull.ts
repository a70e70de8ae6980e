import { HOUR_MS, MINUTE_MS, parseInstant } from "#src/lib/dates.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { PULLED_AGGREGATE_TYPES, WORKSPACE_AGGREGATE_TYPES } from "#src/store/rules/aggregateTypes.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import { getStoreGeneration } from "#src/store/workspace/storeGeneration.ts";
import {
  loadBackendMaterializedRecords,
  loadBackendMaterializedRecordsPage,
  type SyncCaller,
} from "../api/syncApi.ts";
import {
  earliestInstant,
  lastDayOfBacklog,
  type PullCursor,
  type PullScope,
  pastHistory,
  pulledBackReadInstant,
  toTypesKey,
} from "../rules/pullCursor.ts";
import { aggregateKey } from "../rules/syncEvents.ts";
import type { MaterializedRecord } from "../rules/wire.ts";
import { loadUnansweredAggregates } from "./outbox/outboxTable.ts";
import { forgetPullCursor, loadPullCursors, type PullSlot, savePullCursor } from "./pullCursors.ts";
import { restoreOperationalRecordsFromBackendMaterializedRecords } from "./restore/restoreRecords.ts";
import { onSyncChain } from "./syncChain.ts";

const EPOCH = "1970-01-01T00:00:00.000Z";
const MAX_PAGES_PER_CALL = 5;
const REWIND_MS = HOUR_MS;
const MIN_REWIND_INTERVAL_MS = 30 * MINUTE_MS;
const REFUSED_POSITION_STATUSES = [400, 410, 422];

export const OPERATIONAL: PullSlot = { scope: "operational", aggregateTypes: PULLED_AGGREGATE_TYPES };
const RECENT: PullSlot = { scope: "recent", aggregateTypes: PULLED_AGGREGATE_TYPES };
const LOYALTY: PullSlot = { scope: "loyalty", aggregateTypes: ["loyalty_program", "loyalty_account"] };
const WORKSPACE: PullSlot = { scope: "workspace", aggregateTypes: WORKSPACE_AGGREGATE_TYPES };

const lastRewindAt = new Map<PullScope, number>();

export type PullOptions = PullSlot & {
  /** Asks again for the last hour, at most every half hour, to pick up what was skipped. */
  rewind?: boolean;
  /** Reads one page without a cursor, and leaves the cursor alone. */
  fullPull?: boolean;
  now?: () => Date;
};

/** Who pulls, into which database, and whether that database has been wiped or reset since. */
export type Puller = { db: LocalDatabase; session: SyncCaller; isObsolete: () => boolean };

/** A pull that spans several pages: `since` opens one, `after` resumes one whose first page was read at `readAt`. */
type Sequence = { since?: string; after?: string; readAt?: string; rewound?: boolean };

type PullResult = { count: number; hasMore: boolean };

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
  return onSyncChain(async () => {
    if (options.fullPull) return pullSinglePage(puller, options.aggregateTypes);
    const cursorOf = await loadPullCursors(db);
    const { count } = await pullScope(puller, pastHistory(cursorOf(options), cursorOf(OPERATIONAL)), options);
    return count;
  });
}

/**
 * The pull of a sync run, for a caller that is already a step of the sync chain. What is urgent comes first,
 * and pages that are left ask for another run, so that pushes get their turn in between. `onCaughtUp` follows
 * a reading to the end, and is told since when every change is here. A full pull only comes before all that: its one
 * page can't tell what it left out. Tells how many records it read.
 */
export async function pullHoldingChain(
  puller: Puller,
  options: Omit<PullOptions, keyof PullSlot>,
  onCaughtUp: (since: string) => Promise<void>,
): Promise<number> {
  let total = options.fullPull ? await pullSinglePage(puller, PULLED_AGGREGATE_TYPES) : 0;
  const cursorOf = await loadPullCursors(puller.db);
  const operational = cursorOf(OPERATIONAL);
  const { now } = options;
  const lastDay = lastDayOfBacklog(operational);
  const due: [PullCursor, PullOptions, caughtUpSince?: string][] = [];
  // Once read to the end, the workspace's types are kept up to date with all the others.
  if (cursorOf(WORKSPACE).since === null) due.push([cursorOf(WORKSPACE), { ...WORKSPACE, now }]);
  // A new till that charged a regular customer before it knew her points would push a balance without them.
  if (operational.since === null) due.push([cursorOf(LOYALTY), { ...LOYALTY, now }]);
  if (lastDay) due.push([pastHistory(cursorOf(RECENT), operational), { ...RECENT, now }, lastDay]);
  due.push([operational, { ...options, ...OPERATIONAL }, EPOCH]);

  for (const [cursor, pull, caughtUpSince] of due) {
    const { count, hasMore } = await pullScope(puller, cursor, pull);
    total += count;
    if (hasMore) requestSync("interval");
    if (hasMore || puller.isObsolete()) break;
    if (caughtUpSince) await onCaughtUp(caughtUpSince);
  }
  return total;
}

async function pullScope(puller: Puller, cursor: PullCursor, options: PullOptions): Promise<PullResult> {
  const { scope, aggregateTypes, now = () => new Date() } = options;
  const startedAt = now();
  const isRewindDue = startedAt.getTime() - (lastRewindAt.get(scope) ?? 0) >= MIN_REWIND_INTERVAL_MS;
  const sequence = openSequence(cursor, options.rewind === true && isRewindDue);
  const stamp = { scope, types_key: toTypesKey(aggregateTypes), updated_at: startedAt.toISOString() };
  const saveProgress = (progress: Partial<PullCursor>) =>
    savePullCursor(puller.db, { ...cursor, ...progress, ...stamp }, puller.isObsolete);

  try {
    const { isTracked, ...result } = await pullPages(puller, options, sequence, saveProgress);
    if (sequence.rewound && isTracked) lastRewindAt.set(scope, startedAt.getTime());
    return result;
  } catch (error) {
    // A page position that the server no longer accepts would be sent again for ever, and stop the pull for good.
    const isRefused = error instanceof BackendApiError && REFUSED_POSITION_STATUSES.includes(error.status);
    if (isRefused && sequence.after) await saveProgress({ continue_after: null, sequence_read_at: null });
    throw error;
  }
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

/**
 * A push whose reply was lost changes nothing when it is repeated, so the record that was skipped for its sake
 * would never come again. However old that record is, the cursor waits there until the push is answered.
 */
async function heldForReceipts(db: LocalDatabase, readAt: string, records: MaterializedRecord[]) {
  const unanswered = await loadUnansweredAggregates(db);
  return records
    .filter((record) => unanswered.has(aggregateKey(record)))
    .reduce((held, { changedAt }) => earliestInstant(held, changedAt) ?? held, readAt);
}

/** `isTracked` is false when no cursor can follow the pull: no read instant came, or the cursors were reset. */
async function pullPages(
  { db, session, isObsolete }: Puller,
  { scope, aggregateTypes }: PullSlot,
  sequence: Sequence,
  saveProgress: (progress: Partial<PullCursor>) => Promise<void>,
): Promise<PullResult & { isTracked: boolean }> {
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
      page.records.map((record) => ({ ...record, age: ageOf(record, page.readAt) })),
      isObsolete,
    );
    count += page.records.length;
    if (!page.readAt || isObsolete()) return { count, hasMore: false, isTracked: false };

    readAt ??= page.readAt;
    if (restored.minSkippedChangedAt) readAt = await heldForReceipts(db, readAt, page.records);
    earliestSkippedAt = earliestInstant(earliestSkippedAt, restored.minSkippedChangedAt);
    const nextSince = pulledBackReadInstant(readAt, earliestSkippedAt);
    if (!page.hasMore) {
      // A modifier whose product came on a later page was skipped, and this cursor asks again only for the last
      // minutes. So the types of the workspace are read once more from the start.
      if (scope === "operational" && after) await forgetPullCursor(db, "workspace");
      const hasProgress = count > 0 || after !== undefined || scope === "workspace";
      if (hasProgress) await saveProgress({ since: nextSince, continue_after: null, sequence_read_at: null });
      return { count, hasMore: false, isTracked: true };
    }
    if (!page.nextAfter) throw new Error("El servidor devolvió una paginación inválida.");
    after = page.nextAfter;
    await saveProgress({ continue_after: after, sequence_read_at: nextSince });
  }
  return { count, hasMore: true, isTracked: true };
}

/** By the server's clock alone, since this device's may be wrong. */
function ageOf({ changedAt }: MaterializedRecord, readAt: string | undefined): number {
  return Math.max(0, (parseInstant(readAt) ?? 0) - (parseInstant(changedAt) ?? Number.POSITIVE_INFINITY));
}
