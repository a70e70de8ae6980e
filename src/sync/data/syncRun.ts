import { MINUTE_MS } from "#src/lib/dates.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { isSyncScheduled, requestSync } from "#src/store/syncScheduler.ts";
import { PUSH_FAILED } from "../rules/pushReceipts.ts";
import {
  createPuller,
  type Puller,
  type PullOptions,
  pullHoldingChain,
  pullSinglePage,
} from "./materializedPull.ts";
import { ALL_READ, NOTHING_READ } from "./outbox/collectEvents.ts";
import { loadPendingSyncOutboxEvents, resetStuckSyncingOutboxEvents } from "./outbox/outboxTable.ts";
import { preparePendingOperationSyncEvents } from "./outbox/prepareOutbox.ts";
import { ROW_IS_WAITING } from "./outbox/syncSources.ts";
import { loadLocalSyncStatus } from "./outbox/syncStatus.ts";
import { type BatchResult, pushBatch, retryRefusedEvents } from "./pushBatch.ts";
import { reconcilePulledOrders } from "./restore/reconcileOrders.ts";
import { pushWorkspaceSnapshot } from "./snapshotPush.ts";
import { onSyncChain } from "./syncChain.ts";
import { loadSyncSession } from "./syncSession.ts";
import { setSyncStalled } from "./syncStall.ts";
import { pushPendingDiningTableLayouts } from "./tableLayoutPush.ts";

const WAITING_ORDERS = `SELECT 1 FROM orders WHERE ${ROW_IS_WAITING} AND +opened_at >= ?`;

/** A colleague's push may have crossed that of a known order, which can be told for seconds only (`CROSSING_MS`). */
const LOOK_AGAIN_MS = 3_000;

/** A server that takes pushes but answers no pull holds back the sales of known orders no longer than this. */
const LONGEST_WAIT_FOR_PULL_MS = 5 * MINUTE_MS;

/** Since when that has been so. */
const pullFailsSince = new WeakMap<LocalDatabase, number>();

export type SyncPushResult = BatchResult | { status: "skipped"; reason: "missing_session" | "empty" };

type PushOptions = {
  forceWorkspaceSnapshot?: boolean;
  fullPull?: boolean;
  batchSize?: number;
  now?: () => Date;
};

type OperationalPullOptions = Pick<PullOptions, "rewind" | "fullPull" | "now">;

/** One run of the scheduler. Fails when the run did, so that the scheduler backs off. */
export async function runFullSync(
  db: LocalDatabase,
  { forceWorkspaceSnapshot, fullPull }: Pick<PushOptions, "forceWorkspaceSnapshot" | "fullPull"> = {},
): Promise<void> {
  await pushPendingDiningTableLayouts(db);
  const result = await syncLocalChangesWithBackend(db, { forceWorkspaceSnapshot, fullPull });
  if (result.status === "error") throw new Error(result.error);
  // After an outage the queue is long. Each run pulls too, so the others' orders aren't kept waiting.
  if (result.status === "synced" && result.syncedEvents > 0) {
    if ((await loadLocalSyncStatus(db)).pendingSourceRows > 0) requestSync("interval");
  }
  if (result.status === "skipped" && result.reason === "empty") {
    await pullOperationalChangesFromBackend(db, { rewind: forceWorkspaceSnapshot, fullPull });
  }
}

/**
 * Pushes one batch and, when the server answered, pulls. Orders that other devices may have changed leave after that,
 * merged with what it brought. A failed request is a result, not a rejection. The workspace snapshot leaves last, and
 * nothing waits for it.
 */
export async function syncLocalChangesWithBackend(
  db: LocalDatabase,
  options: PushOptions = {},
): Promise<SyncPushResult> {
  const result = await pushAndPull(db, options);
  if (result.status !== "error") {
    void pushWorkspaceSnapshot(db, { retryNow: options.forceWorkspaceSnapshot }).catch(() => {});
  }
  return result;
}

