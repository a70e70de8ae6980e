import * as fc from "fast-check";
import { expect, test } from "vitest";
import { DEMO, DEMO_STAFF } from "#dev/demo/demoRestaurant.ts";
import type { StandInServer } from "#dev/server/standInServer.ts";
import { GUEST_ACTIONS, ignoreRefusal, STAFF_ACTIONS } from "#dev/testing/randomService.ts";
import {
  PULL_CALL,
  PUSH_CALL,
  pairDevice,
  type SyncedDevice,
  settle,
  startDemoServer,
} from "#dev/testing/syncedDevices.ts";
import { rowsOf } from "#dev/testing/testOrders.ts";
import { openCashShift } from "#src/checkout/data/cash/cashShifts.ts";
import { loadKdsTickets } from "#src/orders/data/kitchen/kdsQueries.ts";
import { loadOrderDetails } from "#src/orders/data/orderDetails.ts";
import { splitMergedLineId } from "#src/orders/rules/kds/kdsTickets.ts";
import { pullMaterializedRecords } from "./materializedPull.ts";

/** Fixed seeds, so that a failure repeats. Set SYNC_SCENARIOS to try more of them after a change to sync. */
const FIRST_SEEDS = Array.from({ length: Number(process.env.SYNC_SCENARIOS ?? 8) }, (_, index) => index + 1);
/** With fewer actions these reach what the first few don't: two devices that merge the same bills in different ways. */
const MERGING_SEEDS = [11, 31, 73];
const SEEDS = [...new Set([...FIRST_SEEDS, ...MERGING_SEEDS])];
const STEPS = 150;

/** The tables, and the rows in them, that must end up alike on every device. */
const SHARED_TABLES = {
  orders: "TRUE",
  order_lines: "TRUE",
  order_line_modifiers: "TRUE",
  order_line_combo_components: "TRUE",
  order_adjustments: "TRUE",
  kitchen_tickets: "id NOT LIKE 'restore_ticket_%'",
  payments: "TRUE",
  // The shares of an annulled payment count nowhere, and go with a draft that is deleted.
  payment_lines: "payment_id NOT IN (SELECT id FROM payments WHERE status = 'cancelled')",
  cash_movements: "TRUE",
  inventory_movements: "TRUE",
  cash_shifts: "TRUE",
  gift_cards: "TRUE",
  gift_card_movements: "TRUE",
  customer_loyalty_accounts: "TRUE",
};

const SALES_PUSHED = "sync_outbox WHERE aggregate_type IN ('order', 'kitchen_ticket', 'payment')";

type Step = { server: StandInServer; device: SyncedDevice; roll: number; work: () => Promise<void> };

/** How the connection behaves when a device next tries it. `work` is one action of the staff. */
const CONNECTIONS: Record<string, (step: Step) => Promise<unknown>> = {
  good: ({ device }) => device.sync(),
  smallBatch: ({ device }) => device.push({ batchSize: 2 }),
  pullOnly: ({ device }) => device.pull(),
  kitchenPull: ({ device: { db, session } }) =>
    pullMaterializedRecords(db, session, { scope: "kds", aggregateTypes: ["order", "kitchen_ticket"] }),
  droppedRequest({ server, device, roll }) {
    server.faults.drop(roll % 2 ? PUSH_CALL : PULL_CALL);
    return device.sync().catch(() => {});
  },
  lostReply({ server, device }) {
    server.faults.loseReply(PUSH_CALL);
    return device.push();
  },
  async workDuringRequest({ server, device, roll, work }) {
    const held = server.faults.holdReply(roll % 2 ? PUSH_CALL : PULL_CALL);
    const run = device.sync();
    await Promise.race([held.reached, run]);
    await work();
    held.release();
    await run;
  },
  /** The server has the batch, the device never learns of it, and somebody signs in when power returns. */
  async powerCut({ server, device }) {
    server.faults.loseReply(PUSH_CALL);
    device.db.failStatement(/UPDATE sync_outbox SET status = \?, last_error/);
    await device.push().catch(() => {});
    device.db.failStatement(null);
    await device.signIn();
  },
  async failingStatement({ device, roll }) {
    device.db.failStatement(1 + (roll % 60));
    await device.sync().catch(() => {});
    device.db.failStatement(null);
  },
};

function randomSteps(seed: number) {
  const guestActions = MERGING_SEEDS.includes(seed) ? [] : Object.values(GUEST_ACTIONS);
  const step = fc.record({
    onFirstDevice: fc.boolean(),
    action: fc.constantFrom(...Object.values(STAFF_ACTIONS), ...guestActions),
    connection: fc.option(fc.constantFrom(...Object.values(CONNECTIONS)), { freq: 2 }),
    roll: fc.nat(10_000),
  });
  return fc.sample(fc.noBias(step), { seed, numRuns: STEPS });
}

