/*
 * Sends orders in a test restaurant and checks which dialogs the waiter gets, or which lines go
 * out. A send resolves before its warnings are known, so expected dialogs are polled for, and
 * tests that expect silence first wait for the slips or job statuses. The dialog queue, the
 * session and the sync stall flag are shared by the whole module, so they are reset around the
 * tests.
 */
import { setTimeout as wait } from "node:timers/promises";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { seedRows } from "#dev/testing/seedRows.ts";
import { orderDetails, printJobs, rowsOf, sendOrder, takeOrder } from "#dev/testing/testOrders.ts";
import { createPrintingRestaurant } from "#dev/testing/testPrinting.ts";
import { cancelOrderLineWithReason } from "#src/orders/data/lines/lineCancellation.ts";
import { mergeOrderIntoTable } from "#src/orders/data/tables/mergeOrders.ts";
import { billNumber } from "#src/orders/rules/orderFolio.ts";
import { printWaitingTickets } from "#src/printing/screens/printWaitingTickets.ts";
import { setCurrentLocalSession } from "#src/store/session/localSession.ts";
import { setSyncStalled } from "#src/sync/data/syncStall.ts";
import { dialogQueue } from "#src/ui/overlays/dialogs.ts";
import { describeMissingPrinters } from "./missingPrinters.ts";
import { sendOrderWithWarnings } from "./sendOrder.ts";

const CANCELLATION = { reason: "Error", wasPrepared: false, authorizedByUserId: "user_manager" };

/**
 * Follows the warning only when a named station has no reader. The leading space belongs to it,
 * since it is appended to the first sentences.
 */
const HOW_TO_END_IT =
  " Si ahí no se prepara nada, un administrador elige en Menú la estación Caja (no se prepara) para sus productos.";

const signIn = () =>
  setCurrentLocalSession({
    userId: "user_server",
    organizationId: "org_test",
    displayName: "Mesero",
    role: "server",
    branchId: "branch_centro",
  });

/**
 * Reads the queue without emptying it, so a test that looks for a later dialog has to clear it
 * first.
 */
const shownMessages = () => dialogQueue.get().map(({ message }) => message);

// The stations already named are remembered for as long as the module lives. A new session object
// for each test makes them count as not yet named, whatever ran before.
beforeEach(() => {
  dialogQueue.set([]);
  signIn();
});

// Two separate warnings come from one send: the bar has no printer at all, while the kitchen has
// one that doesn't answer. The second arrives later, because it waits for the print run to end.
test("the waiter hears of a station without a printer, and once of a printer that is off", async () => {
  const { db, printer } = await createPrintingRestaurant();
  await printer.stop();
  const { orderId } = await takeOrder(db, { tableId: "table_1" }, "item_tacos", "item_flan", "item_beer");

  await sendOrderWithWarnings(db, await orderDetails(db, orderId));
  await expect
    .poll(shownMessages)
    .toEqual([
      `Barra no tiene impresora. Avisa en persona.${HOW_TO_END_IT}`,
      "La orden se envio a cocina, pero una impresora no respondio. Revisa la cola de impresión de este equipo. Avisa en persona: Cocina (Mesa 1).",
    ]);
  // The job that has no printer to go to stays pending, while those for the stopped printer end in
  // error.
  expect(await printJobs(db)).toMatchObject([
    { status: "error" },
    { status: "error" },
    { status: "pending" },
  ]);
});

// Two sends overlap here: the beer's job waits behind the tacos' slip. Neither send may take the
// other's unfinished printing for a failure of its own.
test("a drink that is sent while the table's food is still printing is not reported as unprinted", async () => {
  const { db } = await createPrintingRestaurant();
  const bar = { station: "bar", preparation_area_id: "area_bar", address: "10.0.0.2" };
  await seedRows(db, "printers", { id: "printer_bar", connection: "lan", ...bar });
  // Each slip stays in the printer until the test resolves its promise, which fixes the order of
  // events without relying on timing.
  const slips = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  // A call is recorded before its implementation runs, so the first call sees a length of 1 and
  // takes slip 0, and the second takes slip 1.
  const print = vi
    .spyOn(db.host.bridge.printers, "printTcp")
    .mockImplementation(async () => slips[print.mock.calls.length - 1]?.promise);
  const statuses = async () => (await rowsOf(db, "print_jobs", "status")).map(({ status }) => status);
  for (const dish of ["item_tacos", "item_beer"]) {
    const { orderId } = await takeOrder(db, { tableId: "table_1" }, dish);
    await sendOrderWithWarnings(db, await orderDetails(db, orderId));
    // After the second send this still holds, since the beer isn't printed until the tacos' slip
    // is finished.
    await expect.poll(() => print).toHaveBeenCalledOnce();
  }
  slips[0]?.resolve();
  await expect.poll(statuses).toEqual(["printed", "retrying"]);
  // Leaves time for a wrong warning to appear while the beer's slip is still in the printer; the
  // last line would then find it.
  await wait(100);
  slips[1]?.resolve();
  await expect.poll(statuses).toEqual(["printed", "printed"]);
  expect(shownMessages()).toEqual([]);
});

test("a station where nobody prints is named once in each session", async () => {
  const { db, printer } = await createPrintingRestaurant();
  const send = async (tableId: string) => {
    const { orderId } = await takeOrder(db, { tableId }, "item_tacos", "item_beer");
    await sendOrderWithWarnings(db, await orderDetails(db, orderId));
    // Each send adds one job that prints and one for the bar that doesn't: 2 jobs give 1 slip, 4
    // jobs give 2.
    await expect.poll(printer.texts).toHaveLength((await printJobs(db)).length / 2);
  };
  await send("table_1");
  await expect.poll(shownMessages).toHaveLength(1);
  dialogQueue.set([]);
  await send("table_1");
  expect(shownMessages()).toEqual([]);
  // The same user signs in with the same values, but sessions are compared by identity, so the bar
  // is named again.
  signIn();
  await send("table_1");
  await expect.poll(shownMessages).toHaveLength(1);
});

