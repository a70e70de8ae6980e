/*
 * Cancels one line of an unpaid order and settles what follows from it: ingredients, adjustment,
 * audit entry, kitchen notice, order totals and tickets. The line as first read decides
 * everything, since its status and `served_at` tell whether it was a draft, in the kitchen or
 * already served. All of it shares one transaction and one timestamp. The line's status changes
 * first, so that the later steps which read the order find it cancelled.
 */
import { requireAuthorizedActor } from "#src/identity/data/audit.ts";
import { nowIso } from "#src/lib/dates.ts";
import { wholeAmount } from "#src/lib/numbers.ts";
import { requiredText } from "#src/lib/text.ts";
import { describeComboComponent } from "#src/printing/rules/escPos/ticketContent.ts";
import { deductInventoryForServedLines } from "#src/stock/data/stockDeduction.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { updateById } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { assertOrderIsNotPaid } from "../../rules/orderGuards.ts";
import { mapNames } from "../../rules/posRowMappers.ts";
import type { OrderLineRow } from "../../rules/posRows.ts";
import { enqueueKitchenNotice } from "../kitchen/kitchenNotices.ts";
import { serveFinishedTickets } from "../kitchen/serving.ts";
import { auditOrderChange } from "../orderAudit.ts";
import { loadOrderRow } from "../orderRows.ts";
import { recalculateOrder } from "../orderState.ts";
import { replaceOrderAdjustment } from "./adjustments.ts";
import {
  assertLineIsUnpaid,
  loadLineComboComponentRows,
  loadLineModifierRows,
  loadOrderLineRow,
} from "./lineRows.ts";

type LineCancellation = {
  lineId: string;
  reason: string;
  /** The kitchen had already made it, so its ingredients are gone. */
  wasPrepared: boolean;
  authorizedByUserId: string;
};

export async function cancelOrderLineWithReason(db: LocalDatabase, input: LineCancellation): Promise<void> {
  const reason = requiredText(input.reason, "Captura el motivo de la cancelacion.");
  await withLocalTransaction(db, async (tx) => {
    const line = await loadOrderLineRow(tx, input.lineId);
    const order = await loadOrderRow(tx, line.order_id);
    assertOrderIsNotPaid(order);
    // The amount records what the line was worth with its quantity and unit price, so 2 at 11500
    // give 23000. It serves the authorization, the adjustment and the audit entry alike.
    const amount = wholeAmount(line.quantity * line.unit_price);
    const action = "order.line.cancel";
    const actor = await requireAuthorizedActor(tx, input.authorizedByUserId, { action, amount });
    await assertLineIsUnpaid(tx, line.id);
    // A repeated cancellation ends here without a second adjustment, audit entry or notice. It
    // still has to pass the checks above.
    if (line.status === "cancelled") return;

    const now = nowIso();
    const wasServed = line.served_at !== null;
    const wasInKitchen = !wasServed && line.status !== "draft";
    // A served line counts as prepared whatever the caller reports, and a draft counts as not
    // prepared even if the caller says otherwise. The report decides just for a line that was sent
    // and not yet served.
    const wasPrepared = wasServed || (wasInKitchen && input.wasPrepared);
    await updateById(tx, "order_lines", line.id, { status: "cancelled", sync_status: "pending" });
    if (wasPrepared) await consumeIngredients(tx, line, now);
    // Adjustments are replaced by type, so a discount row that the line already had stays in the
    // table.
    await replaceOrderAdjustment(tx, order, { lineId: line.id, type: "cancel", amount, reason });
    await auditOrderChange(tx, line, actor, {
      action: "order.line.cancelled",
      entityType: "order_line",
      entityId: line.id,
      reason,
      metadata: { orderId: order.id, amount, product: line.name, wasPrepared },
      createdAt: now,
    });
    // A draft is unknown to the kitchen and a served line has left it, so neither needs a notice.
    // The same goes for a line that takes no preparation.
    if (wasInKitchen && line.requires_preparation !== 0) {
      const cancellation = await describeCancellation(tx, line, reason);
      await enqueueKitchenNotice(tx, order, line, { cancellation }, now);
    }
    await recalculateOrder(tx, order.id);
    // This comes after the cancellation is stored, because the cancelled line may have been the
    // last one its ticket was waiting for.
    if (wasInKitchen) await serveFinishedTickets(tx, order.id, now);
  });
}

/**
 * The deduction goes by `served_at`. It also runs for a line that already had one, because serving a
 * ticket deducts nothing and this cancellation may be the last thing that happens to the order.
 */
async function consumeIngredients(tx: LocalTransaction, line: OrderLineRow, now: string): Promise<void> {
  // A line prepared but not served gets its `served_at` now, or the deduction would pass it over.
  // An existing `sent_at` is kept.
  if (line.served_at === null) {
    await updateById(tx, "order_lines", line.id, { sent_at: line.sent_at ?? now, served_at: now });
  }
  await deductInventoryForServedLines(tx, line.order_id, now);
}

/**
 * The notice uses kitchen names, and the parts of a combo are listed after the modifiers in the
 * same array, so the kitchen reads them as one list.
 */
async function describeCancellation(tx: LocalTransaction, line: OrderLineRow, reason: string) {
  const modifiers = await loadLineModifierRows(tx, [line.id]);
  const components = await loadLineComboComponentRows(tx, [line.id]);
  return {
    orderLineId: line.id,
    quantity: line.quantity,
    name: mapNames(line).kitchenName,
    reason,
    notes: line.notes,
    modifiers: [
      ...modifiers.map((modifier) => modifier.name),
      ...components.map((part) =>
        describeComboComponent({
          groupName: part.group_name,
          quantity: part.quantity,
          name: mapNames(part).kitchenName,
        }),
      ),
    ],
  };
}
