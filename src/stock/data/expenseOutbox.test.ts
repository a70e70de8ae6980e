/*
 * Follows expenses from capture on the device to the demo server, with a real test database
 * between them. Each test opens its own outbox, captures expenses, runs passes by hand and moves a
 * clock of its own, so waits of minutes take no time. Server faults are switched on and off to
 * show which failures are repeated, which wait for the user, and that a repeat makes no second
 * expense.
 */
import { expect, test } from "vitest";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import { createTestDatabase } from "#dev/testing/testDatabase.ts";
import { startStockServer } from "#dev/testing/testStock.ts";
import { MINUTE_MS } from "#src/lib/dates.ts";
import { deleteAdminExpense } from "../api/adminExpensesClient.ts";
import { describeQueueState } from "../rules/expenses/expenseQueueRules.ts";
import {
  type CapturedExpense,
  discardAdminExpense,
  enqueueAdminExpense,
  listUnfinishedAdminExpenses,
  retryFailedAdminExpense,
  summarizeAdminExpenseQueue,
} from "./expenseOutbox.ts";
import { flushAdminExpenseQueue } from "./expenseOutboxFlush.ts";

const CREATE = "POST /v1/admin/gastos";
const PHOTO = { photoUri: "data:image/webp;base64,AP+A" };
const { organizationId } = DEMO;

async function openOutbox() {
  const { server, api, state } = await startStockServer();
  const db = await createTestDatabase();
  // Held in an object so that flush can move it and the tests see the new time.
  const clock = { ms: Date.parse("2026-03-05T18:00:00Z") };
  const expense = {
    organizationId,
    branchId: DEMO.branchId,
    category: "Hielo",
    amountCents: 8000,
    paymentMethod: "cash",
    occurredAt: "2026-03-05T12:00:00.000Z",
  };
  return {
    server,
    api,
    db,
    state,
    clock,
    // The capture time comes from the test's clock. Two captures without a flush between them
    // therefore share the same created_at.
    capture: (changes: Partial<CapturedExpense> = {}) =>
      enqueueAdminExpense(db, { ...expense, ...changes }, { nowMs: clock.ms }),
    // The clock moves before the pass starts, and the move stays: flush(10) followed by flush(1)
    // runs eleven minutes after the start.
    flush(minutesLater = 0) {
      clock.ms += minutesLater * MINUTE_MS;
      return flushAdminExpenseQueue(db, { organizationId, now: () => new Date(clock.ms), ...api });
    },
    queue: () => listUnfinishedAdminExpenses(db, organizationId),
    // Filtering by category keeps the demo's own expenses out of the counts.
    uploaded: () => state.expenses.filter(({ category }) => category === "Hielo"),
  };
}

test("an expense goes up in one pass and its photo in the next, and is forgotten ten minutes later", async () => {
  const { server, db, capture, flush, queue, uploaded } = await openOutbox();
  const id = await capture({
    ...PHOTO,
    supplierNameText: "El del carrito",
    isInventoryPurchase: true,
    taxCents: 1103,
  });
  expect(id).toMatch(/^expense_pos_[0-9a-z]+_[0-9a-z]{10}$/);
  // The queue tells that there is a photo but doesn't load its data.
  expect(JSON.stringify(await queue())).not.toContain("base64");

  // The expense must exist on the server before a photo can be attached to its id, hence two
  // passes.
  expect(await flush()).toMatchObject({ expensesUploaded: 1, photosUploaded: 0 });
  expect(await flush()).toMatchObject({ expensesUploaded: 0, photosUploaded: 1 });
  expect(uploaded()).toMatchObject([
    { id, status: "posted", taxCents: 1103, supplierNameText: "El del carrito", breakdownStatus: "pending" },
  ]);
  expect(server.state.media.at(-1)).toMatchObject({ contentType: "image/webp", base64: "AP+A" });

  const stored = () => db.getAllAsync("SELECT state FROM admin_expense_outbox");
  // At exactly ten minutes the row is still there, because the purge takes rows strictly older
  // than its limit. One more minute removes it.
  await flush(10);
  expect(await stored()).toEqual([{ state: "synced" }]);
  await flush(1);
  expect(await stored()).toEqual([]);
});

test("a lost reply ends the pass, and the repeat makes no second expense", async () => {
  const { server, capture, flush, queue, uploaded } = await openOutbox();
  const ids = [await capture(), await capture()];
  // The server stores the expense but its answer gets lost, so the device can't tell that it
  // arrived.
  server.faults.loseReply(CREATE);
  // Two are waiting but one is attempted: with no connection, trying the rest would be pointless.
  expect(await flush()).toMatchObject({ attempted: 1, offline: true, failed: 0 });
  // The first waits two minutes, from 18:00 to 18:02. The second wasn't tried, so it has no
  // attempt counted.
  expect(await queue()).toMatchObject([
    { attempts: 1, nextAttemptAt: "2026-03-05T18:02:00.000Z" },
    { attempts: 0 },
  ]);

  server.faults.clear();
  // At 18:01 just the second entry is due, and at 18:02 the first. The first repeats with the same
  // id, so the server still holds two expenses.
  expect(await flush(1)).toMatchObject({ attempted: 1 });
  expect(await flush(1)).toMatchObject({ attempted: 1 });
  expect(uploaded().map(({ id }) => id)).toEqual(ids);
});

