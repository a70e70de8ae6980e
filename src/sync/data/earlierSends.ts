import { withFetchTimeout } from "#src/lib/fetchTimeout.ts";
import { IS_GUEST_LINE } from "#src/orders/data/lines/sharedLines.ts";
import { markOrderPending } from "#src/orders/data/orderState.ts";
import { IS_QUEUED } from "#src/printing/data/printQueue.ts";
import { platformFetch } from "#src/store/api/http.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { updateById } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { SENT_LINE_STATUSES } from "#src/store/rules/orderVocabulary.ts";
import { loadBackendMaterializedRecords } from "../api/syncApi.ts";
import { readInteger, readObjects, readText } from "../rules/payloadFields.ts";
import type { MaterializedRecord, SyncPayload } from "../rules/wire.ts";
import { OPERATIONAL } from "./materializedPull.ts";
import { withOrderChildren } from "./outbox/childLists.ts";
import { loadPullCursors } from "./pullCursors.ts";
import { onSyncChain } from "./syncChain.ts";
import { loadSyncSession } from "./syncSession.ts";
import { isSyncStalled } from "./syncStall.ts";

/** The kitchen's ticket waits no longer than this for the server's word. */
const ANSWER_LIMIT_MS = 1_500;

/** Another device may know the dish, and so may have sent it as well. */
const IS_SHARED = `(line.sync_status = 'synced' OR line.${IS_GUEST_LINE} OR EXISTS (
  SELECT 1 FROM sync_outbox event
  WHERE event.aggregate_type = 'order' AND event.aggregate_id = line.order_id
    AND event.attempts > 0 AND event.created_at >= line.created_at
))`;

const HAS_SHARED_DISH = `
  SELECT 1 FROM print_jobs job
  JOIN order_lines line ON line.order_id = job.order_id AND line.sent_at = job.created_at
  WHERE job.order_id = ? AND job.type = 'kitchen_ticket' AND job.status ${IS_QUEUED} AND job.printer_id NOTNULL
    AND ${IS_SHARED}`;

/**
 * Comes between a send and its printing, and takes off the tickets what a colleague has sent a moment before. Without
 * an answer in time everything is printed. Never rejects.
 *
 * It holds the sync chain, so that this device asks before it pushes. Of two sends the first to reach the server is
 * then printed, whatever the clocks say, and never neither.
 */
export async function leaveOutDishesSentElsewhere(db: LocalDatabase, orderId: string): Promise<void> {
  if (isSyncStalled()) return;
  await withFetchTimeout(async (signal) => {
    if (!(await db.getFirstAsync(HAS_SHARED_DISH, orderId))) return;
    await onSyncChain(async () => {
      const changed = signal.aborted ? [] : await loadChangedOrders(db, signal);
      // Of all orders, since a colleague may have joined this one to another before he sent it.
      const lines = changed.flatMap(({ payload }) => readObjects(payload.lines));
      if (lines.length > 0) await withLocalTransaction(db, (tx) => joinEarlierSends(tx, orderId, lines));
    });
  }, ANSWER_LIMIT_MS).catch(() => {});
}

/** Those that changed since the last pull; none when this device is still reading a backlog. */
async function loadChangedOrders(db: LocalDatabase, signal: AbortSignal): Promise<MaterializedRecord[]> {
  const session = await loadSyncSession();
  const { since, continue_after } = (await loadPullCursors(db))(OPERATIONAL);
  if (!session || !since || continue_after) return [];
  return loadBackendMaterializedRecords({
    ...session,
    fetchImpl: (url, init) => platformFetch(url, { ...init, signal }),
    aggregateTypes: ["order"],
    since,
  });
}

/** A ticket finds its lines by the instant of their sending: those that take over another's are no longer on it. */
async function joinEarlierSends(
  tx: LocalTransaction,
  orderId: string,
  linesOnServer: SyncPayload[],
): Promise<void> {
  const sentThere = new Map(
    linesOnServer
      .filter(({ status }) => SENT_LINE_STATUSES.some((each) => each === status))
      .map((line) => [describeDish(line), line]),
  );
  const [order] = await withOrderChildren([{ id: orderId }], tx);
  for (const line of readObjects(order?.lines)) {
    const earlier = sentThere.get(describeDish(line));
    const sentAt = readText(earlier?.sentAt);
    if (!sentAt || !line.sentAt || sentAt === line.sentAt) continue;
    // More of a dish is news to the cook. Of fewer, the larger number that he has is billed.
    if (Number(line.quantity) > Number(earlier?.quantity)) continue;
    await updateById(tx, "order_lines", readText(line.id), { sent_at: sentAt });
    await markOrderPending(tx, orderId);
  }
}

/** What the cook reads of a line beside its quantity. Another note is news to him. */
function describeDish({ id, menuItemId, notes, revision, modifiers }: SyncPayload): string {
  const modifierIds = readObjects(modifiers).map(({ modifierId }) => modifierId);
  return JSON.stringify([id, menuItemId, readText(notes), readInteger(revision, 0), modifierIds.sort()]);
}
