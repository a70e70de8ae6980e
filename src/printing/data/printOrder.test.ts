/*
 * Checks what an order turns into on paper, against a seeded restaurant database: the amounts on a
 * bill, the payment method a ticket names, and the lines and names that the customer and the
 * kitchen each get. The first test runs the whole path, from queueing the bill to the text that
 * reaches a test printer, while the others read the result of loadPrintOrder directly. Each test
 * builds its own database, so the payments and line changes of one do not reach the next.
 */
import { expect, it } from "vitest";
import { seedRows } from "#dev/testing/seedRows.ts";
import { createOrderingRestaurant, sendOrder, takeOrder } from "#dev/testing/testOrders.ts";
import { connectTestPrinter } from "#dev/testing/testPrinting.ts";
import { buildPublicOrderNote } from "#src/customers/rules/publicOrderNote.ts";
import { applyOrderDiscount, applyOrderLineDiscount } from "#src/orders/data/lines/discounts.ts";
import { cancelOrderLineWithReason } from "#src/orders/data/lines/lineCancellation.ts";
import { correctOrderLine } from "#src/orders/data/lines/lineCorrection.ts";
import { queueAccountTicketPrint } from "#src/orders/data/printRequests.ts";
import { billNumber } from "#src/orders/rules/orderFolio.ts";
import { updateById } from "#src/store/database/sql.ts";
import { processNextPrintJob } from "./printJobAgent.ts";
import { loadPrintOrder } from "./printOrder.ts";
import { upsertLocalTicketSettings } from "./ticketSettingsStore.ts";

const BY_OWNER = { authorizedByUserId: "user_owner", reason: "Cortesía" };

it("prints a discounted bill whose rows add up to its total", async () => {
  const db = await createOrderingRestaurant();
  const printer = await connectTestPrinter(db);
  await upsertLocalTicketSettings(db, "branch", "branch_centro", { receipt: { suggestedTipPercents: [10] } });
  const { orderId, lineIds } = await sendOrder(
    db,
    { tableId: "table_1" },
    "item_tacos",
    { menuItemId: "item_beer", quantity: 2 },
    "item_flan",
  );
  const [, beer = "", flan = ""] = lineIds;
  // One discount outgrows its line and another loses its line: neither may count in full.
  await applyOrderLineDiscount(db, { lineId: beer, amount: 8000, ...BY_OWNER });
  // Two beers at 5000 were worth 10000 when 8000 came off. One beer is worth 5000, so no more than
  // 5000 may now be deducted.
  await correctOrderLine(db, { lineId: beer, quantity: 1, ...BY_OWNER });
  await applyOrderLineDiscount(db, { lineId: flan, amount: 1000, ...BY_OWNER });
  await cancelOrderLineWithReason(db, { lineId: flan, wasPrepared: false, ...BY_OWNER });
  await applyOrderDiscount(db, { orderId, amount: 2000, ...BY_OWNER });

  // One guest has paid already, and another's card has yet to go through.
  await seedRows(
    db,
    "payments",
    { id: "cash", order_id: orderId, method: "cash", amount: 3000, status: "approved" },
    { id: "card", order_id: orderId, method: "integrated_card", amount: 1000, status: "pending_integrated" },
  );
  await queueAccountTicketPrint(db, { orderId });
  await processNextPrintJob(db, { types: ["account_ticket"] });
  const [bill = ""] = await printer.texts();
  // Runs of spaces collapse to one, and only rows with an amount are kept. Tacos at 10000 and beer
  // at 5000, less 5000 and 2000, leave 8000, which already includes the tax: 6897 plus 1103. The
  // approved 3000 leaves 5000 to pay, and the suggested 10% is taken from the 8000, not from what
  // is still owed.
  expect(bill.replace(/ +/g, " ").match(/.*\$.*/g)).toEqual([
    "1 Tacos $100.00",
    "1 Cerveza $50.00",
    "DESC. -$50.00",
    "DESCUENTO: -$20.00",
    "SUBTOTAL: $68.97",
    "IVA: $11.03",
    "TOTAL: $80.00",
    "PAGADO: $30.00",
    "POR PAGAR: $50.00",
    "10%: $8.00",
  ]);
});

it("names the newest payment that went through, and any other only when none did", async () => {
  const db = await createOrderingRestaurant();
  const { orderId } = await takeOrder(db, {}, "item_tacos");
  // Payments pile up on the same order from call to call, so each expectation below depends on the
  // ones before it.
  const methodAfter = async (method: string, status: string) => {
    await seedRows(db, "payments", { id: method, order_id: orderId, method, status });
    return (await loadPrintOrder(db, orderId, "customer_ticket"))?.paymentMethod;
  };
  expect(await methodAfter("gift_card", "cancelled")).toBe("gift_card");
  expect(await methodAfter("cash", "approved")).toBe("cash");
  expect(await methodAfter("transfer", "registered_external")).toBe("transfer");
  // The pending card is the last payment added, yet the transfer is still named because it has
  // gone through.
  expect(await methodAfter("integrated_card", "pending_integrated")).toBe("transfer");
});

it("says where the food goes, and shows the customer only the customer's lines and names", async () => {
  const db = await createOrderingRestaurant();
  await updateById(db, "menu_items", "item_tacos", { customer_name: "Tacos de la casa" });
  await updateById(db, "menu_items", "item_flan", { show_on_sales_ticket: false });
  const { orderId } = await takeOrder(db, {}, "item_tacos", "item_flan");
  await updateById(db, "orders", orderId, { note: buildPublicOrderNote("web_1", "Sofía") });

  // Only a table order goes without pickup details. For the other services the customer's name is
  // read back out of the order's note.
  for (const [service, tableLabel] of Object.entries({
    takeout: "Para llevar",
    counter: "Mostrador",
    delivery: "Delivery",
    table: "Mesa",
  })) {
    await updateById(db, "orders", orderId, { service_type: service });
    const customerName = "Sofía";
    expect(await loadPrintOrder(db, orderId, "account_ticket")).toMatchObject({
      tableLabel,
      pickup: service === "table" ? null : { customerName, billNumber: billNumber(orderId) },
      lines: [{ name: "Tacos de la casa" }],
    });
  }
  expect(await loadPrintOrder(db, orderId, "kitchen_ticket")).toMatchObject({
    lines: [{ name: "Tacos" }, { name: "Flan" }],
  });
});
