/*
 * Sets two devices that share a bill against one server, lets one of them act on a copy that the
 * other has already changed, and checks what both end with. A test gets its devices and ids from
 * shareBill, changes each local database through the app's own functions, and hands the devices to
 * billAfter in the order in which they are to sync. Where a settle stands decides what a device
 * knows: a change made after it is news to the other device until the next sync. Moving such a
 * call can leave a test passing without the conflict that it is there for.
 */
import { setTimeout } from "node:timers/promises";
import { describe, expect, test } from "vitest";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { putRecord } from "#dev/server/sync/records.ts";
import {
  BY_MANAGER,
  BY_WAITER,
  CARNITAS,
  IN_BRANCH,
  PASTOR,
  type Service,
  type SharedBill,
  shareBillOn,
  table,
} from "#dev/testing/sharedBill.ts";
import { PULL_CALL, PUSH_CALL, pairDevice, settle } from "#dev/testing/syncedDevices.ts";
import { orderDetails, rowsOf, sendOrder, takeOrder } from "#dev/testing/testOrders.ts";
import { pay } from "#dev/testing/testPayments.ts";
import { closeCashShift } from "#src/checkout/data/cash/cashShifts.ts";
import { autoCloseStaleCashShift } from "#src/checkout/data/cash/staleShifts.ts";
import { cancelOrderPayment } from "#src/checkout/data/payments/cancelPayment.ts";
import { approvePendingIntegratedPayment } from "#src/checkout/data/payments/registerPayment.ts";
import { reopenPaidOrder } from "#src/checkout/data/payments/reopenOrder.ts";
import { advanceDeliveryOrder } from "#src/customers/data/deliveryOrders.ts";
import { HOUR_MS } from "#src/lib/dates.ts";
import { loadKdsDashboard, loadKdsTickets } from "#src/orders/data/kitchen/kdsQueries.ts";
import { recallKitchenTicket, updateKitchenTicketStatus } from "#src/orders/data/kitchen/kitchenTickets.ts";
import { markOrderLineServed, markOrderServed } from "#src/orders/data/kitchen/serving.ts";
import { applyOrderDiscount } from "#src/orders/data/lines/discounts.ts";
import { cancelOrderLineWithReason } from "#src/orders/data/lines/lineCancellation.ts";
import { correctOrderLine } from "#src/orders/data/lines/lineCorrection.ts";
import { updateOrderGuestCount, updateOrderLineQuantity } from "#src/orders/data/orderEdits.ts";
import { mergeOrderIntoTable } from "#src/orders/data/tables/mergeOrders.ts";
import { moveOrderToTable } from "#src/orders/data/tables/moveOrder.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { pullMaterializedRecords } from "./materializedPull.ts";

const CHEESE = demoId("modifier", "Tacos de bistec Con queso");
const AVOCADO = demoId("modifier", "Tacos de bistec Aguacate");

/**
 * Only the ids that the till's changes below use, so that the result of sendOrder fits as well as
 * a whole shared bill.
 */
type Dish = Pick<SharedBill, "orderId" | "lineId">;

/** What the second device does to its old copy: the first is pushed after a pull, the second at once. */
const STALE_CHANGES = {
  "a kitchen tap": ({ other, ticketId }: SharedBill) =>
    updateKitchenTicketStatus(other.db, ticketId, "cooking"),
  "an edit": ({ other, orderId }: SharedBill) => updateOrderGuestCount(other.db, orderId, 3),
};

