/*
 * Runs the account's printing against a test restaurant with its own database and printer, and
 * checks the sentences that come back. Each test builds a restaurant, puts orders, test pages,
 * cancellations or corrections into it, and then reads the answer of printAccount or
 * printKitchenNotice. The order of steps inside a test matters: the printer is stopped or started,
 * and a kitchen run is made, before the question is asked, so that the ticket is by then pending,
 * tried or printed.
 */
import { expect, test, vi } from "vitest";
import { printJobs, sendOrder, takeOrder } from "#dev/testing/testOrders.ts";
import { createPrintingRestaurant } from "#dev/testing/testPrinting.ts";
import { queuePrinterTestPage } from "#src/printing/data/testPrints.ts";
import { setSyncRunner } from "#src/store/syncScheduler.ts";
import { printKitchenTickets } from "../../../data/kitchen/kitchenDispatch.ts";
import { markOrderServed } from "../../../data/kitchen/serving.ts";
import { cancelOrderLineWithReason } from "../../../data/lines/lineCancellation.ts";
import { correctOrderLine } from "../../../data/lines/lineCorrection.ts";
import { printAccount, printKitchenNotice } from "./accountPrinting.ts";

const TABLE = { tableId: "table_1" };
const CANCELLATION = { reason: "Error", wasPrepared: false, authorizedByUserId: "user_manager" };

test("the account waits for no kitchen ticket, and is reported printed only when its own job was", async () => {
  const { db } = await createPrintingRestaurant();
  const { orderId } = await sendOrder(db, TABLE, "item_tacos", "item_flan");
  // Three is the limit of jobs that printAccount gives its run; with fewer pages ahead of it, the
  // first call could already reach the account.
  for (let page = 0; page < 3; page++) await queuePrinterTestPage(db, "printer_cashier");

  // The three pages ahead of it use up the run.
  expect(await printAccount(db, orderId)).toMatch(/^La cuenta quedo en cola de impresión de este equipo\./);
  expect(await printAccount(db, orderId)).toMatch(/^Cuenta impresa en caja\./);
  // The order's kitchen tickets are still pending although they were queued before the pages, so
  // the account's runs passed them over.
  expect((await printJobs(db)).slice(0, 2)).toMatchObject([{ status: "pending" }, { status: "pending" }]);
});

test("a printer that is off leaves the account queued, and says so", async () => {
  const { db, printer } = await createPrintingRestaurant();
  await printer.stop();
  const { orderId } = await takeOrder(db, TABLE, "item_tacos");
  // The lookahead demands a real error text after the colon: an absent error written out as "null"
  // would fail here.
  await expect(printAccount(db, orderId)).rejects.toThrow(
    /^La cuenta quedo en cola, pero la impresora no respondio: (?!null)\w/,
  );
});

test("a cancellation is reported by its own ticket, even when another run has tried it", async () => {
  const { db, printer } = await createPrintingRestaurant();
  const { lineIds } = await sendOrder(db, TABLE, "item_tacos", "item_flan", "item_beer");
  const [tacos = "", flan = "", beer = ""] = lineIds;
  const cancel = (lineId: string) => cancelOrderLineWithReason(db, { lineId, ...CANCELLATION });
  // Nothing has been cancelled yet, so there is no notice to find, and the answer is a success
  // with empty text.
  expect(await printKitchenNotice(db, tacos, "CANCELADO")).toEqual({ tone: "success", text: "" });
  await printKitchenTickets(db);

  await cancel(tacos);
  await printer.stop();
  // This run tries the ticket before printKitchenNotice does, so the answer below must rest on the
  // state of the job itself.
  await printKitchenTickets(db);
  const runSync = vi.fn();
  // The spy stands in for the sync run that printKitchenNotice requests before it turns to the
  // printer.
  setSyncRunner(runSync);
  expect(await printKitchenNotice(db, tacos, "CANCELADO")).toEqual({
    tone: "danger",
    text: "La comanda de CANCELADO quedo en cola: la impresora no respondio. Avisa en persona: Cocina (Mesa 1 · Tacos).",
  });
  // The displays hear of it without waiting for the next idle run.
  await expect.poll(() => runSync).toHaveBeenCalled();

  await printer.start();
  await cancel(flan);
  await printKitchenTickets(db);
  const printed = { tone: "success", text: "Se mando comanda de CANCELADO a cocina." };
  expect(await printKitchenNotice(db, flan, "CANCELADO")).toEqual(printed);

  // The beer belongs to Barra, which has no printer, so the answer names the station instead of a
  // silent printer.
  await cancel(beer);
  const nowhere = {
    tone: "danger",
    text: expect.stringMatching(/^Barra no tiene impresora\. Avisa en persona\./),
  };
  expect(await printKitchenNotice(db, beer, "CANCELADO")).toEqual(nowhere);
});

test("more of a served dish is reported by the ticket of what is missing", async () => {
  const { db, printer } = await createPrintingRestaurant();
  const { orderId, lineId } = await sendOrder(db, TABLE, "item_tacos");
  await printKitchenTickets(db);
  await markOrderServed(db, orderId);
  // One dish is served and the quantity becomes 3, so 3 - 1 = 2 are missing, and the ticket asks
  // for "2 x Tacos".
  await correctOrderLine(db, { ...CANCELLATION, lineId, quantity: 3 });
  const printed = { tone: "success", text: "Se mando comanda de CAMBIO a cocina." };
  expect(await printKitchenNotice(db, lineId, "CAMBIO")).toEqual(printed);
  // The first text is the ticket of the original order; exactly one more may follow it.
  expect((await printer.texts()).slice(1)).toEqual([expect.stringMatching(/^COCINA\n.*\n2 x Tacos\n-/s)]);
});
