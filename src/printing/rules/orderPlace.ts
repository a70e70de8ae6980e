/*
 * Works out where an order's food goes. `placeOfOrder` decides between table and pickup and
 * returns the parts separately, and `describeOrderPlace` joins those same parts into one line of
 * text.
 */
import { type OrderCustomerRow, orderCustomerName } from "#src/orders/rules/orderCustomer.ts";
import { billNumber } from "#src/orders/rules/orderFolio.ts";
import type { TicketPickup } from "./escPos/ticketContent.ts";

export interface OrderPlaceRow extends OrderCustomerRow {
  service_type: string;
  table_number: string | null;
}

const PLACE_OF_SERVICE: Partial<Record<string, string>> = {
  takeout: "Para llevar",
  counter: "Mostrador",
  delivery: "Delivery",
};

/** Where the food goes and, without a table, to whom. */
export function placeOfOrder(orderId: string, row: OrderPlaceRow) {
  const { table_number: number, service_type: service } = row;
  const place = PLACE_OF_SERVICE[service];
  // A table number, or a service without an entry above, rules out a pickup. An empty table number
  // counts as no table.
  const pickup: TicketPickup | null =
    number || !place ? null : { billNumber: billNumber(orderId), customerName: orderCustomerName(row) };
  // Table "4" gives "Mesa 4" whatever the service is; an unknown service without a table gives
  // plain "Mesa".
  return { tableLabel: number ? `Mesa ${number}` : (place ?? "Mesa"), pickup };
}

/** "Mesa 4", "Para llevar · Sofía · #6GK8". */
export function describeOrderPlace(orderId: string, row: OrderPlaceRow): string {
  const { tableLabel, pickup } = placeOfOrder(orderId, row);
  // Dropping empty parts keeps separators from dangling when there is no pickup or no customer
  // name.
  return [tableLabel, pickup?.customerName, pickup?.billNumber].filter(Boolean).join(" · ");
}
