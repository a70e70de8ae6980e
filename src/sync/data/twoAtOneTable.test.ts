/*
 * Plays devices that change the same bill without having heard of each other, and checks that
 * after syncing they agree on it and nothing that was typed or decided is lost. Edits are small
 * functions of type `Act`, which the tables of cases combine. A test usually takes a bill that
 * both devices know from `shareBillOn`, lets each side edit its own database, syncs with `settle`
 * and compares what `describeBill` or `orderDetails` reads from each. Many cases run with either
 * device first, as the outcome must not depend on who reaches the server first. The whole suite
 * runs against both kinds of server.
 */
import * as fc from "fast-check";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import {
  BY_MANAGER,
  BY_WAITER,
  CARNITAS,
  IN_BRANCH,
  PASTOR,
  shareBillOn,
  table,
} from "#dev/testing/sharedBill.ts";
import { PULL_CALL, PUSH_CALL, pairDevice, type SyncedDevice, settle } from "#dev/testing/syncedDevices.ts";
import { orderDetails, rowsOf, sendOrder, tableStatus, takeOrder } from "#dev/testing/testOrders.ts";
import { pay } from "#dev/testing/testPayments.ts";
import { closeCoveredOrder } from "#src/checkout/data/payments/closeCoveredOrder.ts";
import { reopenPaidOrder } from "#src/checkout/data/payments/reopenOrder.ts";
import { assignCustomerToOrder } from "#src/customers/data/engagement/orderEngagement.ts";
import { MINUTE_MS } from "#src/lib/dates.ts";
import { sumBy } from "#src/lib/numbers.ts";
import { sendOrderToKitchen } from "#src/orders/data/kitchen/sendToKitchen.ts";
import { markOrderServed } from "#src/orders/data/kitchen/serving.ts";
import { applyOrderDiscount, applyOrderLineDiscount } from "#src/orders/data/lines/discounts.ts";
import { updateOrderGuestCount, updateOrderLineQuantity } from "#src/orders/data/orderEdits.ts";
import { mergeOrderIntoTable } from "#src/orders/data/tables/mergeOrders.ts";
import { moveOrderToTable } from "#src/orders/data/tables/moveOrder.ts";
import { transferOrderToWaiter } from "#src/orders/data/tables/transferOrder.ts";
import { KITCHEN_PULL } from "#src/orders/screens/kitchen/kdsRealtime.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { resetSyncScheduler, setSyncRunner } from "#src/store/syncScheduler.ts";
import { pullMaterializedRecords } from "./materializedPull.ts";
import { loadPendingSyncOutboxEvents } from "./outbox/outboxTable.ts";
import { preparePendingOperationSyncEvents } from "./outbox/prepareOutbox.ts";
import { pushBatch } from "./pushBatch.ts";

const REFRESCO = demoId("item", "Refresco");
const PRODUCTS = [REFRESCO, PASTOR, CARNITAS];
const ANA = demoId("customer", "Ana Torres");
const BRUNO = demoId("customer", "Bruno Castillo");
const AT_A_TABLE = { ...IN_BRANCH, serviceType: "table" } as const;

type Act = (db: LocalDatabase, orderId: string) => Promise<unknown>;

/**
 * Sets the bill's discount and doesn't add to it: 500 after an earlier 300 leaves 500, and 0 takes
 * the discount off.
 */
const takeOff = (db: LocalDatabase, orderId: string, amount: number) =>
  applyOrderDiscount(db, { orderId, amount, ...BY_MANAGER });

/**
 * The product stays a draft on the bill, whereas `sendOrder` also sends it to the kitchen.
 */
const type =
  (menuItemId: string): Act =>
  (db, orderId) =>
    takeOrder(db, { orderId }, menuItemId);
const guests: Act = (db, orderId) => updateOrderGuestCount(db, orderId, 3);
const recount: Act = (db, orderId) => updateOrderGuestCount(db, orderId, 1);
const assign =
  (customerId: string | null): Act =>
  (db, orderId) =>
    assignCustomerToOrder(db, { orderId, customerId });
const moveAway: Act = (db, orderId) =>
  moveOrderToTable(db, { orderId, targetTableId: table("2"), ...BY_MANAGER });
const handOver: Act = (db, orderId) =>
  transferOrderToWaiter(db, { orderId, targetUserId: DEMO_STAFF.manager.id, ...BY_MANAGER });
const discount =
  (amount: number): Act =>
  (db, orderId) =>
    takeOff(db, orderId, amount);

/**
 * Reads the bill afresh at each call, so `count` and `giveAway` work on whichever draft this
 * device has first at that moment. After a merge or a deletion that may be another line than
 * before.
 */
async function firstDraftOf(db: LocalDatabase, orderId: string): Promise<string> {
  return (await orderDetails(db, orderId)).lines.find(({ status }) => status === "draft")?.id ?? "";
}

/** Sets how many of the first unsent product there are. */
const count =
  (units: number): Act =>
  async (db, orderId) =>
    updateOrderLineQuantity(db, await firstDraftOf(db, orderId), units);
const giveAway: Act = async (db, orderId) =>
  applyOrderLineDiscount(db, { lineId: await firstDraftOf(db, orderId), amount: 500, ...BY_MANAGER });
/**
 * In its case the other device has given away the same 500. The bill must then show 800, which is
 * the 300 off the whole bill plus the 500 once, and not 1300.
 */
const typeAndGiveAway: Act = async (db, orderId) => {
  await takeOrder(db, { orderId }, REFRESCO);
  await giveAway(db, orderId);
};

const typeFor =
  (customerId: string): Act =>
  async (db, orderId) => {
    await takeOrder(db, { orderId }, PASTOR);
    await assignCustomerToOrder(db, { orderId, customerId });
  };

/**
 * Touches all drafts in this database, not those of one bill. Called before a `settle`, it lets
 * the other device receive the dish with its old date.
 */
