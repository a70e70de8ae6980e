import { expect, test } from "vitest";
import { sendOrder, takeOrder } from "#dev/testing/testOrders.ts";
import { createPrintingRestaurant } from "#dev/testing/testPrinting.ts";
import { printAccount, printKitchenNotice } from "./accountPrinting.ts";

test("the account is reported printed only when its own job was", async () => {
  const { db } = await createPrintingRestaurant();
  const { orderId } = await sendOrder(db, { tableId: "table_1" }, "item_tacos", "item_flan");
  await sendOrder(db, { tableId: "table_2" }, "item_tacos");

  // The three kitchen tickets ahead of it use up the run.
  expect(await printAccount(db, orderId)).toMatch(/^La cuenta quedo en cola de impresión\./);
  expect(await printAccount(db, orderId)).toMatch(/^Cuenta impresa en caja\./);
});

test("a printer that is off leaves the account and the kitchen's notice queued, and says so", async () => {
  const { db, printer } = await createPrintingRestaurant();
  await printer.stop();
  const { orderId } = await takeOrder(db, { tableId: "table_1" }, "item_tacos");

  expect(await printAccount(db, orderId)).toMatch(
    /^La cuenta quedo en cola, pero la impresora no respondio: (?!null)\w/,
  );
  expect(await printKitchenNotice(db, "CAMBIO")).toEqual({ tone: "success", text: "" });

  await sendOrder(db, { orderId });
  expect(await printKitchenNotice(db, "CAMBIO")).toEqual({
    tone: "danger",
    text: "La comanda de CAMBIO quedo en cola: la impresora no respondio.",
  });
});
