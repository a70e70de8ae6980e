/*
 * Follows tickets through three sign-ins against a test printer: one that prints, one that fails
 * because the printer is stopped, and one that finds tickets too old to print. The steps share a
 * database and a dialog queue, so their order matters.
 */
import { expect, test } from "vitest";
import { printJobs, sendOrder } from "#dev/testing/testOrders.ts";
import { createPrintingRestaurant } from "#dev/testing/testPrinting.ts";
import { dialogQueue, dismissDialog } from "#src/ui/overlays/dialogs.ts";
import { printWaitingTickets } from "./printWaitingTickets.ts";

test("a ticket that a power cut interrupted prints at the next sign-in, and one that never will is reported", async () => {
  const { db, printer } = await createPrintingRestaurant();
  await sendOrder(db, { tableId: "table_1" }, "item_tacos");
  // Puts the job in the state of an attempt that was begun and never finished.
  await db.runAsync("UPDATE print_jobs SET status = 'retrying', attempts = 1");
  await printWaitingTickets();
  expect(await printer.texts()).toEqual([expect.stringContaining("1 x Tacos")]);
  expect(dialogQueue.get()).toEqual([]);

  await printer.stop();
  await sendOrder(db, { tableId: "table_2" }, "item_tacos", "item_flan");
  // Not awaited, since it waits for its alert, which stays open until the test dismisses it; the
  // test polls for the dialog instead.
  void printWaitingTickets();
  await expect
    .poll(dialogQueue.get)
    .toMatchObject([
      { title: "Tickets pendientes de este equipo", message: expect.stringContaining("no responde") },
    ]);
  // The first ticket stays printed, and the second order adds two jobs, which both fail.
  expect(await printJobs(db)).toMatchObject([
    { status: "printed" },
    { status: "error" },
    { status: "error" },
  ]);

  // Clears the first alert so that the next poll can match a queue with a single dialog.
  dialogQueue.get().forEach(dismissDialog);
  // An old creation time makes the jobs stale. The printer is still stopped, and a failed attempt
  // would be reported ahead of staleness, so the message about half an hour also shows that none
  // was tried.
  await db.runAsync("UPDATE print_jobs SET status = 'pending', created_at = '2026-01-01'");
  void printWaitingTickets();
  await expect.poll(dialogQueue.get).toMatchObject([{ message: expect.stringContaining("media hora") }]);
});