// Every test in this block runs once with each kind of server. The flag reaches the setup through
// shareBill, and only one expectation depends on it: whether a refund stands beside the sale after
// a card payment was annulled.
describe.for([
  ["the stand-in", false],
  ["a plain server", true],
] as const)("through %s", ([, plain]) => {
  const shareBill = (service: Service = "table") => shareBillOn(plain, service);

  test.for([
    ["online", null],
    ["whose pull fails", PULL_CALL],
    ["whose push fails", PUSH_CALL],
  ] as const)("a kitchen %s undoes no move, draft, deletion or discount", async ([, failingCall]) => {
    const { server, one, other: kitchen, billAfter, orderId, ticketId } = await shareBill();
    const { lineIds } = await takeOrder(one.db, { orderId }, PASTOR);
    await settle(one, kitchen);
    await updateKitchenTicketStatus(kitchen.db, ticketId, "cooking");
    // The two faults strike at different moments. A dropped push hits while the kitchen's tap is
    // the only news; a dropped pull, further down, hits once the waiter's changes have been
    // settled. The rejected sync is swallowed because the kitchen gets another chance in
    // billAfter, where it goes first.
    if (failingCall === PUSH_CALL) {
      server.faults.drop(PUSH_CALL);
      await kitchen.sync().catch(() => {});
    }
    // Index 2 is the pastor just ordered, after the two dishes of the shared bill, and a quantity
    // of 0 deletes it. The carnitas then take its place as the only draft, which gives the three
    // lines expected at the end.
    await updateOrderLineQuantity(one.db, lineIds[2] ?? "", 0);
    await takeOrder(one.db, { orderId }, { menuItemId: CARNITAS, quantity: 2 });
    await applyOrderDiscount(one.db, { orderId, amount: 500, ...BY_MANAGER });
    await moveOrderToTable(one.db, { orderId, targetTableId: table("2"), ...BY_MANAGER });
    // Read before the waiter's device hears from the kitchen again, so the final total is compared
    // with what the waiter saw.
    const { total } = (await orderDetails(one.db, orderId)).order;
    await settle(one);
    if (failingCall === PULL_CALL) {
      server.faults.drop(PULL_CALL);
      await kitchen.sync().catch(() => {});
    }

    expect(await billAfter([kitchen, one])).toMatchObject({
      table_id: table("2"),
      discount: 500,
      total,
      lines: ["in_preparation", "in_preparation", "draft"],
    });
  });

  /** What happens to two tacos that both devices hold unsent, and how they end. */
  test.for<[string, (shared: SharedBill, tacosId: string) => Promise<unknown>, string[]]>([
    [
      "tapped on the menu after a colleague sent the dish stays unsent",
      async ({ one, other, orderId }) => {
        // The dish has left from the other device, but this one has not heard of it and adds the
        // third taco to what it still holds as a draft of 2. Of its 3 units 2 are sent, and the 1
        // left over has to survive as a draft.
        await sendOrder(other.db, { orderId });
        await takeOrder(one.db, { orderId }, PASTOR);
      },
      ["2 sent", "1 draft"],
    ],
    [
      "added on the bill before he heard of it stays unsent",
      async ({ one, other, orderId }, tacosId) => {
        await updateOrderLineQuantity(one.db, tacosId, 3);
        await sendOrder(other.db, { orderId });
      },
      ["2 sent", "1 draft"],
    ],
    [
      "sent with the others before he sends them without it is billed",
      async ({ one, other, orderId }) => {
        await sendOrder(one.db, { orderId }, PASTOR);
        // Pushes without a settle, so the 3 sent units are on the server while the other device
        // still believes in 2 and sends those. The larger count that was already sent stands, and
        // no draft is split off.
        await one.push();
        await sendOrder(other.db, { orderId });
      },
      ["3 sent"],
    ],
    [
      "that he took off first is gone",
      async ({ other, orderId }, tacosId) => {
        // Lowers 2 to 1 before sending, while the first device still holds a draft of 2. Holding
        // more than was sent is therefore not enough to keep a rest: here the difference was taken
        // off on purpose and must not come back.
        await updateOrderLineQuantity(other.db, tacosId, 1);
        await sendOrder(other.db, { orderId });
      },
      ["1 sent"],
    ],
  ])("a unit %s", async ([, change, expected]) => {
    const shared = await shareBill();
    const { one, other, billAfter, orderId } = shared;
    // The two tacos share one line of quantity 2, the last on the bill, and its id is what each
    // change gets.
    const { lineIds } = await takeOrder(one.db, { orderId }, PASTOR, PASTOR);
    await settle(one, other);
    await change(shared, lineIds.at(-1) ?? "");
    await billAfter([other, one]);
    // Skips the two dishes that the shared bill began with, so that only the tacos and any draft
    // split off from them are compared.
    const tacos = (await orderDetails(one.db, orderId)).lines.slice(2);
    expect(tacos.map(({ quantity, status }) => `${quantity} ${status}`)).toEqual(expected);
  });

  describe.for(Object.entries(STALE_CHANGES))("%s on a device that is behind", ([name, change]) => {
    // The tap sets the two dishes of the first round cooking, while a new guest count leaves them
    // as sent. The expectations below differ between the two changes only by this.
    const firstRound = name === "a kitchen tap" ? "in_preparation" : "sent";

    test("leaves a merge whole, with each dish on one card", async () => {
      const shared = await shareBill();
      const { one, other, billAfter, orderId } = shared;
      const target = await sendOrder(one.db, { tableId: table("2"), ...BY_WAITER }, PASTOR);
      // Both devices know both bills from here on, but the merge that follows happens on the first
      // alone. The stale change is thus made to a bill that has already been absorbed elsewhere.
      await settle(one, other);
      await mergeOrderIntoTable(one.db, { sourceOrderId: orderId, targetTableId: table("2"), ...BY_MANAGER });
      await change(shared);

      expect(await billAfter([one, other])).toMatchObject({ status: "cancelled", lines: [] });
      expect((await billAfter([], target.orderId)).lines).toEqual([firstRound, firstRound, "sent"]);
      // The bill that received the dishes has 2 + 1 lines, and the display must keep them as two
      // cards, one for each round, both under its order id. Each device is asked, since a card
      // left on the absorbed bill could show on just one of them.
      for (const { db } of [one, other]) {
        const cards = await loadKdsTickets(db);
        expect(cards.map(({ orderId, lines }) => [orderId, lines.length])).toEqual([
          [target.orderId, 2],
          [target.orderId, 1],
        ]);
      }
    });

    test("loses no second round, and brings back no cancelled dish", async () => {
      const shared = await shareBill();
      const { one, other, billAfter, orderId, lineId } = shared;
      await sendOrder(one.db, { orderId }, PASTOR);
      await cancelOrderLineWithReason(one.db, { lineId, wasPrepared: false, ...BY_MANAGER });
      // Taken after the second round and the cancellation but before the stale change, which must
      // not alter what is owed.
      const { total } = (await orderDetails(one.db, orderId)).order;
      await change(shared);
      expect(await billAfter([one, other])).toMatchObject({
        total,
        lines: ["cancelled", firstRound, "sent"],
      });
    });

    test.for(["takeout", "delivery"] as const)("leaves a cancelled %s cancelled", async (service) => {
      const shared = await shareBill(service);
      const { one, other, billAfter, lineIds } = shared;
      // No call cancels the order itself: it ends cancelled, with a total of 0, because each of
      // its lines was.
      for (const lineId of lineIds) {
        await cancelOrderLineWithReason(one.db, { lineId, wasPrepared: false, ...BY_MANAGER });
      }
      await change(shared);
      expect(await billAfter([one, other])).toMatchObject({ status: "cancelled", total: 0 });
    });

    test("leaves a delivered order ready to be charged", async () => {
      const shared = await shareBill("delivery");
      const { one, other, billAfter, orderId } = shared;
      // The loop needs no body, as the call in its condition does the work: it is repeated until
      // the status that comes back is delivered.
      while ((await advanceDeliveryOrder(one.db, orderId)) !== "delivered");
      await change(shared);
      expect((await billAfter([one, other])).status).toBe("ready_for_payment");
    });

    test("leaves a paid bill paid, with its discount and tip, and its ticket served", async () => {
      const shared = await shareBill();
      const { one: till, other, billAfter, recordOf, orderId, ticketId } = shared;
      await markOrderServed(till.db, orderId);
      await applyOrderDiscount(till.db, { orderId, amount: 500, ...BY_MANAGER });
      await pay(till.db, orderId, { tipAmount: 2000, ...BY_MANAGER });
      // The closing time comes from the till, so a bill that was opened and closed again on the
      // way would be noticed even though it ends as paid.
      const { closed_at, total } = (await orderDetails(till.db, orderId)).order;
      await change(shared);
      expect(await billAfter([till, other])).toMatchObject({ status: "paid", closed_at, tip: 2000, total });
      // The bill alone would not show this: in the kitchen tap's run the other device set the
      // ticket to cooking after the till had served it, and the record must still end as served.
      expect(recordOf("kitchen_ticket", ticketId)?.status).toBe("served");
    });
  });

  test.for(["one", "other"])("two bills merged into each other end as one (%s first)", async (first) => {
    const { one, other, billAfter, orderId } = await shareBill();
    const second = await sendOrder(one.db, { tableId: table("2"), ...BY_WAITER }, PASTOR);
    await settle(one, other);
    await mergeOrderIntoTable(one.db, { sourceOrderId: orderId, targetTableId: table("2"), ...BY_MANAGER });
    await mergeOrderIntoTable(other.db, {
      sourceOrderId: second.orderId,
      targetTableId: table("1"),
      ...BY_MANAGER,
    });

    // Which bill survives may depend on who syncs first, so the pairs are sorted and only the
    // outcome is fixed: one bill cancelled and empty, the other with all 2 + 1 dishes. The second
    // call passes no device, as the first has already synced both.
    const bills = [
      await billAfter(first === "one" ? [one, other] : [other, one]),
      await billAfter([], second.orderId),
    ];
    expect(bills.map(({ status, lines }) => [status, lines.length]).sort()).toEqual([
      ["cancelled", 0],
      ["sent", 3],
    ]);
  });

  test("a takeout whose first product was deleted opens again everywhere with the next", async () => {
    const { one, other, billAfter } = await shareBill();
    const { orderId, lineId } = await takeOrder(one.db, { ...IN_BRANCH, ...BY_WAITER }, PASTOR);
    await updateOrderLineQuantity(one.db, lineId, 0);
    // Syncing here matters beyond the check: both devices and the server now hold the order as
    // cancelled, so the next product has to open it again everywhere and not just where it is
    // added.
    expect((await billAfter([one, other], orderId)).status).toBe("cancelled");
    await takeOrder(one.db, { orderId }, CARNITAS);
    expect(await billAfter([one, other], orderId)).toMatchObject({
      status: "open",
      closed_at: null,
      lines: ["draft"],
    });
  });

  test("an unsent edit of an absorbed bill costs its receiver nothing, however old the merge", async () => {
    const { server, one, other, billAfter, orderId } = await shareBill();
    const target = await sendOrder(one.db, { tableId: table("2"), ...BY_WAITER }, PASTOR);
    await settle(one, other);
    await updateOrderGuestCount(other.db, orderId, 3);
    await mergeOrderIntoTable(one.db, { sourceOrderId: orderId, targetTableId: table("2"), ...BY_MANAGER });
    await applyOrderDiscount(one.db, { orderId: target.orderId, amount: 500, ...BY_MANAGER });
    await settle(one);
    // The merge and the discount are on the server by now. Moving its clock on by an hour makes
    // them old by the time the other device, with its edit still unsent, first hears of them.
    server.organization(DEMO.organizationId).sync.clock += HOUR_MS;
    // A sign-in pulls before anything is pushed.
    await other.pull();
    expect(await billAfter([other, one], target.orderId)).toMatchObject({
      discount: 500,
      lines: ["sent", "sent", "sent"],
    });
  });

  test.for(["waiter", "till"])("a dish sent while the till charges is owed (%s first)", async (first) => {
    const { one: till, other: waiter, billAfter, orderId } = await shareBill();
    await markOrderServed(till.db, orderId);
    await settle(till, waiter);
    // The waiter adds a third dish that the till has not heard of, so the payment below covers the
    // first two. What stays due is exactly the price of that dish, and the tip already taken is
    // kept.
    await sendOrder(waiter.db, { orderId }, PASTOR);
    await pay(till.db, orderId, { tipAmount: 2000, ...BY_MANAGER });

    expect(await billAfter(first === "till" ? [till, waiter] : [waiter, till])).toMatchObject({
      status: "sent",
      closed_at: null,
      tip: 2000,
      balanceDue: (await orderDetails(waiter.db, orderId)).lines[2]?.unitPrice,
      lines: ["served", "served", "sent"],
    });
  });

  test("a paid delivery that a late correction raises can be charged for the rest", async () => {
    const { one: till, other, billAfter, orderId, lineId } = await shareBill("delivery");
    while ((await advanceDeliveryOrder(till.db, orderId)) !== "delivered");
    await pay(till.db, orderId, BY_MANAGER);
    // This device knows neither of the delivery nor of the payment when it raises the dish to 2.
    // The bill then has to open for the difference, and paying just that balance closes it again.
    await correctOrderLine(other.db, { lineId, quantity: 2, ...BY_MANAGER });
    const { status, balanceDue } = await billAfter([till, other]);
    expect(status).toBe("ready_for_payment");
    await pay(till.db, orderId, { amount: balanceDue, ...BY_MANAGER });
    expect((await billAfter([till, other])).status).toBe("paid");
  });

  test("a served dish stays served when a kitchen that missed it marks it ready, until it is recalled", async () => {
    const {
      one: waiter,
      other: kitchen,
      billAfter,
      recordOf,
      orderId,
      ticketId,
      lineId,
    } = await shareBill("takeout");
    const served = { status: "ready_for_payment", lines: ["served", "served"] };
    await markOrderServed(waiter.db, orderId);
    // Ready in the very millisecond of the serving would read as its recall.
    await setTimeout(2);
    await updateKitchenTicketStatus(kitchen.db, ticketId, "ready");
    expect(await billAfter([waiter, kitchen])).toMatchObject(served);

    // The kitchen has learnt of the serving through the sync above, so this recall is a deliberate
    // step back, unlike its late tap. The waiter then edits a copy in which the dishes are still
    // served and syncs first, which must not undo the recall.
    await recallKitchenTicket(kitchen.db, ticketId);
    await updateOrderGuestCount(waiter.db, orderId, 3);
    expect(await billAfter([waiter, kitchen])).toMatchObject({ status: "sent", lines: ["ready", "ready"] });
    expect(recordOf("kitchen_ticket", ticketId)?.status).toBe("ready");

    await updateKitchenTicketStatus(kitchen.db, ticketId, "served");
    expect(await billAfter([kitchen, waiter])).toMatchObject(served);
    // Puts both dishes back to ready, after which only one is served by its own line. The other
    // must stay ready, so serving is kept for each dish and not just for the ticket.
    await recallKitchenTicket(kitchen.db, ticketId);
    await markOrderLineServed(kitchen.db, lineId);
    expect((await billAfter([waiter, kitchen])).lines).toEqual(["served", "ready"]);
  });

  /** What the till does with a dish that has just got ready, and how the kitchen's display then has it. */
  test.for<[string, Service, (till: LocalDatabase, dish: Dish) => Promise<unknown>, string[]]>([
    ["charged is not cooked again", "takeout", (till, { orderId }) => pay(till, orderId, BY_MANAGER), []],
    [
      "corrected stays ready, as corrected",
      "table",
      (till, { lineId }) => correctOrderLine(till, { lineId, modifierIds: [AVOCADO], ...BY_MANAGER }),
      ["1 ready Aguacate"],
    ],
    [
      "ordered again is cooked again",
      "table",
      (till, { lineId }) => correctOrderLine(till, { lineId, quantity: 2, ...BY_MANAGER }),
      ["2 sent Con queso"],
    ],
  ])("a ready dish that is %s", async ([, service, change, shown]) => {
    const { one: till, other: kitchen, billAfter } = await shareBill();
    // The dish goes on a bill of its own, apart from the shared one, whose cards are on the same
    // display. That is why the lines are filtered by order id further down.
    const place = service === "table" ? { tableId: table("2") } : IN_BRANCH;
    const steak = { menuItemId: demoId("item", "Tacos de bistec"), modifierIds: [CHEESE] };
    const dish = await sendOrder(till.db, { ...place, ...BY_WAITER }, steak);
    await settle(till, kitchen);
    await updateKitchenTicketStatus(kitchen.db, dish.ticketId, "ready");
    // Ready in the very millisecond of the serving would read as its recall.
    await setTimeout(2);
    // The till has not synced since the kitchen marked the dish ready, so it changes a copy that
    // is still marked as sent. Kitchen and till then sync in that order.
    await change(till.db, dish);
    await billAfter([kitchen, till], dish.orderId);

    const { tickets } = await loadKdsDashboard(kitchen.db);
    const lines = tickets.flatMap(({ orderId, lines }) => (orderId === dish.orderId ? lines : []));
    expect(
      lines.map(({ quantity, status, modifiers }) => `${quantity} ${status} ${modifiers[0]?.name}`),
    ).toEqual(shown);
  });

  test("a bill opens when it is reopened or its payment annulled, and closes when it is charged again", async () => {
    const { one: till, other, billAfter, orderId } = await shareBill();
    await markOrderServed(till.db, orderId);
    const { paymentId } = await pay(till.db, orderId, { tipAmount: 2000, ...BY_MANAGER });
    // Both amounts are kept from before the reopening. The open bill must come back with the same
    // total, and after the discount with the subtotal less 500.
    const { subtotal, total } = await billAfter([till, other]);
    await reopenPaidOrder(other.db, { orderId, ...BY_MANAGER });
    const open = { status: "ready_for_payment", closed_at: null };
    expect(await billAfter([till, other])).toMatchObject({ ...open, total });

    await cancelOrderPayment(till.db, { paymentId, ...BY_MANAGER });
    await applyOrderDiscount(till.db, { orderId, amount: 500, ...BY_MANAGER });
    expect(await billAfter([till, other])).toMatchObject({ ...open, total: subtotal - 500 });

    // The kitchen's pull brings the paid bill without the payment that replaces the annulled one.
    await pay(till.db, orderId, BY_MANAGER);
    await settle(till);
    // Asks for orders alone, so this device gets the bill as paid while the new payment has yet to
    // reach it. It is also the first to sync below, which must not open the bill again.
    await pullMaterializedRecords(other.db, other.session, { scope: "kds", aggregateTypes: ["order"] });
    expect((await billAfter([other, till])).status).toBe("paid");
  });

  test("a kitchen tap from before a payment does not close the bill that was reopened since", async () => {
    const { one: till, other: kitchen, billAfter, orderId, ticketId } = await shareBill();
    await markOrderServed(till.db, orderId);
    await settle(till, kitchen);
    // Made on a copy that has the bill served but not paid. It reaches the server after both the
    // payment and the reopening, since the till syncs first, and the reopening has to keep the
    // last word.
    await recallKitchenTicket(kitchen.db, ticketId);
    await pay(till.db, orderId, BY_MANAGER);
    await reopenPaidOrder(till.db, { orderId, ...BY_MANAGER });
    expect((await billAfter([till, kitchen])).status).toBe("ready_for_payment");
  });

  test("a takeout paid by card is not left open by a cook's tap that crossed the approval", async () => {
    const { server, one: till, other: kitchen, ...shared } = await shareBill("takeout");
    const { orderId, ticketId, recordOf, billAfter } = shared;
    const order = { type: "order", id: orderId, branchId: DEMO.branchId };
    // Writes an order straight into the server's records, past both devices, to replay an older
    // state at a chosen moment. The default payload is for recordOf, which may find nothing and
    // give undefined.
    const arriveLate = (payload = {}) =>
      putRecord(server.organization(DEMO.organizationId), { ...order, payload });
    const charge = { externalReference: "charge", ...BY_MANAGER };
    await pay(till.db, orderId, { method: "integrated_card", ...charge });
    await settle(till, kitchen);
    await updateKitchenTicketStatus(kitchen.db, ticketId, "ready");
    await kitchen.sync();
    // The order as the cook's tap left it, with the card payment still waiting for approval. This
    // is the state that keeps coming back below.
    const tapped = recordOf("order", orderId);
    await approvePendingIntegratedPayment(till.db, { orderId, ...charge });
    await till.push();

    // The old state lands on the approved order before the till pulls, and what the record then
    // holds is kept as the answer. The old state lands once more before the kitchen syncs, and the
    // answer comes last of all. Whichever of them a device saw last, the bill must end as paid.
    arriveLate(tapped);
    await till.pull();
    const answer = recordOf("order", orderId);
    arriveLate(tapped);
    await kitchen.sync();
    arriveLate(answer);
    expect((await billAfter([till, kitchen])).status).toBe("paid");
  });

  test("a paid bill is not left open by an edit from before its payment", async () => {
    const { one: till, other, billAfter, orderId } = await shareBill("takeout");
    await markOrderServed(till.db, orderId);
    await settle(till, other);
    await pay(till.db, orderId, BY_MANAGER);
    const { closed_at } = (await orderDetails(till.db, orderId)).order;
    // The other device last heard of the bill before it was paid, and its new guest count travels
    // with that open copy. The closing time must remain the till's.
    await updateOrderGuestCount(other.db, orderId, 3);
    expect(await billAfter([till, other])).toMatchObject({ status: "paid", closed_at });
  });

  test("a paid bill is not left open for having come ahead of the payment that replaces an annulled one", async () => {
    const { one: till, other, billAfter, orderId } = await shareBill();
    await markOrderServed(till.db, orderId);
    const { paymentId } = await pay(till.db, orderId, BY_MANAGER);
    await cancelOrderPayment(till.db, { paymentId, ...BY_MANAGER });
    await settle(till, other);
    await pay(till.db, orderId, BY_MANAGER);
    const { closed_at } = (await orderDetails(till.db, orderId)).order;
    // With one event to a batch, the bill and the payment that closes it travel in separate calls.
    // The annulled payment is already known to both devices, so a bill that came without the new
    // one would look unpaid.
    await till.push({ batchSize: 1 });
    await other.sync();
    expect(await billAfter([till, other])).toMatchObject({ status: "paid", closed_at });
  });

  test.for(["approval", "annulment"])(
    "a card payment that one device approves while another annuls it stays annulled (%s first)",
    async (first) => {
      const { one, other, billAfter, orderId } = await shareBill();
      const charge = { externalReference: "charge", ...BY_MANAGER };
      await markOrderServed(one.db, orderId);
      const { paymentId } = await pay(one.db, orderId, { method: "integrated_card", ...charge });
      // Both devices learn of the pending card payment here. Only then can one approve it and the
      // other annul it, each without knowing of the other.
      const { total } = await billAfter([one, other]);

      await approvePendingIntegratedPayment(one.db, { orderId, ...charge });
      await cancelOrderPayment(other.db, { paymentId, ...BY_MANAGER });
      const bill = await billAfter(first === "approval" ? [one, other] : [other, one]);

      expect(bill).toMatchObject({ status: "ready_for_payment", balanceDue: total });
      // Only a server can tell that the sale's refund is missing, and not just on its way.
      const types = plain ? ["sale"] : ["sale", "refund"];
      for (const { db } of [one, other]) {
        expect(await rowsOf(db, "cash_movements")).toMatchObject(
          types.map((type) => ({ type, amount: total })),
        );
      }
    },
  );

  test("a gift card charged on one till, then annulled and charged again on another, is spent once", async () => {
    const { one, other, recordOf, orderId } = await shareBill();
    const [card] = await rowsOf<{ id: string; current_balance: number }>(one.db, "gift_cards");
    const charge = { method: "gift_card", giftCardId: card?.id, amount: 1000, ...BY_MANAGER } as const;
    await markOrderServed(one.db, orderId);
    const { paymentId } = await pay(one.db, orderId, charge);
    await settle(one, other);
    await cancelOrderPayment(other.db, { paymentId, ...BY_MANAGER });
    await settle(other, one);
    await pay(other.db, orderId, charge);
    await settle(other, one);

    // The card gives 1000, gets it back and gives it again, so it ends 1000 below its first
    // balance. Losing the return would leave it 2000 below, and losing the second charge would
    // leave it where it began.
    const balance = (card?.current_balance ?? 0) - 1000;
    expect(recordOf("gift_card", card?.id ?? "")?.currentBalance).toBe(balance);
    expect((await rowsOf(one.db, "gift_cards"))[0]).toMatchObject({ current_balance: balance });
  });

  test.for([
    ["an automatic close", "after"],
    ["an automatic close", "before"],
    ["a later count", "after"],
    ["a later count", "before"],
  ])("a counted close outlasts %s that arrives %s it", async ([rival, arrival]) => {
    const { one: till, other, recordOf, shiftId } = await shareBill();
    // A count of 700 is stored as 70000, so a difference of -30000 means that the shift should
    // have held 100000.
    await closeCashShift(till.db, { shiftId, countedCash: "700", note: "Faltan 300", ...BY_MANAGER });
    const signed = (await rowsOf(till.db, "cash_shifts"))[0];
    // Puts the rival close in a later millisecond than the counted one, so the count has to win
    // although it is the older of the two, whichever device syncs first.
    await setTimeout(2);
    if (rival === "a later count")
      await closeCashShift(other.db, { shiftId, countedCash: "1", ...BY_MANAGER });
    else await autoCloseStaleCashShift(other.db, { shiftId, actorUserId: DEMO_STAFF.manager.id });
    await settle(...(arrival === "after" ? [till, other] : [other, till]));

    expect(recordOf("cash_shift", shiftId)).toMatchObject({ difference: -30000, autoClosed: false });
    for (const { db } of [till, other]) {
      // Compares the whole row and not just the amounts: apart from its sync status, each device
      // must keep the shift exactly as the manager closed it on the till.
      expect(await rowsOf(db, "cash_shifts")).toEqual([{ ...signed, sync_status: "synced" }]);
    }
  });
});

