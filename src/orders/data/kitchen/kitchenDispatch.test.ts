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

async function sendTacos() {
  const { orderId } = await takeOrder(db, {}, "item_tacos");
  return sendOrderToKitchenAndPrint(db, orderId);
}

it("never waits for the printer, and starts a run only when the one before has ended or failed", async () => {
  const firstRun = Promise.withResolvers<never>();
  printRun.mockReturnValueOnce(firstRun.promise);
  printRun.mockResolvedValueOnce({ status: "completed", processed: 1, printed: 1, errors: [] });

  const first = await sendTacos();
  const second = await sendTacos();
  expect(printRun).toHaveBeenCalledOnce();
  expect(requestSync).toHaveBeenCalledWith("order_sent");
  firstRun.reject(new Error("Sin papel"));

  await expect(first.printing).rejects.toThrow("Sin papel");
  await expect(second.printing).resolves.toMatchObject({ printed: 1 });
});

it("goes on after a full run, and adds up the runs", async () => {
  const errors = [{ jobId: "print_1", error: "Sin papel" }];
  printRun.mockResolvedValueOnce({ status: "partial_error", processed: 10, printed: 9, errors });
  printRun.mockResolvedValueOnce({ status: "completed", processed: 10, printed: 10, errors: [] });
  printRun.mockResolvedValueOnce({ status: "idle", processed: 0, printed: 0, errors: [] });

  const { printing } = await sendTacos();

  expect(await printing).toEqual({ status: "partial_error", processed: 20, printed: 19, errors });
});

it("neither prints nor syncs when the send fails", async () => {
  await expect(sendOrderToKitchenAndPrint(db, "order_gone")).rejects.toThrow("La orden no existe.");
  expect(printRun).not.toHaveBeenCalled();
  expect(requestSync).not.toHaveBeenCalled();
});
