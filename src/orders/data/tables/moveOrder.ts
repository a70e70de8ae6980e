/*
 * Moves an open bill to a table that has none by changing the order's table_id, in one transaction
 * with the refresh of both tables and the audit entry. A target with an open bill is refused, and
 * the message points to merging instead.
 */
import { requireAuditActor } from "#src/identity/data/audit.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { assertTableActionAllowed } from "../../rules/order/tableActionRules.ts";
import { auditOrderChange } from "../orderAudit.ts";
import { findOpenOrderIdForTable } from "../orderRows.ts";
import { updateOrder } from "../orderState.ts";
import { findTable, requireOpenTableOrder, requireTargetTable } from "./tableActionReads.ts";
import { refreshTableStatus } from "./tableStatus.ts";

/** Lines, tickets and print jobs name the order and not its table, so they follow by themselves. */
export function moveOrderToTable(
  db: LocalDatabase,
  input: { orderId: string; targetTableId: string; authorizedByUserId: string },
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const order = await requireOpenTableOrder(tx, input.orderId);
    const actor = await requireAuditActor(tx, input.authorizedByUserId);
    assertTableActionAllowed("order.table.move", actor, [order]);
    const target = await requireTargetTable(tx, input.targetTableId, order.branch_id);
    // Comes before the search for an open bill, which on the order's own table would find this
    // order and give the wrong message.
    if (target.id === order.table_id) throw new Error("La cuenta ya esta en esa mesa.");
    if (await findOpenOrderIdForTable(tx, target.id)) {
      throw new Error("Esa mesa ya tiene cuenta abierta. Usa Juntar con otra mesa.");
    }
    // Read only for the table number in the audit entry, which is null if the table is not found.
    const origin = await findTable(tx, order.table_id);

    await updateOrder(tx, order.id, { table_id: target.id });
    // Follows the update, so that both tables are judged by where the bill now is.
    await refreshTableStatus(tx, order.table_id, target.id);
    // The order was read before the update and still holds the old table_id, which is why it can
    // supply fromTableId.
    await auditOrderChange(tx, order, actor, {
      action: "order.table.moved",
      entityType: "order",
      entityId: order.id,
      reason: "Cuenta movida de mesa",
      metadata: {
        fromTableId: order.table_id,
        toTableId: target.id,
        fromTableNumber: origin?.number ?? null,
        toTableNumber: target.number,
      },
    });
  });
}