test("a cook who reads his display needs nobody to tell him what a silent printer kept", async () => {
  const { db, printer } = await createPrintingRestaurant();
  await sendOrder(db, { tableId: "table_1" }, "item_tacos");
  // A ticket that has been started shows that the kitchen reads its display, so the later order
  // needs no telling in person.
  await db.runAsync("UPDATE kitchen_tickets SET started_at = created_at");
  await printer.stop();
  const { orderId } = await takeOrder(db, { tableId: "table_2" }, "item_tacos");
  await sendOrderWithWarnings(db, await orderDetails(db, orderId));
  // The end of the pattern matters: the text must stop after the printer queue, without the
  // request to tell somebody.
  await expect.poll(shownMessages).toEqual([expect.stringMatching(/no respondio\..*este equipo\.$/)]);
});

// Both orders get a dialog of their own, naming the table or, for a takeout, the bill number. The
// two warnings run independently, so the messages are sorted before they are compared.
test("two orders that wait for one silent printer are both named", async () => {
  const { db, printer } = await createPrintingRestaurant();
  await printer.stop();
  const table = await takeOrder(db, { tableId: "table_1" }, "item_tacos");
  const takeout = await takeOrder(db, { serviceType: "takeout" }, "item_tacos");
  for (const { orderId } of [table, takeout]) {
    await sendOrderWithWarnings(db, await orderDetails(db, orderId));
  }
  await expect
    .poll(() =>
      shownMessages()
        .map((message) => message?.match(/Cocina \(.*\)/)?.[0])
        .sort(),
    )
    .toEqual(["Cocina (Mesa 1)", `Cocina (Para llevar · ${billNumber(takeout.orderId)})`]);
});

test("a station that reads its display is told in person only while this device reaches no other", async () => {
  const { db } = await createPrintingRestaurant();
  const earlier = await sendOrder(db, { tableId: "table_1" }, "item_beer");
  await db.runAsync("UPDATE kitchen_tickets SET started_at = created_at");
  // The early date takes in the ticket just sent, so null comes from the station's reader and not
  // from an empty period.
  expect(await describeMissingPrinters(db, earlier.orderId, "2020-01-01")).toBeNull();
  const { orderId } = await takeOrder(db, { tableId: "table_2" }, "item_beer");

  setSyncStalled(true);
  // The flag belongs to the module, so it is put back even when an expectation fails; otherwise
  // later tests would run as if stalled.
  onTestFinished(() => setSyncStalled(false));
  await sendOrderWithWarnings(db, await orderDetails(db, orderId));
  // The advice about the Caja station is missing because this station does have a reader, only out
  // of reach for now.
  await expect
    .poll(() => dialogQueue.get())
    .toMatchObject([{ message: "Barra no tiene impresora. Avisa en persona." }]);
});

// Such a ticket is met in two ways, by the send of another table's order and by a run over the
// waiting tickets. Neither may open a dialog.
test("a waiting ticket whose dishes were all cancelled worries nobody", async () => {
  const { db, printer } = await createPrintingRestaurant();
  const leaveCancelledTicket = async () => {
    const { lineId } = await sendOrder(db, { tableId: "table_1" }, "item_flan");
    await cancelOrderLineWithReason(db, { ...CANCELLATION, lineId });
  };

  await leaveCancelledTicket();
  const { orderId } = await takeOrder(db, { tableId: "table_2" }, "item_tacos");
  await sendOrderWithWarnings(db, await orderDetails(db, orderId));
  await expect.poll(printer.texts).toHaveLength(2);
  await leaveCancelledTicket();
  await printWaitingTickets();
  expect(dialogQueue.get()).toEqual([]);
});

test("dishes go out with the bill that a colleague has joined theirs to since they were drawn", async () => {
  const { db, printer } = await createPrintingRestaurant();
  await sendOrder(db, { tableId: "table_2" }, "item_flan");
  const { orderId } = await takeOrder(db, { tableId: "table_1" }, "item_tacos");
  const shown = await orderDetails(db, orderId);
  await mergeOrderIntoTable(db, {
    sourceOrderId: orderId,
    targetTableId: "table_2",
    authorizedByUserId: "user_manager",
  });

  // The order passed in still has the id from before the merge, so the send has to find the bill
  // that now stands for it.
  await sendOrderWithWarnings(db, shown);
  await expect.poll(printer.texts).toHaveLength(2);
  expect(dialogQueue.get()).toEqual([]);
});

test("what a colleague has ordered for the table since it was drawn goes along", async () => {
  const { db } = await createPrintingRestaurant();
  const { orderId } = await takeOrder(db, { tableId: "table_1" }, "item_tacos");
  const shown = await orderDetails(db, orderId);
  await takeOrder(db, { orderId }, "item_beer");
  // Marks the lines as synced, as if they had reached this device from a colleague's.
  await db.runAsync("UPDATE order_lines SET sync_status = 'synced'");

  await sendOrderWithWarnings(db, shown);
  // Both lines are sent although the screen had only the tacos, because the send goes by the
  // stored order and not by the lines shown.
  expect((await orderDetails(db, orderId)).lines).toMatchObject([{ status: "sent" }, { status: "sent" }]);
});
