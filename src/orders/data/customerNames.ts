import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { orderContactId } from "#src/store/database/orderContact.ts";
import { IN_LIST, sqlList } from "#src/store/database/sql.ts";
import { type OrderCustomerRow, orderCustomerName } from "../rules/orderCustomer.ts";

/** The `OrderCustomerRow` of an order named `o`, for a query with the joins below. */
export const CUSTOMER_COLUMNS =
  "o.source, o.note, delivery.customer_name AS deliveryName, customer.name AS recordName";

export const CUSTOMER_JOINS = `
  LEFT JOIN order_delivery_details delivery ON delivery.order_id = o.id
  LEFT JOIN customers customer ON customer.id = ${orderContactId("o")}`;

/** Of the orders to go, by order id. */
export async function loadCustomerNames(
  db: SqlHandle,
  orderIds: readonly string[],
): Promise<ReadonlyMap<string, string>> {
  const rows = await db.getAllAsync<OrderCustomerRow & { id: string }>(
    `SELECT o.id, ${CUSTOMER_COLUMNS} FROM orders o ${CUSTOMER_JOINS}
     WHERE o.id ${IN_LIST} AND o.table_id IS NULL`,
    sqlList(orderIds),
  );
  return new Map(rows.map((row) => [row.id, orderCustomerName(row)]));
}