function ageDrafts(db: LocalDatabase) {
  return db.runAsync("UPDATE order_lines SET created_at = '2020-01-01T00:00:00.000Z' WHERE status = 'draft'");
}

/** As an earlier version left the markers. */
const FORGET_COPIES = "UPDATE sync_applied_records SET payload_json = NULL, applied_at = NULL";

/** What all know is then older than two pushes that cross. */
async function letPass(...devices: SyncedDevice[]) {
  // Moves the stored times back and leaves the clock alone, so it works with real and faked dates,
  // and each call adds another 15 seconds. A time that is NULL stays NULL, because `strftime`
  // passes it through.
  for (const { db } of devices) {
    await db.execAsync(`
      UPDATE sync_outbox SET synced_at = strftime('%FT%H:%M:%fZ', synced_at, '-15 seconds');
      UPDATE sync_applied_records SET applied_at = strftime('%FT%H:%M:%fZ', applied_at, '-15 seconds');
    `);
  }
}

/**
 * Sent lines are left out of `drafts` and `units`. `drafts` has one entry for each line and
 * `units` adds up the quantities, so a single line of three drinks gives one entry and 3 units.
 */
async function describeBill(db: LocalDatabase, orderId: string) {
  const { order, lines, totals } = await orderDetails(db, orderId);
  const drafts = lines.filter(({ status }) => status === "draft");
  return {
    table: order.table_id,
    waiter: order.opened_by_user_id,
    customer: order.customer_id,
    guests: order.guest_count,
    discount: totals.discount,
    drafts: drafts.map(({ menuItemId }) => menuItemId),
    units: sumBy(drafts, ({ quantity }) => quantity),
  };
}

/** How the till closes a bill. */
const CLOSINGS: Record<string, Act> = {
  async courtesy(db, orderId) {
    // The discount is as large as the balance due, so the bill is covered without a payment. Where
    // 1000 was paid before, the balance is smaller and the discount with it.
    await takeOff(db, orderId, (await orderDetails(db, orderId)).totals.balanceDue);
    await closeCoveredOrder(db, { orderId, ...BY_MANAGER });
  },
  async coupon(db, orderId) {
    await takeOff(db, orderId, 500);
    await pay(db, orderId, BY_MANAGER);
  },
  async customer(db, orderId) {
    await assignCustomerToOrder(db, { orderId, customerId: ANA });
    await pay(db, orderId, { tipAmount: 1000, ...BY_MANAGER });
  },
  async giftCard(db, orderId) {
    const card = { method: "gift_card", giftCardCode: DEMO.giftCardCode, amount: 1000 } as const;
    // The card covers only 1000. The second payment takes the rest, so what closes this bill is
    // the last of two payments.
    await pay(db, orderId, { ...card, ...BY_MANAGER });
    await pay(db, orderId, BY_MANAGER);
  },
};

/** What a waiter does meanwhile who has yet to hear of it, and how many dishes are then owed. */
const LATE_EDITS: Record<string, [act: Act, owed: number]> = {
  "sends a dish": [(db, orderId) => sendOrder(db, { orderId }, PASTOR), 1],
  "types a dish": [(db, orderId) => takeOrder(db, { orderId }, PASTOR), 1],
  "changes the guests": [guests, 0],
};