test.for(SEEDS)("two devices that sell through a bad connection end alike (scenario %i)", async (seed) => {
  const server = await startDemoServer({ plain: seed % 3 !== 0, verbatimEcho: seed % 2 === 0 });
  const devices = [await pairDevice(server, "device_a"), await pairDevice(server, "device_b")] as const;
  await openCashShift(devices[0].db, {
    cashRegisterId: DEMO.cashRegisterId,
    openingAmount: "1000",
    authorizedByUserId: DEMO_STAFF.cashier.id,
  });
  await settle(...devices);
  server.settings.pageSize = seed % 4 < 2 ? 500 : 7;
  const sold = { lines: new Set<string>(), payments: new Set<string>(), voided: new Set<string>() };

  for (const { onFirstDevice, action, connection, roll } of await randomSteps(seed)) {
    const device = onFirstDevice ? devices[0] : devices[1];
    const work = async () => {
      await action(device.db, roll).catch(ignoreRefusal);
      const sales = await loadSales(device);
      for (const line of sales.lines) sold.lines.add(line);
      for (const payment of sales.payments) sold.payments.add(payment);
      for (const id of sales.voided) sold.voided.add(id);
    };
    await work();
    await connection?.({ server, device, roll, work });
    server.faults.clear();
  }
  await settle(...devices);

  expect(await loadSharedRows(devices[1])).toEqual(await loadSharedRows(devices[0]));
  expect(await loadSales(devices[0])).toEqual({
    lines: [...sold.lines].sort(),
    payments: [...sold.payments].sort(),
    voided: [...sold.voided].sort(),
  });
  expect(sold.payments.size).toBeGreaterThan(0);
  for (const device of devices) await expectDishesOnDisplay(device);
  await expectTotalsToAddUp(devices[0]);
  expect(await loadBillsAtOddsWithPayments(devices[0])).toEqual([]);
  // Devices that pushed a bill back and forth would come to rest too, by giving up.
  for (const { db } of devices) {
    expect(await rowsOf(db, `${SALES_PUSHED} GROUP BY payload_json HAVING COUNT(*) > 10`)).toEqual([]);
  }

  const newcomer = await pairDevice(server, "device_c");
  expect(await loadSharedRows(newcomer)).toEqual(await loadSharedRows(devices[0]));
  expect(await rowsOf(newcomer.db, SALES_PUSHED)).toEqual([]);
});

/** A dish that no display shows is never cooked. */
async function expectDishesOnDisplay({ db }: SyncedDevice): Promise<void> {
  const toMake = await db.getAllAsync<{ id: string }>(
    `SELECT id FROM order_lines WHERE status IN ('sent', 'in_preparation', 'ready')
       AND preparation_area_id IS NOT NULL`,
  );
  const shown = (await loadKdsTickets(db)).flatMap(({ lines }) =>
    lines.flatMap(({ id }) => splitMergedLineId(id)),
  );
  expect(shown).toEqual(expect.arrayContaining(toMake.map(({ id }) => id)));
}

async function loadSales({ db }: SyncedDevice) {
  const column = async (sql: string) =>
    (await db.getAllAsync<{ sale: string }>(sql)).map((row) => row.sale).sort();
  return {
    lines: await column(
      `SELECT line.id AS sale FROM order_lines line JOIN orders ON orders.id = line.order_id
       WHERE line.status <> 'draft' AND orders.merged_into_order_id IS NULL`,
    ),
    payments: await column("SELECT id || ' ' || amount AS sale FROM payments"),
    voided: await column(
      `SELECT id AS sale FROM order_lines WHERE status = 'cancelled'
       UNION ALL SELECT id FROM payments WHERE status = 'cancelled'`,
    ),
  };
}

async function loadSharedRows({ db }: SyncedDevice) {
  const tables: Record<string, unknown[]> = {};
  for (const [table, filter] of Object.entries(SHARED_TABLES)) {
    const rows = await db.getAllAsync<Record<string, unknown>>(
      `SELECT * FROM ${table} WHERE ${filter} ORDER BY 1`,
    );
    // Folios and where a line was made are each device's own, and a verbatim echo carries no time of change.
    tables[table] = rows.map(({ folio, updated_at, ...row }) =>
      table === "order_lines" ? { ...row, sync_status: null } : row,
    );
  }
  return tables;
}

/** A discount that counted twice, or a line that its order does not know of, would show here. */
async function expectTotalsToAddUp({ db }: SyncedDevice): Promise<void> {
  for (const order of await db.getAllAsync<{ id: string; total: number }>("SELECT id, total FROM orders")) {
    expect((await loadOrderDetails(db, { orderId: order.id }))?.totals.total).toBe(order.total);
  }
}

/**
 * Closed though money is owed, cancelled though it holds money, or with other tips than were paid. A bill that lost all
 * its dishes stays closed while it holds money, since only from there can that be returned.
 */
function loadBillsAtOddsWithPayments({ db }: SyncedDevice) {
  return db.getAllAsync(
    `SELECT orders.id, orders.status, total, tip, TOTAL(amount) AS received, TOTAL(tip_amount) AS tips
     FROM orders LEFT JOIN payments ON order_id = orders.id AND payments.status <> 'cancelled'
     GROUP BY orders.id
     HAVING (orders.status = 'paid' AND subtotal > 0 AND received < total) OR (orders.status = 'cancelled' AND received > 0)
       OR tips <> tip`,
  );
}
