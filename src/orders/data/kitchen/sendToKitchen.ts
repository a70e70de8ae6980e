import { MINUTE_MS, nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { IN_LIST, insertRows, sqlList } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import {
  groupLinesIntoKitchenTickets,
  type KitchenTicketGroup,
} from "../../rules/kitchen/kitchenTicketGroups.ts";
import type { OrderRow } from "../../rules/orderRecords.ts";
import { enqueuePrintJob } from "../enqueuePrintJob.ts";
import { loadOrderLineRows } from "../lines/lineRows.ts";
import { loadOrderRow } from "../orderRows.ts";
import { recalculateOrder, updateOrder } from "../orderState.ts";
import type { ShownLine } from "./serving.ts";

/**
 * Sends the order's draft lines: one kitchen ticket and one print job per preparation area and course. With `shown`, the
 * lines that the waiter sees, a course that a colleague keeps back at the table stays unsent.
 */
export function sendOrderToKitchen(
  db: LocalDatabase,
  orderId: string,
  shown?: readonly ShownLine[],
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const order = await loadOrderRow(tx, orderId);
    const unsent = await loadOrderLineRows(tx, orderId, ["draft"]);
    const keptBack = shown ? await findKeptBack(tx, order, unsent, shown) : [];
    const drafts = unsent.filter(({ id }) => !keptBack.includes(id));
    if (drafts.length === 0) return;

    // This one text is all that ties the lines to their tickets and print jobs.
    const sentAt = nowIso();
    await markDraftsSent(tx, drafts, sentAt);
    const groups = groupLinesIntoKitchenTickets(drafts);
    await insertKitchenTickets(tx, order, groups, sentAt);
    for (const group of groups) {
      await enqueuePrintJob(tx, order, { type: "kitchen_ticket", payload: group, createdAt: sentAt });
    }
    // A delivery awaits payment because it was handed over, and that step cannot be taken twice.
    const isDelivered = order.service_type === "delivery" && order.status === "ready_for_payment";
    await updateOrder(tx, orderId, {
      status: isDelivered ? order.status : "sent",
      sent_at: order.sent_at ?? sentAt,
    });
    await recalculateOrder(tx, orderId);
  });
}

/**
 * The unsent lines that came from another device since the bill was drawn. One captured here may be undrawn too, and goes
 * along. So does all of a takeout, which is handed over at once.
 */
async function findKeptBack(
  tx: LocalTransaction,
  order: OrderRow,
  unsent: readonly ShownLine[],
  shown: readonly ShownLine[],
): Promise<string[]> {
  const unseen = unsent.filter(({ id }) => !shown.some((line) => line.id === id));
  if (unseen.length === 0 || order.service_type !== "table") return [];
  const rows = await tx.getAllAsync<{ id: string }>(
    `SELECT id FROM order_lines WHERE id ${IN_LIST} AND sync_status = 'synced'`,
    sqlList(unseen.map(({ id }) => id)),
  );
  return rows.map(({ id }) => id);
}

async function markDraftsSent(
  tx: LocalTransaction,
  drafts: readonly { id: string }[],
  sentAt: string,
): Promise<void> {
  await tx.runAsync(
    `UPDATE order_lines SET status = 'sent', sent_at = ?, fired_at = COALESCE(fired_at, ?) WHERE id ${IN_LIST}`,
    [sentAt, sentAt, sqlList(drafts.map(({ id }) => id))],
  );
}

async function insertKitchenTickets(
  tx: LocalTransaction,
  order: OrderRow,
  groups: readonly KitchenTicketGroup[],
  sentAt: string,
): Promise<void> {
  const rows = groups.map((group) => ({
    id: createLocalId("kds"),
    organization_id: order.organization_id,
    branch_id: order.branch_id,
    order_id: order.id,
    station: group.station,
    preparation_area_id: group.preparationAreaId,
    preparation_area_name: group.preparationAreaName,
    status: "new",
    course: group.course,
    expected_ready_at: new Date(Date.parse(sentAt) + group.expectedPrepMinutes * MINUTE_MS).toISOString(),
    created_at: sentAt,
  }));
  await insertRows(tx, "kitchen_tickets", rows);
}