describe.for([
  ["the stand-in", false],
  ["a plain server", true],
] as const)("through %s", ([, plain]) => {
  // Crosses each of the 4 closings with each of the 3 late edits and adds a takeout for each
  // closing, which makes 16 bills on one pair of devices. All are opened and settled first. Then
  // the till closes and the waiter edits them with no sync in between, so a single round of
  // syncing has to sort out all the conflicts.
  test.for(["till", "waiter"])("what the till closed is never owed again (%s first)", async (first) => {
    const { one: till, other: waiter } = await shareBillOn(plain);
    const pairs = [];
    for (const [closing, close] of Object.entries(CLOSINGS)) {
      for (const [edit, [change, owed]] of Object.entries(LATE_EDITS)) {
        const { orderId } = await sendOrder(till.db, { ...AT_A_TABLE, ...BY_WAITER }, PASTOR, CARNITAS);
        await markOrderServed(till.db, orderId);
        // Some bills were partly paid before.
        if (owed === 0) await pay(till.db, orderId, { amount: 1000, ...BY_MANAGER });
        pairs.push({ name: `${closing}, ${edit}`, orderId, close, change, owed });
      }
      // Charged while it is still being cooked.
      const takeout = await sendOrder(till.db, { ...IN_BRANCH, ...BY_WAITER }, PASTOR);
      pairs.push({ name: `${closing}, takeout`, orderId: takeout.orderId, close, change: guests, owed: 0 });
    }
    await settle(till, waiter);
    const closed = [];
    for (const { name, orderId, close, change, owed } of pairs) {
      await close(till.db, orderId);
      const { order, totals, lines } = await orderDetails(till.db, orderId);
      // The late dish is a PASTOR and so is the first line of the bill, so that line's unit price
      // is what one more dish adds to the balance.
      const balanceDue = owed * (lines[0]?.unitPrice ?? 0);
      // Customer, discount and tip are noted as the till has them at closing, before any news of
      // the late edit, and must survive it on both devices. `isPaid` follows from the edit
      // instead: a bill that got another dish is open again and owes just that dish.
      closed.push({
        name,
        isPaid: owed === 0,
        customer: order.customer_id,
        discount: totals.discount,
        tip: order.tip,
        balanceDue,
      });
      await change(waiter.db, orderId);
    }
    await settle(...(first === "till" ? [till, waiter] : [waiter, till]));

    for (const { db } of [till, waiter]) {
      const bills = [];
      for (const { name, orderId } of pairs) {
        const { order, totals } = await orderDetails(db, orderId);
        const { discount, balanceDue } = totals;
        const isPaid = order.status === "paid";
        bills.push({ name, isPaid, customer: order.customer_id, discount, tip: order.tip, balanceDue });
      }
      expect(bills).toEqual(closed);
    }
  });

  /** Two things done at one open bill, neither person having heard of the other, and what the bill then holds. */
  test.for<[string, one: Act, other: Act, expected: Record<string, unknown>]>([
    ["a dish each", type(CARNITAS), type(PASTOR), { drafts: [REFRESCO, CARNITAS, PASTOR] }],
    ["the same product again", type(REFRESCO), type(PASTOR), { units: 4, drafts: [REFRESCO, PASTOR] }],
    ["fewer of a product and a dish", count(1), type(PASTOR), { units: 2 }],
    ["a dish and fewer of a colleague's", type(PASTOR), count(1), { units: 2 }],
    ["a dish and more of a colleague's", type(PASTOR), count(3), { units: 4 }],
    ["a dish and none of a colleague's", type(PASTOR), count(0), { drafts: [PASTOR] }],
    ["a dish and other guests", type(CARNITAS), guests, { drafts: [REFRESCO, CARNITAS], guests: 3 }],
    ["the same product again and a recount of the guests", type(REFRESCO), recount, { units: 3 }],
    ["a dish and a sending", type(CARNITAS), (db, id) => sendOrderToKitchen(db, id), { drafts: [CARNITAS] }],
    ["another discount and a dish", discount(500), type(PASTOR), { discount: 500 }],
    ["no more discount and a dish", discount(0), type(PASTOR), { discount: 0 }],
    ["the same courtesy twice and the same product again", giveAway, typeAndGiveAway, { discount: 800 }],
    ["another customer and a dish", assign(BRUNO), type(PASTOR), { customer: BRUNO }],
    ["no more customer and a dish", assign(null), type(PASTOR), { customer: null }],
    ["nothing, and a dish for another customer", async () => {}, typeFor(BRUNO), { customer: BRUNO }],
    ["a move and a dish", moveAway, type(PASTOR), { table: table("2"), drafts: [REFRESCO, PASTOR] }],
    ["a move and more of a colleague's", moveAway, count(3), { table: table("2"), units: 3 }],
    [
      "another waiter and a dish",
      handOver,
      type(PASTOR),
      { waiter: DEMO_STAFF.manager.id, drafts: [REFRESCO, PASTOR] },
    ],
  ])("%s", async ([, one, other, expected]) => {
    // Each case is played twice on a bill of its own, once for each order of syncing.
    for (const isTillFirst of [true, false]) {
      const { one: till, other: waiter, orderId } = await shareBillOn(plain);
      // This is the state both devices know before they part: two units on one draft line, 300 off
      // and ANA as the customer. The expected numbers build on it. One more REFRESCO and a PASTOR
      // make 2 + 1 + 1 = 4 units on two lines, while a count lowered to 1 and a PASTOR make 2.
      await takeOrder(till.db, { orderId }, { menuItemId: REFRESCO, quantity: 2 });
      await takeOff(till.db, orderId, 300);
      await assign(ANA)(till.db, orderId);
      await settle(till, waiter);
      await letPass(till, waiter);
      await one(till.db, orderId);
      await other(waiter.db, orderId);
      await settle(...(isTillFirst ? [till, waiter] : [waiter, till]));
      // Only the fields that a case names are compared. An array under `drafts` must match in
      // length and order, though, so a dish that was doubled fails the case as surely as a lost
      // one.
      for (const { db } of [till, waiter]) expect(await describeBill(db, orderId)).toMatchObject(expected);
    }
  });

  // The bill starts with one CARNITAS and two REFRESCO as drafts, and the till raises the REFRESCO
  // to 3. With the colleague's PASTOR that makes 1 + 3 + 1 = 5 units; if he deletes the CARNITAS,
  // which is the first draft, 3 are left.
  test.for([
    ["types a dish", type(PASTOR), 5],
    ["deletes another", count(0), 3],
  ] as const)("more of a dish that was typed long ago, while a colleague %s", async ([, edit, units]) => {
    for (const isTillFirst of [true, false]) {
      const { one: till, other: waiter, orderId } = await shareBillOn(plain);
      const { lineIds } = await takeOrder(till.db, { orderId }, CARNITAS, {
        menuItemId: REFRESCO,
        quantity: 2,
      });
      await ageDrafts(till.db);
      await settle(till, waiter);
      // The last line is the REFRESCO. The colleague's `count(0)` hits the first draft, so the two
      // edits concern different dishes.
      await updateOrderLineQuantity(till.db, lineIds.at(-1) ?? "", 3);
      await edit(waiter.db, orderId);
      await settle(...(isTillFirst ? [till, waiter] : [waiter, till]));
      for (const { db } of [till, waiter]) expect(await describeBill(db, orderId)).toMatchObject({ units });
    }
  });

  test.for<[string, Act]>([
    ["charges it", (db, id) => pay(db, id, BY_MANAGER)],
    ["types a dish", type(CARNITAS)],
    ["changes its guests", guests],
  ])("dishes typed long ago join a bill while a colleague %s", async ([, edit]) => {
    for (const isTillFirst of [true, false]) {
      const { one: till, other: waiter, orderId } = await shareBillOn(plain);
      await markOrderServed(till.db, orderId);
      const { orderId: joining } = await takeOrder(waiter.db, { tableId: table("2"), ...BY_WAITER }, PASTOR);
      await ageDrafts(waiter.db);
      await settle(till, waiter);
      // The waiter joins the bill of table 2 to the shared one at table 1, which the till edits
      // before it has heard of the merge. The PASTOR therefore arrives on a bill that has changed,
      // or has even been charged, in the meantime.
      await mergeOrderIntoTable(waiter.db, {
        sourceOrderId: joining,
        targetTableId: table("1"),
        ...BY_MANAGER,
      });
      await edit(till.db, orderId);
      await settle(...(isTillFirst ? [till, waiter] : [waiter, till]));
      for (const { db } of [till, waiter]) {
        // Only the presence of the dish is asked for, because in one of the cases the till's own
        // CARNITAS is among the drafts too.
        expect((await describeBill(db, orderId)).drafts).toContain(PASTOR);
      }
    }
  });

  // The waiter goes on editing the bill of table 2, which the till has already merged into the one
  // at table 1. Both edits turn the 2 units into 3, one by adding a unit and the other by setting
  // the count, and the receiving bill must end up with all three.
  test.for([
    ["the same product again", type(REFRESCO)],
    ["more of it", count(3)],
  ] as const)("%s on a bill that a colleague has just joined to another", async ([, edit]) => {
    for (const isTillFirst of [true, false]) {
      const { one: till, other: waiter, orderId: receiving } = await shareBillOn(plain);
      const joining = { menuItemId: REFRESCO, quantity: 2 };
      const { orderId } = await takeOrder(waiter.db, { tableId: table("2"), ...BY_WAITER }, joining);
      await settle(till, waiter);
      await mergeOrderIntoTable(till.db, {
        sourceOrderId: orderId,
        targetTableId: table("1"),
        ...BY_MANAGER,
      });
      await edit(waiter.db, orderId);
      // When the till syncs first, one round has to be enough: the merge is on the server by the
      // time the waiter's run pulls, and that same run must carry the waiter's edit over to the
      // receiving bill.
      if (isTillFirst) {
        for (const { sync } of [till, waiter]) await sync();
        // From here on the waiter types at the receiving table.
        expect(await describeBill(waiter.db, receiving)).toMatchObject({ units: 3 });
      }
      await settle(...(isTillFirst ? [till, waiter] : [waiter, till]));
      for (const { db } of [till, waiter]) {
        expect(await describeBill(db, receiving)).toMatchObject({ units: 3 });
      }
    }
  });

  test("a table whose bill was joined to another is free, though it is typed on as the news comes in", async () => {
    const { server, one: till, other: waiter, orderId: receiving } = await shareBillOn(plain);
    const { orderId } = await takeOrder(waiter.db, { tableId: table("2"), ...BY_WAITER }, PASTOR, CARNITAS);
    await settle(till, waiter);
    const target = { targetTableId: table("1"), ...BY_MANAGER };
    await mergeOrderIntoTable(till.db, { sourceOrderId: orderId, ...target });
    await till.sync();
    // The merge is already on the server but the waiter hasn't heard of it, so he types both on
    // the bill that was joined and on the one that received it.
    for (const id of [orderId, receiving]) await takeOrder(waiter.db, { orderId: id }, REFRESCO);
    // Holding back the reply keeps the waiter's run unfinished, so the change below lands in his
    // database in the middle of it. A run that wrote back what it had read earlier could leave
    // table 2 occupied by a bill that no longer exists there.
    const push = server.faults.holdReply(PUSH_CALL);
    const syncing = waiter.sync();
    await push.reached;
    await count(0)(waiter.db, orderId);
    push.release();
    await syncing;
    await settle(waiter, till);
    for (const { db } of [till, waiter]) expect(await tableStatus(db, table("2"))).toBe("free");
  });

  test("guests who pay their parts cost nobody the dish that is being typed", async () => {
    const { one: till, other: waiter, orderId } = await shareBillOn(plain);
    await markOrderServed(till.db, orderId);
    for (const product of [PASTOR, CARNITAS]) {
      await settle(till, waiter);
      // The till takes part of the money before it has heard of the new dish, and the waiter types
      // before he has heard of the payment. His run comes first, so the till's copy without the
      // dish reaches the server later.
      await pay(till.db, orderId, { amount: 1000, ...BY_MANAGER });
      await takeOrder(waiter.db, { orderId }, product);
      await settle(waiter, till);
      for (const { db } of [till, waiter]) {
        expect((await describeBill(db, orderId)).drafts).toEqual([product]);
      }
      // Sending and serving the dish leaves no drafts behind, so the second round can again expect
      // exactly one, its own product.
      await sendOrder(waiter.db, { orderId });
      await markOrderServed(waiter.db, orderId);
    }
  });

  test.for([1, 2])("no dish is lost while two type at once (scenario %i)", async (seed) => {
    const { one, other, orderId } = await shareBillOn(plain);
    // `syncs` runs from 0 to 3 and only 0 means that the device doesn't sync after the tap, so
    // unsent dishes pile up now and then. The fixed seed makes each of the two scenarios repeat
    // exactly.
    const tap = fc.record({ device: fc.constantFrom(one, other), product: fc.nat(2), syncs: fc.nat(3) });
    const typed = [0, 0, 0];
    for (const { device, product, syncs } of await fc.sample(tap, { seed, numRuns: 40 })) {
      await takeOrder(device.db, { orderId }, PRODUCTS[product] ?? "");
      typed[product] = (typed[product] ?? 0) + 1;
      if (syncs > 0) await device.sync();
    }
    await settle(one, other);
    for (const { db } of [one, other]) {
      const drafts = (await orderDetails(db, orderId)).lines.filter(({ status }) => status === "draft");
      // A product may be spread over several lines after a merge, so the quantities are added up
      // for each product. The result lines up with `typed`, whose index is that of `PRODUCTS`.
      const unitsOf = (id: string) =>
        sumBy(drafts, ({ menuItemId, quantity }) => (menuItemId === id ? quantity : 0));
      expect(PRODUCTS.map(unitsOf)).toEqual(typed);
    }
  });

  test("two who type for minutes lose no dish, and keep what was decided about the bill", async () => {
    const { one, other, orderId } = await shareBillOn(plain);
    vi.useFakeTimers({ toFake: ["Date"] });
    onTestFinished(() => void vi.useRealTimers());
    // Only this device decides on the move and the discount, and only before the typing starts.
    // Both must then outlast 16 pushes of the same bill, half of them by a colleague who at first
    // knows neither.
    await moveAway(one.db, orderId);
    await takeOff(one.db, orderId, 300);
    const typed: string[] = [];
    for (let round = 0; round < 8; round += 1) {
      for (const { db, sync } of [one, other]) {
        // The running number tells the 16 dishes apart, as they are all the same product. A lost
        // or doubled one shows up as a missing or repeated note.
        const notes = `${typed.length}`;
        typed.push(notes);
        await takeOrder(db, { orderId }, { menuItemId: PASTOR, notes });
        // Ten seconds pass between typing each dish and syncing it, so the 8 rounds of two cover
        // 160 seconds.
        vi.setSystemTime(Date.now() + 10_000);
        await sync();
      }
    }
    await settle(other, one);
    for (const { db } of [one, other]) {
      const drafts = (await orderDetails(db, orderId)).lines.filter(({ status }) => status === "draft");
      expect(drafts.map(({ notes }) => notes).sort()).toEqual(typed.sort());
      expect(await describeBill(db, orderId)).toMatchObject({ table: table("2"), discount: 300 });
    }
  });

  test("a dish that is sent just after a colleague's discount leaves with it, however long the guests sat", async () => {
    const { one, other, orderId } = await shareBillOn(plain);
    vi.useFakeTimers({ toFake: ["Date"] });
    onTestFinished(() => void vi.useRealTimers());
    // Five minutes go by before the devices settle, so the bill was opened long before the
    // discount is given.
    vi.setSystemTime(Date.now() + 300_000);
    await settle(one, other);
    await takeOff(one.db, orderId, 300);
    await one.sync();
    // The dish is sent before this device has heard of the discount. The check follows its very
    // next sync, with no second round that could put things right later.
    await sendOrder(other.db, { orderId }, PASTOR);
    await other.sync();
    expect(await describeBill(other.db, orderId)).toMatchObject({ discount: 300 });
  });

  /** A colleague's edit reaches the server between this device's question and its own push. */
  test.for<[string, one: Act, expected: Record<string, unknown>]>([
    ["a dish", type(CARNITAS), { drafts: [REFRESCO, PASTOR, CARNITAS] }],
    ["more of a dish", count(3), { units: 4 }],
    ["no more of a dish", count(0), { drafts: [PASTOR] }],
    ["a discount", discount(500), { discount: 500 }],
    ["other guests", guests, { guests: 3 }],
  ])("%s that crosses a colleague's push", async ([, act, expected]) => {
    const { server, one, other, orderId } = await shareBillOn(plain);
    // The expected numbers build on these two units. Raised to 3 they make 4 with the colleague's
    // PASTOR, and set to 0 they leave the PASTOR alone.
    await takeOrder(one.db, { orderId }, { menuItemId: REFRESCO, quantity: 2 });
    await settle(one, other);
    await takeOrder(other.db, { orderId }, PASTOR);
    const question = server.faults.holdReply(PULL_CALL);
    const syncing = other.sync();
    await question.reached;
    await act(one.db, orderId);
    // The outbox is filled, read and pushed by hand, because a full sync would pull too. This way
    // `one` sends its edit without having heard of the PASTOR, while `other` is still waiting for
    // its answer.
    await preparePendingOperationSyncEvents(one.db);
    await pushBatch(one.db, one.session, await loadPendingSyncOutboxEvents(one.db));
    question.release();
    await syncing;
    // An idle device hears of it only then.
    vi.useFakeTimers({ toFake: ["Date"] });
    onTestFinished(() => void vi.useRealTimers());
    // Only the date is faked and it jumps 15 seconds, so the edits that crossed are no longer
    // recent when both devices sync again.
    vi.setSystemTime(Date.now() + 15_000);
    await settle(one, other);
    for (const { db } of [one, other]) expect(await describeBill(db, orderId)).toMatchObject(expected);
  });

  test.for(["its own", "a colleague's"])(
    "a dish on %s bill that a device has pulled back before a crossing push stays",
    async (whose) => {
      const { one: opener, other: helper, orderId } = await shareBillOn(plain);
      // Swaps the roles, so that the device that pulls its bill back is once the one that opened
      // it and once the one that only helps.
      const [one, other] = whose === "its own" ? [opener, helper] : [helper, opener];
      await letPass(one, other);
      await type(PASTOR)(other.db, orderId);
      // The event is prepared now but sent only after `one` has pushed its own dish and pulled the
      // bill back. It therefore reaches the server with a state of the bill from before the
      // CARNITAS, and `one` must still take the PASTOR from it.
      await preparePendingOperationSyncEvents(other.db);
      await type(CARNITAS)(one.db, orderId);
      await one.sync();
      await one.pull();
      await pushBatch(other.db, other.session, await loadPendingSyncOutboxEvents(other.db));
      await settle(one, other);
      for (const { db } of [one, other]) {
        expect((await describeBill(db, orderId)).drafts).toEqual(expect.arrayContaining([PASTOR, CARNITAS]));
      }
    },
  );

  test("a dish that is deleted just after a colleague first pushed it along stays away", async () => {
    const { one, other, orderId } = await shareBillOn(plain);
    vi.useFakeTimers({ toFake: ["Date"] });
    onTestFinished(() => void vi.useRealTimers());
    await type(REFRESCO)(other.db, orderId);
    await settle(other, one);
    await letPass(one, other);
    // Changing the guests makes `one` push the bill, which now includes the dish that its
    // colleague typed. From here on both devices have sent that dish, and only one of them is
    // about to delete it.
    await guests(one.db, orderId);
    await one.sync();
    await count(0)(other.db, orderId);
    await other.sync();
    vi.setSystemTime(Date.now() + 2_000);
    // This pull comes just 2 seconds after the deletion was synced, when the colleague's push with
    // the dish in it is still recent. Reading that push again must not bring the dish back.
    await other.pull();
    vi.setSystemTime(Date.now() + 8_000);
    await settle(one, other);
    for (const { db } of [one, other]) {
      expect(await describeBill(db, orderId)).toMatchObject({ drafts: [], guests: 3 });
    }
  });

  test("a dish that crossed a colleague's push outlasts what he types next", async () => {
    const { one, other, orderId } = await shareBillOn(plain);
    onTestFinished(resetSyncScheduler);
    // `lookAgain` in the sync run does nothing unless a sync is scheduled, so a runner is set here
    // and the scheduler is reset when the test ends.
    setSyncRunner(one.sync);
    await type(REFRESCO)(other.db, orderId);
    await preparePendingOperationSyncEvents(other.db);
    await type(PASTOR)(one.db, orderId);
    await one.sync();
    // The batch was prepared before `one` synced and arrives after it, so `one` has already pulled
    // without finding this dish.
    await pushBatch(other.db, other.session, await loadPendingSyncOutboxEvents(other.db));
    const dishes = async ({ db }: SyncedDevice) => {
      const { order, lines, totals } = await orderDetails(db, orderId);
      // The total stored with the order must equal the one worked out from its lines, also at the
      // moment when a dish has just come in.
      expect(order.total).toBe(totals.total);
      return lines;
    };
    // Nothing in the test asks `one` to sync here; it has to look again by itself. That happens 3
    // seconds after its push in real time, hence the 5 seconds of patience. The 4 lines are the
    // two of the shared bill, the REFRESCO and the PASTOR.
    await vi.waitFor(async () => expect(await dishes(one)).toHaveLength(4), { timeout: 5_000 });
    await type(CARNITAS)(other.db, orderId);
    await other.sync();
    await settle(one, other);
    for (const device of [one, other]) expect(await dishes(device)).toHaveLength(5);
  });

  test("an unsent dish goes along when its table is joined to another", async () => {
    const { one, other, orderId } = await shareBillOn(plain);
    const receiver = await sendOrder(one.db, { tableId: table("2"), ...BY_WAITER }, CARNITAS);
    await takeOrder(one.db, { orderId }, REFRESCO);
    await settle(one, other);
    const joined = { sourceOrderId: orderId, targetTableId: table("2"), ...BY_MANAGER };
    await mergeOrderIntoTable(one.db, joined);
    await settle(one, other);
    for (const { db } of [one, other]) {
      // The receiving bill's own CARNITAS was sent to the kitchen, so the only draft to expect is
      // the one that came along.
      expect(await describeBill(db, receiver.orderId)).toMatchObject({ drafts: [REFRESCO] });
    }
  });

  test("a dish typed on while a colleague sends the first of it keeps every unit", async () => {
    const { one, other, orderId } = await shareBillOn(plain);
    await takeOrder(one.db, { orderId }, REFRESCO);
    await settle(one, other);
    await takeOrder(one.db, { orderId }, REFRESCO);
    await one.sync();
    // The colleague hasn't synced since the second unit was typed, so he sends the one unit he
    // knows of. Of the three units typed in all, two must then be left as drafts.
    await sendOrderToKitchen(other.db, orderId);
    await other.sync();
    await takeOrder(one.db, { orderId }, REFRESCO);
    await settle(one, other);
    for (const { db } of [one, other]) expect(await describeBill(db, orderId)).toMatchObject({ units: 2 });
  });

  test.for<[string, act: Act, undo: Act]>([
    ["a dish", type(REFRESCO), count(0)],
    ["a discount", discount(500), discount(0)],
    [
      "a move",
      moveAway,
      (db, orderId) => moveOrderToTable(db, { orderId, targetTableId: table("1"), ...BY_MANAGER }),
    ],
  ])("%s that a colleague took back stays so for whoever types on", async ([, act, undo]) => {
    const { one, other, orderId } = await shareBillOn(plain);
    await guests(one.db, orderId);
    await settle(one, other);
    // Each sync is followed by 15 seconds of ageing, so none of these pushes can pass for one that
    // crossed another.
    const syncLater = async ({ sync }: SyncedDevice) => {
      await sync();
      await letPass(one, other);
    };
    await act(other.db, orderId);
    for (const device of [other, one]) await syncLater(device);
    await undo(other.db, orderId);
    // This device still has the dish, the discount or the move when it types on, because it hasn't
    // heard that the colleague took it back. The bill it pushes next must not restore it.
    await type(PASTOR)(one.db, orderId);
    for (const device of [other, one]) await syncLater(device);
    await settle(one, other);
    for (const { db } of [one, other]) {
      const bill = { drafts: [PASTOR], discount: 0, table: table("1") };
      expect(await describeBill(db, orderId)).toMatchObject(bill);
    }
  });

  test("a dish that two send is billed with the larger number, and leaves nothing unsent", async () => {
    const { one, other, orderId } = await shareBillOn(plain);
    await takeOrder(one.db, { orderId }, REFRESCO);
    await settle(one, other);
    await count(3)(one.db, orderId);
    await one.sync();
    // The colleague sends the single unit he knows, and then this device sends its three without
    // having heard of that. Both mean the same dish, so the bill must come to 3 units and not 4.
    for (const { db, sync } of [other, one]) {
      await sendOrderToKitchen(db, orderId);
      await sync();
    }
    await settle(one, other);
    for (const { db } of [one, other]) {
      const dishes = (await orderDetails(db, orderId)).lines.filter(
        ({ menuItemId }) => menuItemId === REFRESCO,
      );
      expect(dishes.every(({ status }) => status === "sent")).toBe(true);
      expect(sumBy(dishes, ({ quantity }) => quantity)).toBe(3);
    }
  });

  test("a bill stored by an earlier version, which kept no copy of it, goes on", async () => {
    const { one, other, orderId } = await shareBillOn(plain);
    for (const { db } of [one, other]) {
      // Without the outbox and the copies, neither device has a record of what the bill looked
      // like when they last agreed. Two edits from each side must come together all the same.
      await db.execAsync(`${FORGET_COPIES}; DELETE FROM sync_outbox`);
    }
    await type(CARNITAS)(one.db, orderId);
    await discount(500)(one.db, orderId);
    await type(PASTOR)(other.db, orderId);
    await guests(other.db, orderId);
    await settle(one, other);
    for (const { db } of [one, other]) {
      const bill = { drafts: [CARNITAS, PASTOR], discount: 500, guests: 3 };
      expect(await describeBill(db, orderId)).toMatchObject(bill);
    }
  });

  test.for<[string, act: Act, undo: Act]>([
    ["deletes a dish", type(CARNITAS), count(0)],
    [
      "reopens the bill",
      async (db, orderId) => {
        await markOrderServed(db, orderId);
        await pay(db, orderId, BY_MANAGER);
      },
      (db, orderId) => reopenPaidOrder(db, { orderId, ...BY_MANAGER }),
    ],
  ])("a colleague who %s after an update is not undone", async ([, act, undo]) => {
    const { one, other, orderId } = await shareBillOn(plain);
    await guests(other.db, orderId);
    await settle(other, one);
    await act(one.db, orderId);
    await settle(one, other);
    await letPass(one, other);
    // Only this device forgets its copies, and it knows the bill as it was before the undoing.
    // With nothing to compare against, it must not take its outdated state for a change of its own
    // and push it over the colleague's.
    await other.db.execAsync(FORGET_COPIES);
    await undo(one.db, orderId);
    // The expected status and total are read from the device that did the undoing, before anything
    // syncs.
    const { status, total } = (await orderDetails(one.db, orderId)).order;
    await settle(one, other);
    for (const { db } of [one, other]) {
      expect((await orderDetails(db, orderId)).order).toMatchObject({ status, total });
    }
  });

  test("a discounted bill keeps its price while a pull brings what a colleague did to it", async () => {
    const { one: till, other: waiter, orderId } = await shareBillOn(plain);
    // Reads the stored column directly, since what is tested is whether a pull leaves the right
    // total in the row.
    const price = () => selectValue(till.db, "SELECT total FROM orders WHERE id = ?", orderId);
    await discount(500)(till.db, orderId);
    expect(await price()).toBe(17_500);
    const sendPastor: Act = (db) => sendOrder(db, { orderId }, PASTOR);
    // The bill comes to 18,000, less the 500 discount. New guests and serving don't change that,
    // and the PASTOR adds 8,500 to make 26,000. A total taken over without this device's own
    // discount would be 500 too high.
    for (const [act, total] of [
      [guests, 17_500],
      [markOrderServed, 17_500],
      [sendPastor, 26_000],
    ] as const) {
      await act(waiter.db, orderId);
      await waiter.push();
      // The kitchen display's pull leaves the adding up to the next run.
      await pullMaterializedRecords(till.db, till.session, KITCHEN_PULL);
      expect(await price()).toBe(total);
    }
  });

  test("a discount that the till takes off before it charges stays off", async () => {
    const { one: till, other: waiter, orderId } = await shareBillOn(plain);
    await markOrderServed(waiter.db, orderId);
    await discount(500)(waiter.db, orderId);
    await settle(waiter, till);
    // The waiter's copy still has the 500 off when the till charges the full price. If that
    // discount came back, the bill would be overpaid by 500 and the balance would no longer be 0.
    await discount(0)(till.db, orderId);
    await pay(till.db, orderId, BY_MANAGER);
    await settle(till, waiter);
    for (const { db } of [till, waiter]) {
      const { order, totals } = await orderDetails(db, orderId);
      expect([order.status, totals.discount, totals.balanceDue]).toEqual(["paid", 0, 0]);
    }
  });

  test("what a colleague takes back before the next news stays taken back", async () => {
    const { one, other, orderId } = await shareBillOn(plain);
    vi.useFakeTimers({ toFake: ["Date"] });
    onTestFinished(() => void vi.useRealTimers());
    await type(REFRESCO)(one.db, orderId);
    await discount(500)(one.db, orderId);
    await moveAway(one.db, orderId);
    await one.sync();
    vi.setSystemTime(Date.now() + 5_000);
    await other.sync();
    // The dish, the discount and the move were all made by `one`, which has pushed them but not
    // synced since. It still holds all three when `other` takes them back, and it is the first to
    // sync afterwards.
    await count(0)(other.db, orderId);
    await discount(0)(other.db, orderId);
    await moveOrderToTable(other.db, { orderId, targetTableId: table("1"), ...BY_MANAGER });
    await other.sync();
    await settle(one, other);
    for (const { db } of [one, other]) {
      expect(await describeBill(db, orderId)).toMatchObject({ drafts: [], discount: 0, table: table("1") });
    }
  });

  test("a draft that was deleted stays away, whoever still pushes it", async () => {
    const { server, one: waiter, other: till, orderId } = await shareBillOn(plain);
    const display = await pairDevice(server, "device_c");
    const { lineIds } = await takeOrder(waiter.db, { orderId }, REFRESCO, PASTOR);
    await settle(waiter, till, display);
    // The shared bill already has two lines, so index 2 is the first one typed here, the REFRESCO.
    await updateOrderLineQuantity(till.db, lineIds[2] ?? "", 0);
    await takeOrder(till.db, { orderId }, CARNITAS);
    await till.push();
    // The display hasn't heard of the deletion. Changing the guests makes it push a bill that
    // still has the REFRESCO on it, and it does so before the others sync again.
    await updateOrderGuestCount(display.db, orderId, 3);
    await settle(display, waiter, till);
    for (const { db } of [waiter, till, display]) {
      expect(await describeBill(db, orderId)).toMatchObject({ drafts: [PASTOR, CARNITAS] });
    }
  });

  test("a bill that is joined to another brings along its old drafts and new discounts", async () => {
    for (const isTillFirst of [true, false]) {
      const { one: till, other: waiter, orderId: receiving } = await shareBillOn(plain);
      const { orderId, lineId } = await takeOrder(till.db, { tableId: table("2"), ...BY_WAITER }, REFRESCO);
      // Only the joining dish is made old; the PASTOR that the waiter adds later keeps its real
      // date. Both must reach the receiving bill.
      await till.db.runAsync(
        "UPDATE order_lines SET created_at = '2020-01-01T00:00:00.000Z' WHERE id = ?",
        lineId,
      );
      await settle(till, waiter);
      const target = { targetTableId: table("1"), ...BY_MANAGER };
      await mergeOrderIntoTable(till.db, { sourceOrderId: orderId, ...target });
      await till.sync();
      // The waiter works on the joined bill without having heard of the merge. His 500 off the
      // line and 300 off the bill must move along with the dishes, which gives the receiving bill
      // a discount of 800.
      await applyOrderLineDiscount(waiter.db, { lineId, amount: 500, ...BY_MANAGER });
      await takeOff(waiter.db, orderId, 300);
      await takeOrder(waiter.db, { orderId }, PASTOR);
      await settle(...(isTillFirst ? [till, waiter] : [waiter, till]));
      for (const { db } of [till, waiter]) {
        const { order, totals } = await orderDetails(db, receiving);
        expect(await describeBill(db, receiving)).toMatchObject({
          drafts: [REFRESCO, PASTOR],
          discount: 800,
        });
        expect(order.total).toBe(totals.total);
      }
    }
  });

  test("a draft that was given away and then replaced stays away", async () => {
    const { one: till, other: waiter, orderId } = await shareBillOn(plain);
    const { lineIds } = await takeOrder(till.db, { orderId }, REFRESCO);
    await settle(till, waiter);
    await applyOrderLineDiscount(waiter.db, { lineId: lineIds[2] ?? "", amount: 500, ...BY_MANAGER });
    await settle(till, waiter);
    await letPass(till, waiter);
    // The till syncs first and still has the draft, with the discount it was given. Neither that
    // copy nor the discount may bring the line back.
    await updateOrderLineQuantity(waiter.db, lineIds[2] ?? "", 0);
    await takeOrder(waiter.db, { orderId }, PASTOR);
    await settle(till, waiter);
    for (const { db } of [till, waiter]) {
      expect(await describeBill(db, orderId)).toMatchObject({ drafts: [PASTOR] });
    }
  });

  test("a draft that the till deleted just before it charged doesn't open the bill again", async () => {
    const { one: till, other: waiter, orderId } = await shareBillOn(plain);
    await markOrderServed(waiter.db, orderId);
    const { lineIds } = await takeOrder(waiter.db, { orderId }, PASTOR);
    await settle(waiter, till);
    await updateOrderLineQuantity(till.db, lineIds[2] ?? "", 0);
    await pay(till.db, orderId, BY_MANAGER);
    await settle(till, waiter);
    for (const { db } of [till, waiter]) {
      const { order, lines } = await orderDetails(db, orderId);
      // The two lines are those of the shared bill. A third would be the waiter's copy of the
      // deleted draft, and would leave a paid bill owing for a dish again.
      expect([order.status, lines.length]).toEqual(["paid", 2]);
    }
  });

  test("a bill that is reopened at once for a wrong discount stays open without it", async () => {
    const { one: till, other: waiter, orderId } = await shareBillOn(plain);
    await markOrderServed(till.db, orderId);
    await CLOSINGS.coupon?.(till.db, orderId);
    await settle(till, waiter);
    await reopenPaidOrder(till.db, { orderId, ...BY_MANAGER });
    // The coupon closing took 500 off and charged the rest. That payment stands when the bill is
    // reopened, so without the discount exactly 500 are owed again.
    await takeOff(till.db, orderId, 0);
    await settle(till, waiter);
    for (const { db } of [till, waiter]) {
      const { order, totals } = await orderDetails(db, orderId);
      expect([order.status, totals.discount, totals.balanceDue]).toEqual(["ready_for_payment", 0, 500]);
    }
  });

  test.for([0, 10])("points of two tills %i minutes offline count, each order's once", async (minutes) => {
    const { server, one, other, orderId } = await shareBillOn(plain);
    const pointsOf = async (db: LocalDatabase) => {
      const accounts = `customer_loyalty_accounts WHERE customer_id = '${ANA}'`;
      // A device without an account for this customer counts as having 0 points.
      return (await rowsOf<Record<string, number>>(db, accounts))[0]?.points_balance ?? 0;
    };
    const before = await pointsOf(one.db);
    await assign(ANA)(one.db, orderId);
    await markOrderServed(one.db, orderId);
    await settle(one, other);
    for (const { db, push } of [one, other]) {
      const own = await sendOrder(db, { ...AT_A_TABLE, ...BY_WAITER, customerId: ANA }, PASTOR);
      await markOrderServed(db, own.orderId);
      // Both devices charge the shared bill as well as one of their own. That makes four closings
      // but three orders, and the shared one may earn its points only once.
      for (const id of [own.orderId, orderId]) await pay(db, id, BY_MANAGER);
      if (minutes === 0) continue;
      // The push is lost and its clock runs 10 minutes behind, so the sales are still waiting
      // after an attempt that lies in the past. With 0 minutes there is no attempt at all before
      // the devices settle.
      server.faults.drop(PUSH_CALL);
      await push({ now: () => new Date(Date.now() - minutes * MINUTE_MS) });
    }
    await settle(one, other);

    // The newcomer took part in none of the sales, so its balance shows what the server hands out.
    // It must have grown by the sum of the ledger, just like the balances of the two tills that
    // did the charging.
    const newcomer = await pairDevice(server, "device_c");
    const earned = await selectValue<number>(one.db, "SELECT SUM(points_delta) FROM loyalty_ledger");
    expect(earned).toBeGreaterThan(0);
    for (const { db } of [one, other, newcomer]) expect((await pointsOf(db)) - before).toBe(earned);
  });
});