test("a new device leaves a bill paid whose payments were taken on the bills that it absorbed", async () => {
  const { server, one, other, billAfter, orderId } = await shareBillOn(true, "table");
  const absorbed: string[] = [];
  for (const number of ["2", "3"]) {
    absorbed.push((await sendOrder(one.db, { tableId: table(number), ...BY_WAITER }, PASTOR)).orderId);
  }
  for (const id of [orderId, ...absorbed]) await markOrderServed(one.db, id);
  await settle(one, other);
  for (const sourceOrderId of absorbed) {
    await mergeOrderIntoTable(one.db, { sourceOrderId, targetTableId: table("1"), ...BY_MANAGER });
    // The merge is known only to the first device, so the other still takes money on a bill that
    // has been absorbed. Annulling the first payment and charging again leaves each absorbed bill
    // with one payment that counts and one that does not.
    const { paymentId } = await pay(other.db, sourceOrderId, BY_MANAGER);
    await cancelOrderPayment(other.db, { paymentId, ...BY_MANAGER });
    await pay(other.db, sourceOrderId, BY_MANAGER);
  }
  await settle(one, other);
  await pay(one.db, orderId, BY_MANAGER);
  await settle(one, other);

  // The new device syncs first and has no history of its own. It has to work out from the server's
  // records alone that payments on the absorbed bills count towards this one, or it would open the
  // bill again.
  expect((await billAfter([await pairDevice(server, "device_c"), one, other])).status).toBe("paid");
});

