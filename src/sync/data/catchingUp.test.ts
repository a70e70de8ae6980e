import { expect, onTestFinished, test, vi } from "vitest";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { createDice } from "#dev/demo/dice.ts";
import { sampleSale } from "#dev/demo/sampleSale.ts";
import { requireById } from "#dev/server/http/errors.ts";
import { buildWorkspace } from "#dev/server/organization/workspace.ts";
import type { StandInServer } from "#dev/server/standInServer.ts";
import { findRecord, putRecord } from "#dev/server/sync/records.ts";
import { BY_MANAGER, BY_WAITER, IN_BRANCH } from "#dev/testing/sharedBill.ts";
import { pairDevice, type SyncedDevice, settle, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { rowsOf, sendOrder } from "#dev/testing/testOrders.ts";
import { pay } from "#dev/testing/testPayments.ts";
import { closeCashShift, openCashShift } from "#src/checkout/data/cash/cashShifts.ts";
import { DAY_MS } from "#src/lib/dates.ts";
import { loadKdsTickets } from "#src/orders/data/kitchen/kdsQueries.ts";
import { updateKitchenTicketStatus } from "#src/orders/data/kitchen/kitchenTickets.ts";
import { markOrderServed } from "#src/orders/data/kitchen/serving.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { resetSyncScheduler, setSyncRunner } from "#src/store/syncScheduler.ts";
import { replaceWorkspace } from "#src/store/workspace/storeWorkspace.ts";
import { pullMaterializedRecords } from "./materializedPull.ts";

const TACOS = demoId("item", "Tacos al pastor");
const PAGE_SIZE = 50;
/** More than two runs read. */
const PAST_SALES = 12 * PAGE_SIZE;

async function openRestaurant() {
  const server = await startDemoServer({ pageSize: PAGE_SIZE });
  const [till, waiter] = [await pairDevice(server, "device_a"), await pairDevice(server, "device_b")];
  // The order reaches the server only. Another device sees it once it pulls, so a test can choose
  // when that happens.
  async function sendFromWaiter(): Promise<string> {
    const placement = { tableId: demoId("table", "1"), openedByUserId: DEMO_STAFF.server.id };
    const { orderId } = await sendOrder(waiter.db, placement, TACOS);
    await waiter.push();
    return orderId;
  }
  return { server, till, waiter, sendFromWaiter };
}

/** Adds closed sales, and makes them and all else that the server holds ten days old. */
function addPastSales(server: StandInServer): void {
  const paidAtMs = Date.now() - 10 * DAY_MS;
  server.edit(DEMO.organizationId, (organization) => {
    const setting = { organization, branchId: DEMO.branchId, dice: createDice(1), paidAtMs };
    for (let index = 0; index < PAST_SALES; index++) {
      const { order } = sampleSale({ ...setting, id: `past_${index}` });
      putRecord(organization, { type: "order", id: order.id, branchId: DEMO.branchId, payload: order });
    }
  });
  // Comes last, so that the sales just added are dated back too.
  makeOld(server);
}

/**
 * Changes the records in place and leaves their payloads alone. Only the time by which a device
 * finds what is new moves back.
 */
function makeOld(server: StandInServer): void {
  const changedAt = new Date(Date.now() - 10 * DAY_MS).toISOString();
  for (const record of server.records(DEMO.organizationId)) record.changedAt = changedAt;
}

/** The workspace as it is now, to be stored later. */
function fetchWorkspace(server: StandInServer) {
  const organization = server.organization(DEMO.organizationId);
  // The copy is cut loose from the server's objects, or later edits there would show up in the
  // workspace that is meant to be out of date.
  return structuredClone(buildWorkspace(organization, requireById(organization.devices, "device_a", "")));
}

/**
 * The filter goes along in the table argument, as `rowsOf` takes a piece of SQL there.
 */
const openOrders = ({ db }: SyncedDevice) => rowsOf(db, "orders WHERE status = 'sent'", "id");
const countOrders = async ({ db }: SyncedDevice) => (await rowsOf(db, "orders", "id")).length;

test.for([
  ["the first run after a sign-in", (till: SyncedDevice) => till.sync()],
  [
    "the kitchen's first pull",
    ({ db, session }: SyncedDevice) =>
      pullMaterializedRecords(db, session, { scope: "kds", aggregateTypes: ["order", "kitchen_ticket"] }),
  ],
] as const)("%s brings another device's order and reads no history", async ([, pull]) => {
  const { server, till, sendFromWaiter } = await openRestaurant();
  // Behind the till's cursor, so any that it gets shows that it went back.
  addPastSales(server);
  await till.signIn();
  const id = await sendFromWaiter();
  await pull(till);
  // The exact match matters: one of the 600 past sales among the rows would mean that history was
  // read.
  expect(await rowsOf(till.db, "orders", "id")).toEqual([{ id }]);
});

test("a device far behind gets today's orders first, and the rest run after run, whoever signs in", async () => {
  const { server, till, sendFromWaiter } = await openRestaurant();
  addPastSales(server);
  const id = await sendFromWaiter();
  // Without this cursor the till has no position to go on from, and faces the whole backlog.
  await till.db.runAsync("DELETE FROM sync_pull_cursors WHERE scope = 'operational'");
  await till.sync();
  await till.signIn();
  await till.sync();
  expect(await openOrders(till)).toEqual([{ id }]);
  // Shows that the backlog is still open. Had everything arrived already, finding today's order
  // would say nothing about what comes first.
  expect(await countOrders(till)).toBeLessThan(PAST_SALES);

  // Registered before the runner is set, so the scheduler is reset even if an expectation fails.
  onTestFinished(resetSyncScheduler);
  setSyncRunner(till.sync);
  // Smaller pages stretch the rest: the 600 sales alone now fill 30 pages.
  server.settings.pageSize = 20;
  await till.signIn();
  await till.sync();
  // The test calls `sync` just once after the sign-in, so the further runs must come from the
  // scheduler. The one added to the 600 is the waiter's order.
  await vi.waitFor(async () => expect(await countOrders(till)).toBe(PAST_SALES + 1), { timeout: 20_000 });
}, 30_000);

test("during a backlog a bill whose end is still unread is neither sent nor added up", async () => {
  const { server, till: kitchen, waiter } = await openRestaurant();
  const send = (table: string) => sendOrder(waiter.db, { tableId: demoId("table", table) }, TACOS);
  const old = await send("2");
  // Needs no filter, because today's order is sent only later. This dates the first bill alone
  // back.
  await waiter.db.runAsync("UPDATE orders SET opened_at = '2020-01-01T00:00:00.000Z'");
  await settle(waiter, kitchen);
  addPastSales(server);
  const today = await send("1");
  await waiter.push();
  await kitchen.db.runAsync("DELETE FROM sync_pull_cursors WHERE scope = 'operational'");
  // The kitchen has not pulled today's order yet, so the mark falls on the old bill only.
  await kitchen.db.runAsync("UPDATE orders SET tip = 1, unreconciled = 1");
  server.settings.pageSize = 20;
  await kitchen.sync();
  await kitchen.sync();
  // After two short runs the old bill still bears the mark, which shows that its latest state has
  // not been read.
  expect(await rowsOf(kitchen.db, "orders WHERE unreconciled = 1", "id")).toEqual([{ id: old.orderId }]);

  // The kitchen starts on both dishes, but only today's change may reach the server while the old
  // bill is unsettled.
  for (const { ticketId } of [old, today]) await updateKitchenTicketStatus(kitchen.db, ticketId, "cooking");
  await kitchen.sync();
  // Looks at the server's own record, since the kitchen's database would show its local change in
  // either case.
  const onServer = ({ orderId }: typeof old) =>
    findRecord(server.organization(DEMO.organizationId), "order", orderId)?.payload.lines;
  expect([old, today].map(onServer)).toMatchObject([[{ status: "sent" }], [{ status: "in_preparation" }]]);
});

test("a new till adds to a regular customer's points while it still reads the past", async () => {
  const { server, till, waiter: newTill } = await openRestaurant();
  // Goes through the whole sale, from sending to serving to payment, because the test measures the
  // points that a completed sale brings.
  async function sellToAna({ db }: SyncedDevice): Promise<void> {
    const customerId = demoId("customer", "Ana Torres");
    const { orderId } = await sendOrder(db, { ...IN_BRANCH, ...BY_WAITER, customerId }, TACOS);
    await markOrderServed(db, orderId);
    await pay(db, orderId, BY_MANAGER);
  }
  const points = async ({ db }: SyncedDevice) =>
    Number(await selectValue(db, "SELECT SUM(points_balance) FROM customer_loyalty_accounts"));
  await openCashShift(till.db, { ...BY_MANAGER, cashRegisterId: DEMO.cashRegisterId, openingAmount: "0" });
  await settle(till, newTill);
  addPastSales(server);
  const before = await points(till);
  await sellToAna(till);
  await settle(till);
  // The gain from one sale is measured, not assumed, so the test does not depend on the rate at
  // which points are given.
  const earned = (await points(till)) - before;
  // Dates the first sale to Ana back as well, so for the new till it belongs to the past still to
  // be read.
  makeOld(server);

  // Takes away the balances, their ledger, the notes of what was applied and the cursors, so the
  // new till must build up the points from the server again.
  await newTill.db.execAsync(`
    DELETE FROM customer_loyalty_accounts; DELETE FROM loyalty_ledger;
    DELETE FROM sync_applied_records; DELETE FROM sync_pull_cursors;
  `);
  // One run does not get through the backlog, so the next sale is made while older points may
  // still be missing.
  await newTill.sync();
  await sellToAna(newTill);
  await settle(newTill, till);
  // With no points earned, the sum below would hold even if both sales were lost.
  expect(earned).toBeGreaterThan(0);
  // If Ana's sales bring 5 points each and the balance was 100, both devices must show 110:
  // neither sale lost, neither counted twice.
  for (const device of [till, newTill]) expect(await points(device)).toBe(before + 2 * earned);
});

test("a position that the server no longer takes is given up", async () => {
  const { till, sendFromWaiter } = await openRestaurant();
  // Makes the till look as if it were in the middle of a sequence of pages, at a position that the
  // server refuses.
  await till.db.runAsync(
    "UPDATE sync_pull_cursors SET continue_after = 'expired', sequence_read_at = since WHERE scope = 'operational'",
  );
  const id = await sendFromWaiter();
  await expect(till.pull()).rejects.toThrow("La posición de lectura no es válida.");
  // Nothing is repaired in between, so this pull works only if the failed one let go of the
  // position.
  await till.pull();
  expect(await openOrders(till)).toEqual([{ id }]);
});

test("a workspace that arrives late undoes neither a menu edit nor the close of a shift", async () => {
  const { server, till } = await openRestaurant();
  const byManager = { authorizedByUserId: DEMO_STAFF.manager.id };
  const opening = { ...byManager, cashRegisterId: DEMO.cashRegisterId, openingAmount: "0" };
  const shiftId = await openCashShift(till.db, opening);
  await settle(till);
  // Taken while the shift is open and before the price changes, so it is out of date on both
  // counts when it is stored below.
  const late = fetchWorkspace(server);
  server.edit(DEMO.organizationId, ({ menuItems }) => {
    requireById(menuItems, TACOS, TACOS).price = 1234;
  });
  await closeCashShift(till.db, { ...byManager, shiftId, countedCash: "0" });
  await settle(till);

  // Puts the old price and the open register back over the newer rows. The sync that follows has
  // to bring the later state again.
  await replaceWorkspace(till.db, late);
  await till.sync();
  expect(await rowsOf(till.db, `menu_items WHERE id = '${TACOS}'`)).toMatchObject([{ price: 1234 }]);
  expect(await rowsOf(till.db, `cash_registers WHERE id = '${DEMO.cashRegisterId}'`)).toMatchObject([
    { status: "closed" },
  ]);
});

test("what arrived before its table, area and product is whole once they come, however much later", async () => {
  const { server, till, waiter, sendFromWaiter } = await openRestaurant();
  // Empties the tables that the incoming order and the modifier group refer to, so both arrive
  // ahead of what they need.
  for (const table of ["dining_tables", "preparation_areas", "menu_items"]) {
    await withLocalTransaction(till.db, (tx) => tx.runAsync(`DELETE FROM ${table}`));
  }
  const id = "group_late";
  const { branchId } = DEMO;
  server.edit(DEMO.organizationId, (organization) => {
    const payload = { branchId, menuItemId: TACOS, name: "Tortilla" };
    putRecord(organization, { type: "modifier_group", id, branchId, payload });
  });
  await sendFromWaiter();
  await till.sync();
  // The group is not stored while its product is missing.
  expect(await rowsOf(till.db, `modifier_groups WHERE id = '${id}'`)).toEqual([]);
  // Dates every record far back, so a pull that asks only for recent changes would not bring the
  // group again.
  for (const record of server.records(DEMO.organizationId)) record.changedAt = "2020-01-01T00:00:00.000Z";

  await till.signIn();
  await till.sync();
  expect(await rowsOf(till.db, `modifier_groups WHERE id = '${id}'`)).toHaveLength(1);
  const cardsOf = async ({ db }: SyncedDevice) =>
    (await loadKdsTickets(db)).map(({ tableNumber, preparationAreaId, lines }) => [
      tableNumber,
      preparationAreaId,
      lines.length,
    ]);
  // The waiter's device kept its tables all along, so it shows what the till's card must look
  // like: table 1, the kitchen area and one line.
  for (const device of [till, waiter])
    expect(await cardsOf(device)).toEqual([["1", demoId("area", "Cocina"), 1]]);
});

test("a choice that comes pages ahead of its product is taken without a sign-in", async () => {
  const { server, till } = await openRestaurant();
  const { branchId } = DEMO;
  server.edit(DEMO.organizationId, (organization) => {
    const payload = { branchId, menuItemId: "item_new", name: "Tortilla" };
    putRecord(organization, { type: "modifier_group", id: "group_new", branchId, payload });
    // The product is added after the group that refers to it, as a copy of the tacos under a new
    // id.
    organization.menuItems.push({ ...requireById(organization.menuItems, TACOS, TACOS), id: "item_new" });
  });
  server.organization(DEMO.organizationId).sync.clock += DAY_MS / 2;
  // With one record to a page, the group and its product can't come together.
  server.settings.pageSize = 1;
  await till.sync();
  server.settings.pageSize = PAGE_SIZE;
  await settle(till);
  // No sign-in took place, so the group must have been kept or read again by the ordinary runs.
  expect(await rowsOf(till.db, "modifier_groups WHERE menu_item_id = 'item_new'")).toHaveLength(1);
});