function pushAndPull(db: LocalDatabase, options: PushOptions): Promise<SyncPushResult> {
  const { forceWorkspaceSnapshot } = options;
  return onSyncChain(async () => {
    const session = await loadSyncSession();
    if (!session) {
      setSyncStalled(true);
      return { status: "skipped", reason: "missing_session" };
    }
    const puller = createPuller(db, session);

    await resetStuckSyncingOutboxEvents(db);
    const pushed = await pushWaiting(puller, NOTHING_READ, options);
    if (pushed?.status === "error") {
      pullFailsSince.delete(db);
      setSyncStalled(true);
      return pushed;
    }
    const empty = { status: "skipped", reason: "empty" } as const;
    if (!pushed && !(await db.getFirstAsync(WAITING_ORDERS, ALL_READ))) return empty;
    try {
      const { followed } = await pullEverything(puller, { ...options, rewind: forceWorkspaceSnapshot });
      return followed ?? pushed ?? empty;
    } catch (failure) {
      if (pushed && !pullFailsSince.has(db)) pullFailsSince.set(db, Date.now());
      const isOverdue = Date.now() - (pullFailsSince.get(db) ?? Infinity) > LONGEST_WAIT_FOR_PULL_MS;
      const unmerged = isOverdue ? await pushWaiting(puller, ALL_READ, options) : null;
      if (unmerged?.status === "error") pullFailsSince.delete(db);
      // The push stands whatever becomes of the pull; the next run pulls from the same cursor.
      return unmerged ?? pushed ?? { status: "error", error: errorMessage(failure, PUSH_FAILED) };
    }
  });
}

/** Tells how many records it read, credentials included; 0 without a session or a token. */
export async function pullOperationalChangesFromBackend(
  db: LocalDatabase,
  options: OperationalPullOptions = {},
): Promise<number> {
  const session = await loadSyncSession();
  if (!session) return 0;
  const puller = createPuller(db, session);
  return onSyncChain(async () => (await pullEverything(puller, options)).records);
}

/** Rewrites every PIN credential as the server has it, which also makes it fresh again. */
export function pullCredentialsFromBackend(
  db: LocalDatabase,
  { accessToken, tokenType = "Bearer" }: { accessToken: string; tokenType?: string },
): Promise<number> {
  return pullCredentials(createPuller(db, { accessToken, tokenType }));
}

/** `followed` tells of the push of the orders that had waited for the pull. */
async function pullEverything(
  puller: Puller,
  options: PushOptions & OperationalPullOptions,
): Promise<{ records: number; followed: BatchResult | undefined }> {
  const pushes: BatchResult[] = [];
  try {
    const count = await pullHoldingChain(puller, options, async (readSince) => {
      await reconcilePulledOrders(puller.db, readSince);
      if (!(await puller.db.getFirstAsync(WAITING_ORDERS, readSince))) return;
      const result = await pushWaiting(puller, readSince, { ...options, forceWorkspaceSnapshot: false });
      if (result?.status === "error") throw new Error(result.error);
      if (!result) return;
      pushes.push(result);
      setTimeout(() => lookAgain(puller), LOOK_AGAIN_MS);
    });
    pullFailsSince.delete(puller.db);
    const records = count + (await pullCredentials(puller));
    setSyncStalled(false);
    return { records, followed: pushes.at(-1) };
  } catch (failure) {
    setSyncStalled(true);
    throw failure;
  }
}

/** A pull alone, since a run would push what has been typed meanwhile, and so call for the next. */
function lookAgain(puller: Puller): void {
  if (!isSyncScheduled() || puller.isObsolete()) return;
  const pull = () => pullHoldingChain(puller, {}, (readSince) => reconcilePulledOrders(puller.db, readSince));
  onSyncChain(pull).catch(() => {});
}

/** Null when nothing may leave. An order that others may have changed stays, unless all changes since it are here. */
async function pushWaiting(
  { db, session }: Puller,
  readSince: string,
  { forceWorkspaceSnapshot, batchSize, now = () => new Date() }: PushOptions,
): Promise<BatchResult | null> {
  await preparePendingOperationSyncEvents(db, now().toISOString(), { forceWorkspaceSnapshot, readSince });
  const batch = await loadPendingSyncOutboxEvents(db, batchSize, { newestFirst: readSince !== NOTHING_READ });
  const result = batch.length > 0 ? await pushBatch(db, session, batch, now) : null;
  if (result?.status !== "error") await retryRefusedEvents(db, session, now, readSince);
  return result;
}

function pullCredentials(puller: Puller): Promise<number> {
  return pullSinglePage(puller, ["user_credential"]);
}
