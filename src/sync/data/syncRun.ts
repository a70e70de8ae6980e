import { errorMessage } from "#src/lib/errorMessage.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { postSyncEvents, type SyncCaller } from "../api/syncApi.ts";
import type { SyncOutboxEvent } from "../rules/outboxEvents.ts";
import { PUSH_FAILED } from "../rules/pushReceipts.ts";
import {
  createPuller,
  type Puller,
  type PullOptions,
  pullHoldingChain,
  pullSinglePage,
} from "./materializedPull.ts";
import {
  loadPendingSyncOutboxEvents,
  markSyncOutboxEventsError,
  markSyncOutboxEventsSyncing,
  resetStuckSyncingOutboxEvents,
} from "./outbox/outboxTable.ts";
import { preparePendingOperationSyncEvents } from "./outbox/prepareOutbox.ts";
import { recordPushReply } from "./outbox/recordPushReply.ts";
import { onSyncChain } from "./syncChain.ts";
import { loadSyncSession } from "./syncSession.ts";
import { pushPendingDiningTableLayouts } from "./tableLayoutPush.ts";

export type SyncPushResult =
  | { status: "synced"; syncedEvents: number; accepted: number; duplicates: number; conflicts: number }
  | { status: "skipped"; reason: "missing_session" | "empty" }
  | { status: "error"; error: string };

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
  { forceWorkspaceSnapshot }: Pick<PushOptions, "forceWorkspaceSnapshot"> = {},
): Promise<void> {
  await pushPendingDiningTableLayouts(db);
  const result = await syncLocalChangesWithBackend(db, { forceWorkspaceSnapshot });
  if (result.status === "error") throw new Error(result.error);
  if (result.status === "skipped" && result.reason === "empty") {
    await pullOperationalChangesFromBackend(db, { rewind: forceWorkspaceSnapshot });
  }
}

/** Pushes one batch and, when the server answered, pulls. A failed request is a result, not a rejection. */
export function syncLocalChangesWithBackend(
  db: LocalDatabase,
  options: PushOptions = {},
): Promise<SyncPushResult> {
  const { forceWorkspaceSnapshot, fullPull, batchSize, now = () => new Date() } = options;
  return onSyncChain(async () => {
    const session = await loadSyncSession();
    if (!session) return { status: "skipped", reason: "missing_session" };
    const puller = createPuller(db, session);

    await resetStuckSyncingOutboxEvents(db);
    await preparePendingOperationSyncEvents(db, now().toISOString(), { forceWorkspaceSnapshot });
    const batch = await loadPendingSyncOutboxEvents(db, batchSize);
    if (batch.length === 0) return { status: "skipped", reason: "empty" };

    const result = await pushBatch(db, session, batch, now);
    if (result.status === "synced") {
      // The push stands whatever becomes of the pull; the next run pulls from the same cursor.
      await pullEverything(puller, { rewind: forceWorkspaceSnapshot, fullPull, now }).catch(() => {});
    }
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

async function pushBatch(
  db: LocalDatabase,
  session: SyncCaller,
  batch: SyncOutboxEvent[],
  now: () => Date,
): Promise<SyncPushResult> {
  const ids = batch.map((event) => event.id);
  await markSyncOutboxEventsSyncing(db, ids);
  try {
    const reply = await postSyncEvents(session, batch);
    const syncedEvents = await recordPushReply(db, batch, reply, now().toISOString());
    const { accepted, duplicates, conflicts } = reply;
    return { status: "synced", syncedEvents, accepted, duplicates, conflicts: conflicts.length };
  } catch (failure) {
    const error = errorMessage(failure, "") || PUSH_FAILED;
    await markSyncOutboxEventsError(db, ids, error);
    return { status: "error", error };
  }
}

async function pullEverything(puller: Puller, options: OperationalPullOptions): Promise<number> {
  const records = await pullHoldingChain(puller, options);
  return records + (await pullCredentials(puller));
}

function pullCredentials(puller: Puller): Promise<number> {
  return pullSinglePage(puller, ["user_credential"]);
}
