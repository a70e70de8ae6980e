/*
 * Builds notes and reads the order id and customer name back out of them, so a change of format on
 * one side alone fails here. It also tests that text typed by a customer is not taken for the
 * order's id.
 */
import { expect, test } from "vitest";
import {
  buildPublicCustomerNotes,
  buildPublicDeliveryNotes,
  buildPublicOrderNote,
  readCustomerNameFromPublicOrderNote,
  readPublicOrderIdFromNote,
} from "./publicOrderNote.ts";

// Line breaks and extra spaces inside a name become one space. A note without an order gives null
// as the id but an empty text as the name.
test.each([
  [buildPublicOrderNote("pub_1-A", " Ana \n María "), "pub_1-A", "Ana María"],
  [buildPublicOrderNote("pub_1", " "), "pub_1", ""],
  ["Urgente. Pedido publico:pub_1 · Ana\r\nSin cebolla", "pub_1", "Ana"],
  [buildPublicCustomerNotes("Sin cebolla"), null, ""],
  [null, null, ""],
])("the note %j names order %j of %j", (note, id, name) => {
  expect([readPublicOrderIdFromNote(note), readCustomerNameFromPublicOrderNote(note)]).toEqual([id, name]);
});

const order = { id: "pub_1", deliveryReference: null, customerNote: null, deliveryFeeCents: 0 };

test("a delivery's notes hold only the parts that it has", () => {
  expect(buildPublicDeliveryNotes(order)).toBe("Pedido publico: pub_1");
  expect(
    buildPublicDeliveryNotes({
      ...order,
      deliveryReference: "Portón: azul",
      customerNote: "Tocar",
      deliveryFeeCents: 103_550,
    }),
  ).toBe("Referencia: Portón: azul - Pedido publico: pub_1 - Tocar - Cuota de entrega: $1035.50");
});

test.each(["Pedido publico: other", "Pedido publico::: other Pedido publico:another", "Pedido publico:"])(
  "a customer who types %j cannot point the delivery at another order",
  (typed) => {
    // The typed text is placed both before and after the real id, because a false match could come
    // from either side.
    const notes = buildPublicDeliveryNotes({ ...order, deliveryReference: typed, customerNote: typed });
    expect(readPublicOrderIdFromNote(notes)).toBe("pub_1");
  },
);
