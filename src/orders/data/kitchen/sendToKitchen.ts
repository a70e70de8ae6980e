/*
 * Turns an order's draft lines into kitchen tickets and print jobs. One transaction covers the
 * whole send, and one instant is taken for it and stamped on lines, tickets and jobs alike.
 * `sendLines` opens no transaction, so its caller must pass one along with the drafts, and must
 * recalculate the order afterwards if it needs that.
 */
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
import type { OrderLineRow } from "../../rules/posRows.ts";
import { enqueuePrintJob } from "../enqueuePrintJob.ts";
import { loadOrderLineRows } from "../lines/lineRows.ts";
import { loadOrderRow } from "../orderRows.ts";
import { recalculateOrder, updateOrder } from "../orderState.ts";

/** Sends the order's draft lines. */
export function sendOrderToKitchen(db: LocalDatabase, orderId: string): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const order = await loadOrderRow(tx, orderId);
    const drafts = await loadOrderLineRows(tx, orderId, ["draft"]);
    // Without drafts nothing is written, so sending twice is harmless and makes no empty ticket.
    if (drafts.length === 0) return;
    await sendLines(tx, order, drafts, nowIso());
    await recalculateOrder(tx, orderId);
  });
}

/**
 * One kitchen ticket and one print job per preparation area and course. The text of `sentAt` is all that ties the lines
 * to them.
 */
export async function sendLines(
  tx: LocalTransaction,
  order: OrderRow,
  drafts: readonly OrderLineRow[],
  sentAt: string,
): Promise<void> {
  // `fired_at` keeps a value that it already has, while `sent_at` is always set, since it must
  // equal the tickets' `created_at`.
  await tx.runAsync(
    `UPDATE order_lines SET status = 'sent', sent_at = ?, fired_at = COALESCE(fired_at, ?) WHERE id ${IN_LIST}`,
    [sentAt, sentAt, sqlList(drafts.map(({ id }) => id))],
  );
  // Grouped once for both uses, so each ticket has a print job with the same lines.
  const groups = groupLinesIntoKitchenTickets(drafts);
  await insertKitchenTickets(tx, order, groups, sentAt);
  for (const group of groups) {
    await enqueuePrintJob(tx, order, { type: "kitchen_ticket", payload: group, createdAt: sentAt });
  }
  // A delivery awaits payment because it was handed over, and that step cannot be taken twice.
  const isDelivered = order.service_type === "delivery" && order.status === "ready_for_payment";
  // Any other order goes back to sent when it gets new dishes. `sent_at` keeps the first send: a
  // round at 18:30 leaves 18:00 in place.
  await updateOrder(tx, order.id, {
    status: isDelivered ? order.status : "sent",
    sent_at: order.sent_at ?? sentAt,
  });
}

async function insertKitchenTickets(
  tx: LocalTransaction,
  order: OrderRow,
  groups: readonly KitchenTicketGroup[],
  sentAt: string,
): Promise<void> {
  // The due time counts from the send: 18:00 and 15 minutes give 18:15.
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
