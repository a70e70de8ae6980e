/*
 * Keeps loyalty points in step with whether an order is paid. Earning writes one ledger row per
 * customer and order and credits the customer's account; reversing zeroes that row and takes its
 * points off the balance. The zeroed row is what lets the same order earn again, because the
 * upsert overwrites an existing row only when its points are 0. Ledger and account must change in
 * the same transaction, or a later reversal would subtract points that were not credited.
 */
import { findLoyaltyProgram } from "#src/customers/data/engagement/loyaltyProgram.ts";
import {
  calculateLoyaltyEarnedPoints,
  DEFAULT_LOYALTY_PROGRAM,
  type LoyaltyProgramRules,
} from "#src/customers/rules/engagement/loyalty.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { OrderRow } from "#src/orders/rules/orderRecords.ts";
import type { LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { selectValue, updateById } from "#src/store/database/sql.ts";

/** An order earns once per customer, and again only after its points were taken back. */
export async function earnLoyaltyPointsForOrder(
  tx: LocalTransaction,
  { order, subtotal, createdAt }: { order: OrderRow; subtotal: number; createdAt: string },
): Promise<void> {
  const customerId = order.customer_id || (await findDeliveryCustomerId(tx, order.id));
  // The bill may have been reopened to correct its customer.
  await reverseLoyaltyEarnForOrder(tx, order.id, customerId);
  // The reversal above has to come before this return: when the bill no longer has a customer, the
  // previous one still loses the points.
  if (!customerId) return;
  const program = await loadLoyaltyProgram(tx, order.organization_id);
  const points = calculateLoyaltyEarnedPoints({ subtotal, program });
  if (points <= 0) return;

  // If this customer already holds 1500 points for the order, the WHERE skips the update and
  // changes is 0. A missing or zeroed row gives 1.
  const { changes } = await tx.runAsync(
    `INSERT INTO loyalty_ledger (
       id, organization_id, branch_id, customer_id, order_id, type, points_delta, amount_basis, reason,
       created_at, sync_status
     ) VALUES (?, ?, ?, ?, ?, 'earn', ?, ?, 'Orden pagada', ?, 'pending')
     ON CONFLICT (customer_id, order_id, type) DO UPDATE SET
       points_delta = excluded.points_delta, amount_basis = excluded.amount_basis,
       created_at = excluded.created_at, sync_status = 'pending'
     WHERE points_delta = 0`,
    [
      createLocalId("loyalty"),
      order.organization_id,
      order.branch_id,
      customerId,
      order.id,
      points,
      subtotal,
      createdAt,
    ],
  );
  // Without this return, settling the same order twice would credit the account twice.
  if (changes === 0) return;

  await tx.runAsync(
    `INSERT INTO customer_loyalty_accounts (
       customer_id, organization_id, points_balance, lifetime_points, updated_at, sync_status
     ) VALUES (?, ?, ?, ?, ?, 'pending')
     ON CONFLICT (customer_id) DO UPDATE SET
       points_balance = points_balance + excluded.points_balance,
       lifetime_points = lifetime_points + excluded.lifetime_points,
       updated_at = excluded.updated_at, sync_status = 'pending'`,
    [customerId, order.organization_id, points, points, createdAt],
  );
}

/** The ledger's rows are zeroed, not deleted: sync cannot report a deletion, and a pull would undo it. */
export async function reverseLoyaltyEarnForOrder(
  tx: LocalTransaction,
  orderId: string,
  exceptCustomerId: string | null = null,
): Promise<void> {
  // IS NOT treats NULL as a value, so a null exception selects the earnings of all customers,
  // where <> would select none. Rows already at 0 are left out and are not queued for sync again.
  const earnings = await tx.getAllAsync<{ id: string; customer_id: string; points_delta: number }>(
    `SELECT id, customer_id, points_delta FROM loyalty_ledger
     WHERE order_id = ? AND type = 'earn' AND points_delta <> 0 AND customer_id IS NOT ?`,
    [orderId, exceptCustomerId],
  );
  for (const earning of earnings) {
    // Points may have been spent meanwhile: a balance of 400 that loses 1500 stops at 0.
    await tx.runAsync(
      `UPDATE customer_loyalty_accounts
       SET points_balance = MAX(0, points_balance - ?), updated_at = ?, sync_status = 'pending'
       WHERE customer_id = ?`,
      [earning.points_delta, nowIso(), earning.customer_id],
    );
    await updateById(tx, "loyalty_ledger", earning.id, { points_delta: 0, sync_status: "pending" });
  }
}

function findDeliveryCustomerId(db: SqlHandle, orderId: string): Promise<string | null> {
  return selectValue(
    db,
    "SELECT customer_id FROM order_delivery_details WHERE order_id = ? LIMIT 1",
    orderId,
  );
}

async function loadLoyaltyProgram(db: SqlHandle, organizationId: string): Promise<LoyaltyProgramRules> {
  return (await findLoyaltyProgram(db, organizationId)) ?? DEFAULT_LOYALTY_PROGRAM;
}