test("a device comes to rest with its count against a server that will not take it", async () => {
  const { server, one: till, shiftId } = await shareBillOn(true, "table");
  // Keeps the record of the shift as it was before the close, to be put back on the server in
  // every round.
  const [{ payload: open } = { payload: {} }] = server.records(DEMO.organizationId, "cash_shift");
  await closeCashShift(till.db, { shiftId, countedCash: "700", ...BY_MANAGER });
  // The name goes into the query as it stands, which is what lets a condition follow the table.
  const pushes = () => rowsOf(till.db, "sync_outbox WHERE aggregate_type = 'cash_shift'");
  // Each round puts the open shift back on the server, so that the device pulls a state that
  // contradicts its count and may queue the count again. The result is how many events for the
  // shift the outbox then holds.
  const overruleAndSync = async (times: number) => {
    for (let run = 0; run < times; run += 1) {
      putRecord(server.organization(DEMO.organizationId), {
        type: "cash_shift",
        id: shiftId,
        branchId: DEMO.branchId,
        payload: open,
      });
      await till.pull();
      await till.sync();
    }
    return (await pushes()).length;
  };
  // The left side runs first, so this compares the outbox after 22 rounds with the outbox after
  // 25. Equal numbers mean that the last three rounds queued nothing more: the device has stopped
  // insisting, yet it keeps its own count.
  expect(await overruleAndSync(22)).toBe(await overruleAndSync(3));
  expect(await rowsOf(till.db, "cash_shifts")).toMatchObject([
    { counted_cash: 70000, sync_status: "synced" },
  ]);
});
