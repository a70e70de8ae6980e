/*
 * Hands an open bill to another member of staff and records who had it before. Every check comes
 * before the first write, and the update and its audit entry share one transaction. The bill need
 * not be at a table, since only its being open is required.
 */
import { requireAuditActor } from "#src/identity/data/audit.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { assertTableActionAllowed } from "../../rules/order/tableActionRules.ts";
import { auditOrderChange } from "../orderAudit.ts";
import { updateOrder } from "../orderState.ts";
import { loadDineInStaff, requireOpenOrder } from "./tableActionReads.ts";

export function transferOrderToWaiter(
  db: LocalDatabase,
  input: { orderId: string; targetUserId: string; authorizedByUserId: string },
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const order = await requireOpenOrder(tx, input.orderId);
    const actor = await requireAuditActor(tx, input.authorizedByUserId);
    assertTableActionAllowed("order.waiter.transfer", actor, [order]);
    // Kept from the order as it was read, because the audit entry needs the former waiter after
    // the update.
    const fromUserId = order.opened_by_user_id;
    if (input.targetUserId === fromUserId) throw new Error("La cuenta ya es de ese mesero.");
    // Looked up in the order's own branch, so an unknown user, a wrong role and a wrong branch all
    // end in the same refusal.
    const waiter = (await loadDineInStaff(tx, order.branch_id)).find(({ id }) => id === input.targetUserId);
    if (!waiter) throw new Error("Ese usuario no puede atender mesas en esta sucursal.");
    const fromDisplayName = await selectValue<string>(
      tx,
      "SELECT display_name FROM users WHERE id = ?",
      fromUserId,
    );

    // The opener column doubles as the bill's current owner, so a transfer overwrites it.
    await updateOrder(tx, order.id, { opened_by_user_id: waiter.id });
    await auditOrderChange(tx, order, actor, {
      action: "order.waiter.transferred",
      entityType: "order",
      entityId: order.id,
      reason: "Cuenta transferida a otro mesero",
      metadata: { fromUserId, toUserId: waiter.id, fromDisplayName, toDisplayName: waiter.displayName },
    });
  });
}