test("a busy server is tried ever more slowly, up to every half hour", async () => {
  const { server, clock, capture, flush, queue } = await openOutbox();
  await capture();
  const waits = [0];
  for (const status of [503, 500, 429, 408, 502, 503] as const) {
    server.faults.clear();
    server.faults.fail(CREATE, { status });
    // Each pass waits just as long as the last failure asked for. These statuses count neither as
    // offline nor as a final failure.
    expect(await flush(waits.at(-1))).toMatchObject({ attempted: 1, offline: false, failed: 0 });
    const [entry] = await queue();
    waits.push((Date.parse(entry?.nextAttemptAt ?? "") - clock.ms) / MINUTE_MS);
  }
  // The wait doubles from 2 to 16 minutes. The next would be 32 and is held at 30.
  expect(waits).toEqual([0, 2, 4, 8, 16, 30, 30]);
});

test("a refused photo waits for a retry, which starts over without doubling the expense", async () => {
  const { server, db, capture, flush, queue, uploaded } = await openOutbox();
  const id = await capture(PHOTO);
  await flush();
  // Status 422 is a refusal, so trying again by itself wouldn't help, and the server's message is
  // shown to the user.
  server.faults.fail(`${CREATE}/${id}/nota`, { status: 422, message: "Foto ilegible." });
  expect(await flush()).toMatchObject({ failed: 1 });
  expect((await queue()).map(describeQueueState)).toEqual([{ label: "Foto ilegible.", tone: "warning" }]);

  server.faults.clear();
  // Even an hour later a failed entry isn't picked up until someone asks for a retry.
  expect(await flush(60)).toMatchObject({ attempted: 0 });
  await retryFailedAdminExpense(db, id);
  expect(await flush()).toMatchObject({ expensesUploaded: 1 });
  // This second retry changes nothing, since the entry is no longer failed. Otherwise the next
  // pass would send the expense again instead of the photo.
  await retryFailedAdminExpense(db, id);
  expect(await flush()).toMatchObject({ photosUploaded: 1 });
  expect(uploaded()).toMatchObject([{ receiptPhotoUrl: expect.any(String) }]);
});

test("the photo of a draft that was deleted elsewhere is dropped, and the draft stays deleted", async () => {
  const { api, capture, flush, queue, uploaded } = await openOutbox();
  const id = await capture({ ...PHOTO, status: "draft" });
  await flush();
  await deleteAdminExpense(id, api);
  // The photo is tried once and finds no expense. For a draft that isn't a failure, and the entry
  // leaves the queue.
  expect(await flush()).toMatchObject({ attempted: 1, failed: 0 });
  expect([await queue(), uploaded()]).toEqual([[], []]);
});

test("a posted expense that the server has lost stays in the queue, and a retry sends it again", async () => {
  const { state, db, capture, flush, queue, uploaded } = await openOutbox();
  const id = await capture(PHOTO);
  await flush();
  // Empties the server's own list, as if it had lost its data.
  state.expenses.length = 0;
  expect(await flush()).toMatchObject({ attempted: 1, failed: 1 });
  expect(await queue()).toMatchObject([{ id, state: "failed" }]);
  // The retry goes back to sending the expense itself, which puts it on the server again under the
  // same id.
  await retryFailedAdminExpense(db, id);
  await flush();
  expect(uploaded()).toMatchObject([{ id, status: "posted" }]);
});

test("a refusal doesn't hold up the others, and another restaurant's entries are left alone", async () => {
  const { db, capture, flush, uploaded } = await openOutbox();
  const refused = await capture({ supplierId: "no_such_supplier" });
  await capture(PHOTO);
  await capture({ organizationId: "org_other" });
  const label = async () => (await summarizeAdminExpenseQueue(db, organizationId)).label;

  // Three were captured, but the one of the other restaurant isn't attempted. The refusal comes
  // first and the next expense still goes up.
  expect(await flush()).toEqual({
    attempted: 2,
    expensesUploaded: 1,
    photosUploaded: 0,
    failed: 1,
    offline: false,
  });
  expect(uploaded()).toHaveLength(1);
  // The one still to upload is the accepted expense, whose photo is waiting.
  expect(await label()).toBe("1 por subir · 1 con error");
  await discardAdminExpense(db, refused);
  await flush();
  expect(await label()).toBe("");
});
