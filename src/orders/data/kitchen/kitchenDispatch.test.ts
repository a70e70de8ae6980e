/*
 * Checks how a send is joined to printing and syncing, with both replaced by mocks while the send
 * itself writes to a test database. A stored send starts one print run and one sync request, and a
 * failed send starts neither.
 */
import { beforeEach, expect, it, vi } from "vitest";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import { createOrderingRestaurant, takeOrder } from "#dev/testing/testOrders.ts";
import { processPendingPrintJobs } from "#src/printing/data/printJobAgent.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import { sendOrderToKitchenAndPrint } from "./kitchenDispatch.ts";

vi.mock("#src/printing/data/printJobAgent.ts", () => ({ processPendingPrintJobs: vi.fn() }));
vi.mock("#src/store/syncScheduler.ts", () => ({ requestSync: vi.fn() }));

const printRun = vi.mocked(processPendingPrintJobs);

let db: TestDatabase;

beforeEach(async () => {
  vi.resetAllMocks();
  db = await createOrderingRestaurant();
});

it("never waits for the printer, and leaves no ticket behind", async () => {
  const run = Promise.withResolvers<never>();
  // This run stays open until the test rejects it, so the send could not return if it waited for
  // the printer. The failure then reaches only whoever awaits `printing`.
  printRun.mockReturnValueOnce(run.promise);
  const { orderId } = await takeOrder(db, {}, "item_tacos");

  const { printing } = await sendOrderToKitchenAndPrint(db, orderId);
  expect(printRun).toHaveBeenCalledExactlyOnceWith(db, { types: ["kitchen_ticket"], limit: Infinity });
  expect(requestSync).toHaveBeenCalledWith("order_sent");
  run.reject(new Error("Sin papel"));
  await expect(printing).rejects.toThrow("Sin papel");
});

it("neither prints nor syncs when the send fails", async () => {
  await expect(sendOrderToKitchenAndPrint(db, "order_gone")).rejects.toThrow("La orden no existe.");
  expect(printRun).not.toHaveBeenCalled();
  expect(requestSync).not.toHaveBeenCalled();
});
