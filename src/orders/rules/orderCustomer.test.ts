/*
 * Checks the order in which a name is chosen: the delivery's, then the customer record's, then the
 * public note's, while a source makes the whole note the name.
 */
import { expect, it } from "vitest";
import { orderCustomerName } from "./orderCustomer.ts";

const NOBODY = { source: null, note: null, recordName: null };
const ONLINE = "Pedido publico: web_1 · Sofía";

it.each([
  ["", NOBODY],
  ["", { ...NOBODY, note: "Sin cebolla" }],
  ["Sofía", { ...NOBODY, note: ONLINE }],
  ["Ana", { ...NOBODY, note: ONLINE, recordName: "Ana" }],
  ["Luis", { ...NOBODY, deliveryName: "Luis", recordName: "Ana" }],
  ["Eva", { ...NOBODY, source: "rappi", note: "Eva" }],
])("is for %j: %j", (name, order) => {
  expect(orderCustomerName(order)).toBe(name);
});
