/*
 * Sets, replaces or removes the discount of a whole order or of a single line. Both paths clean
 * the typed values first and then, in one transaction, load the order, check its state and the
 * actor's authority, replace the adjustment row and write the audit entry. The recalculation of
 * the order comes last because it has to find the new adjustment in place. A check that throws
 * does so before the first write.
 */
import { requireAuthorizedActor } from "#src/identity/data/audit.ts";
import { wholeAmount } from "#src/lib/numbers.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { assertOrderIsNotPaid, assertOrderIsStanding } from "../../rules/orderGuards.ts";
import { auditOrderChange } from "../orderAudit.ts";
import { loadOrderRow } from "../orderRows.ts";
import { recalculateOrder } from "../orderState.ts";
import { replaceOrderAdjustment } from "./adjustments.ts";
import { loadLinePaidAmount, loadOrderLineRow } from "./lineRows.ts";

/** It replaces the earlier discount, and 0 removes it. It is stored as typed: the totals cap it. */
type Discount = { amount: number; reason: string; authorizedByUserId: string };

export function applyOrderDiscount(db: LocalDatabase, input: Discount & { orderId: string }): Promise<void> {
  return withLocalTransaction(db, (tx) => applyOrderDiscountInTransaction(tx, input));
}

/** For a promotion, whose redemption must be recorded together with its discount. */
export async function applyOrderDiscountInTransaction(
  tx: LocalTransaction,
  input: Discount & { orderId: string },
): Promise<void> {
  // A missing reason is refused here, before the order is even read.
  const { amount, reason } = readDiscount(input);
  const order = await loadOrderRow(tx, input.orderId);
  assertOrderIsStanding(order);
  const action = "order.discount.apply";
  // The amount goes into the authorization check together with the action, so it has to be the
  // cleaned amount that is stored below.
  const actor = await requireAuthorizedActor(tx, input.authorizedByUserId, { action, amount });

  await replaceOrderAdjustment(tx, order, { lineId: null, type: "discount", amount, reason });
  // A removal is audited too, with amount 0. Its reason may be empty, and the fallback text then
  // fills the entry.
  await auditOrderChange(tx, order, actor, {
    action: "order.discount.applied",
    entityType: "order",
    entityId: order.id,
    reason: reason || "Descuento de cuenta actualizado",
    metadata: { amount, scope: "order" },
  });
  await recalculateOrder(tx, order.id);
}

export async function applyOrderLineDiscount(
  db: LocalDatabase,
  input: Discount & { lineId: string },
): Promise<void> {
  const { amount, reason } = readDiscount(input);
  await withLocalTransaction(db, async (tx) => {
    const line = await loadOrderLineRow(tx, input.lineId);
    const order = await loadOrderRow(tx, line.order_id);
    assertOrderIsNotPaid(order);
    const action = "order.line.discount.apply";
    const actor = await requireAuthorizedActor(tx, input.authorizedByUserId, { action, amount });
    // An order that is not yet paid can still have payments on single lines, so the line is
    // checked apart from its order.
    if ((await loadLinePaidAmount(tx, line.id)) > 0) {
      throw new Error("No se puede descontar una línea con pagos aplicados.");
    }
    if (line.status === "cancelled") throw new Error("No se puede descontar una línea cancelada.");

    // The order comes from the line's own `order_id`, so the row cannot pair a line with a foreign
    // order.
    await replaceOrderAdjustment(tx, order, { lineId: line.id, type: "discount", amount, reason });
    await auditOrderChange(tx, line, actor, {
      action: "order.line.discount.applied",
      entityType: "order_line",
      entityId: line.id,
      reason: reason || "Descuento de línea actualizado",
      metadata: { orderId: order.id, amount, scope: "line" },
    });
    await recalculateOrder(tx, order.id);
  });
}

/**
 * The amount is made whole before the reason is judged, so the rule applies to what will be
 * stored. An amount of 50 with a blank reason throws, while 0 with a blank reason passes as a
 * removal and yields an empty reason.
 */
function readDiscount(typed: Discount): { amount: number; reason: string } {
  const amount = wholeAmount(typed.amount);
  const reason = typed.reason.trim();
  if (amount > 0 && reason === "") throw new Error("Captura el motivo del descuento.");
  return { amount, reason };
}
