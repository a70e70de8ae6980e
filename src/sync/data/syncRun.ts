import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import { takeOverEarlierEdits } from "./earlierSends.ts";
import {
  createPuller,
  type Puller,
  type PullOptions,
  pullHoldingChain,
  pullSinglePage,
} from "./materializedPull.ts";
import { loadPendingSyncOutboxEvents, resetStuckSyncingOutboxEvents } from "./outbox/outboxTable.ts";
import { prepareOrdersAwaitingPull, preparePendingOperationSyncEvents } from "./outbox/prepareOutbox.ts";
import { loadLocalSyncStatus } from "./outbox/syncStatus.ts";
import { type BatchResult, pushBatch, retryRefusedEvents } from "./pushBatch.ts";
import { reconcilePulledOrders } from "./restore/reconcileOrders.ts";
import { pushWorkspaceSnapshot } from "./snapshotPush.ts";
import { onSyncChain } from "./syncChain.ts";
import { loadSyncSession } from "./syncSession.ts";
import { setSyncStalled } from "./syncStall.ts";
import { pushPendingDiningTableLayouts } from "./tableLayoutPush.ts";

/** When a run last found nothing to push: whatever waits now was done after that. */
const nothingWaitedAt = new WeakMap<LocalDatabase, number>();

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
    await pullOperationalChangesFromBackend(db, { rewind: forceWorkspaceSnapshot });
  }
}

/**
 * Pushes one batch and, when the server answered, pulls. A failed request is a result, not a rejection. The
 * workspace snapshot leaves last, and nothing waits for it.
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
  const { forceWorkspaceSnapshot, fullPull, batchSize, now = () => new Date() } = options;
  return onSyncChain(async () => {
    const session = await loadSyncSession();
    if (!session) {
      setSyncStalled(true);
      return { status: "skipped", reason: "missing_session" };
    }
    const puller = createPuller(db, session);

    await resetStuckSyncingOutboxEvents(db);
    await takeOverEarlierEdits(db, nothingWaitedAt.get(db));
    const preparedAt = Date.now();
    await preparePendingOperationSyncEvents(db, now().toISOString(), { forceWorkspaceSnapshot });
    const batch = await loadPendingSyncOutboxEvents(db, batchSize);
    if (batch.length === 0) nothingWaitedAt.set(db, preparedAt);
    const result = batch.length > 0 ? await pushBatch(db, session, batch, now) : null;
    if (result?.status === "error") {
      setSyncStalled(true);
      return result;
    }
    await retryRefusedEvents(db, session, now);
    if (!result) return { status: "skipped", reason: "empty" };

    // The push stands whatever becomes of the pull; the next run pulls from the same cursor.
    await pullEverything(puller, { rewind: forceWorkspaceSnapshot, fullPull, now }).catch(() => {});
    return result;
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
  return onSyncChain(() => pullEverything(puller, options));
}

/** Rewrites every PIN credential as the server has it, which also makes it fresh again. */
export function pullCredentialsFromBackend(
  db: LocalDatabase,
  { accessToken, tokenType = "Bearer" }: { accessToken: string; tokenType?: string },
): Promise<number> {
  return pullCredentials(createPuller(db, { accessToken, tokenType }));
}

async function pullEverything(puller: Puller, options: OperationalPullOptions): Promise<number> {
  try {
    const count = await pullHoldingChain(puller, options, (since) =>
      pushWhatAwaitedPull(puller, since, options.now),
    );
    const records = count + (await pullCredentials(puller));
    setSyncStalled(false);
    return records;
  } catch (failure) {
    setSyncStalled(true);
    throw failure;
  }
}

/**
 * The device's copies are never fresher than now, so this is when kitchen progress and repairs leave. Only
 * orders opened since `openedSince` do: of an older one, a backlog may still hold a record.
 */
async function pushWhatAwaitedPull({ db, session }: Puller, openedSince: string, now = () => new Date()) {
  await reconcilePulledOrders(db, openedSince);
  if (!(await prepareOrdersAwaitingPull(db, openedSince, now().toISOString()))) return;
  const result = await pushBatch(db, session, await loadPendingSyncOutboxEvents(db), now);
  if (result.status === "error") throw new Error(result.error);
}

function pullCredentials(puller: Puller): Promise<number> {
  return pullSinglePage(puller, ["user_credential"]);
}
