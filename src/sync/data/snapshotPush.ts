import { MINUTE_MS } from "#src/lib/dates.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { deleteOlderSnapshots, loadSnapshotToSend } from "./outbox/outboxTable.ts";
import { pushBatch } from "./pushBatch.ts";
import { loadSyncSession } from "./syncSession.ts";
import { announceSyncChange } from "./syncStall.ts";

const FIRST_RETRY_DELAY_MS = 10_000;
const MAX_RETRY_DELAY_MS = 5 * MINUTE_MS;

type Upload = { running: Promise<void> | null; failures: number; failedAt: number };

const uploads = new WeakMap<LocalDatabase, Upload>();

/**
 * Sends the waiting workspace snapshot by itself, once the sales have left. It weighs megabytes and settles
 * no row, so it stays off the sync chain. After a failure it waits longer each time, unless `retryNow`.
 * The outcome is kept on the event.
 */
export async function pushWorkspaceSnapshot(db: LocalDatabase, { retryNow = false } = {}): Promise<void> {
  const upload = uploads.get(db) ?? { running: null, failures: 0, failedAt: 0 };
  uploads.set(db, upload);
  if (!retryNow && isBackingOff(upload)) return;
  upload.running ??= send(db, upload).finally(() => {
    upload.running = null;
  });
  await upload.running;
}

async function send(db: LocalDatabase, upload: Upload): Promise<void> {
  const snapshot = await loadSnapshotToSend(db);
  const session = snapshot && (await loadSyncSession());
  if (!snapshot || !session) return;

  const result = await pushBatch(db, session, [snapshot]);
  if (result.status === "synced" && result.syncedEvents > 0) {
    upload.failures = 0;
    await deleteOlderSnapshots(db, snapshot.id);
  } else {
    upload.failures += 1;
    upload.failedAt = Date.now();
  }
  announceSyncChange();
}

function isBackingOff({ failures, failedAt }: Upload): boolean {
  const delay = Math.min(FIRST_RETRY_DELAY_MS * 2 ** (failures - 1), MAX_RETRY_DELAY_MS);
  return failures > 0 && Math.abs(Date.now() - failedAt) < delay;
}
