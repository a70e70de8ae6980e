import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { insertRow } from "#src/store/database/sql.ts";
import type { ServiceType } from "#src/store/rules/orderVocabulary.ts";
import { reserveOrderFolio } from "./orderFolioReservation.ts";
import { findOpenOrderIdForTable } from "./orderRows.ts";
import { refreshTableStatus } from "./tables/tableStatus.ts";

export type NewOrderFields = {
  /** For an order that another device may be opening too, and that must be one on both. */
  newOrderId?: string;
  tableId?: string | null;
  /** Of several open orders at the table, the one to go on with. */
  shownOrderId?: string;
  /** By default `table` when there is a table, else `takeout`. */
  serviceType?: ServiceType;
  customerId?: string | null;
  openedByUserId?: string | null;
  orderNote?: string | null;
  guestCount?: number;
};

type NewOrder = NewOrderFields & { organizationId: string; branchId: string };

/** Opens an order, unless its table already has an open one: then that one's id is given, unchanged. */
export async function createPosOrder(tx: LocalTransaction, order: NewOrder): Promise<string> {
  const openOrderId = order.tableId && (await findOpenOrderIdForTable(tx, order.tableId, order.shownOrderId));
  if (openOrderId) return openOrderId;

  const customerId = order.customerId?.trim() || null;
  if (customerId) await requireActiveCustomer(tx, customerId, order.organizationId);
  const orderId = await insertOrder(tx, { ...order, customerId });
  await refreshTableStatus(tx, order.tableId);
  return orderId;
}

/** Inserts an empty order under the branch's next folio, with no check of its table or customer. */
export async function insertOrder(tx: LocalTransaction, order: NewOrder): Promise<string> {
  const id = order.newOrderId ?? createLocalId("order");
  const openedAt = nowIso();
  const { organizationId, branchId } = order;
  const { folio, folioDate } = await reserveOrderFolio(tx, { organizationId, branchId, nowIso: openedAt });
  await insertRow(tx, "orders", {
    id,
    organization_id: organizationId,
    branch_id: branchId,
    folio,
    folio_date: folioDate,
    table_id: order.tableId || null,
    customer_id: order.customerId || null,
    service_type: order.serviceType ?? (order.tableId ? "table" : "takeout"),
    status: "open",
    guest_count: wholeUnits(order.guestCount),
    opened_by_user_id: order.openedByUserId || null,
    note: order.orderNote?.trim() || null,
    opened_at: openedAt,
    subtotal: 0,
    tip: 0,
    total: 0,
    sync_status: "pending",
  });
  return id;
}

export type CustomerContact = { id: string; name: string; phone: string; address: string };

export async function requireActiveCustomer(
  tx: LocalTransaction,
  customerId: string,
  organizationId: string,
) {
  const customer = await tx.getFirstAsync<CustomerContact>(
    "SELECT id, name, phone, address FROM customers WHERE id = ? AND organization_id = ? AND active = 1",
    [customerId, organizationId],
  );
  if (!customer) throw new Error("El cliente no existe o esta inactivo.");
  return customer;
}
