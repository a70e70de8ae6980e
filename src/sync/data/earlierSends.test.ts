/*
 * Lets two paired devices share one bill and reads the paper of a test printer to see which of
 * them prints a dish that both may have sent. Each table row gives steps that run in order against
 * the bill. After them the device `other` adds carnitas of its own and sends through
 * `leaveOutDishesSentElsewhere`. The paper is read once after that send, and again when both have
 * settled and `one` has printed its late tickets. The two tests at the end join bills around a
 * waiting ticket and around a pull that is still under way.
 */
import { expect, test } from "vitest";
import { BY_MANAGER, CARNITAS, PASTOR, shareBillOn, table } from "#dev/testing/sharedBill.ts";
import { PULL_CALL, settle } from "#dev/testing/syncedDevices.ts";
import { orderDetails, sendOrder, takeOrder } from "#dev/testing/testOrders.ts";
import { connectTestPrinter } from "#dev/testing/testPrinting.ts";
import { printKitchenTickets, sendOrderToKitchenAndPrint } from "#src/orders/data/kitchen/kitchenDispatch.ts";
import { sendOrderToKitchen } from "#src/orders/data/kitchen/sendToKitchen.ts";
import { markOrderServed } from "#src/orders/data/kitchen/serving.ts";
import { updateOrderGuestCount, updateOrderLineQuantity } from "#src/orders/data/orderEdits.ts";
import { mergeOrderIntoTable } from "#src/orders/data/tables/mergeOrders.ts";
import { setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { leaveOutDishesSentElsewhere } from "./earlierSends.ts";

type Step = (bill: Awaited<ReturnType<typeof shareBillOn>>) => unknown;

/**
 * Settling before anyone sends gives both devices the same line. `describeDish` compares ids, so
 * two tacos typed separately would never match.
 */
const typedThere: Step = async ({ one, other, orderId }) => {
  await takeOrder(one.db, { orderId }, PASTOR);
  await settle(one, other);
};
/**
 * Nothing is settled here: each device stores the guest's line by itself, with the same
 * `guestOrderId` and index. It covers the guest branch of `IS_SHARED`, which doesn't wait for a
 * sync.
 */
const takenInByBoth: Step = async ({ one, other, orderId }) => {
  const dish = { menuItemId: PASTOR, guestLine: { guestOrderId: "qr", index: 0 } };
  for (const { db } of [one, other]) await takeOrder(db, { orderId }, dish);
};
const sentThere: Step = ({ one, orderId }) => sendOrderToKitchen(one.db, orderId);
/**
 * The taco reaches the server among the lines of table 2's order, not of `orderId`. That is why
 * the lookup reads the lines of every changed order.
 */
const joinedAndSentThere: Step = async ({ one, orderId }) => {
  const receiving = await sendOrder(one.db, { tableId: table("2") }, CARNITAS);
  await mergeOrderIntoTable(one.db, { sourceOrderId: orderId, targetTableId: table("2"), ...BY_MANAGER });
  await sendOrderToKitchen(one.db, receiving.orderId);
};
const servedThere: Step = ({ one, orderId }) => markOrderServed(one.db, orderId);
const pushed: Step = ({ one }) => one.push();
/**
 * Pushes the order from here with no settle in between, so this device hasn't yet taken in the
 * colleague's send.
 */
const oneMoreGuestHere: Step = async ({ other, orderId }) => {
  await updateOrderGuestCount(other.db, orderId, 3);
  await other.push();
};
const serverFails: Step = ({ server }) => server.faults.fail(PULL_CALL);
/**
 * The taco is the last line at this point, because the carnitas is only added after all steps.
 * With 2 here against 1 there the line stays on this device's ticket; with 1 here against 2 there
 * it takes over the earlier `sentAt` and drops off.
 */
const oneMoreOn =
  (device: "one" | "other"): Step =>
  async ({ [device]: { db }, orderId }) => {
    const taco = (await orderDetails(db, orderId)).lines.at(-1);
    await updateOrderLineQuantity(db, taco?.id ?? "", 2);
  };

const TACO = "1 x Tacos al pastor";
const TWO_TACOS = "2 x Tacos al pastor";
const OWN_DISH = "1 x Tacos de carnitas";

/** What this device prints when it sends a taco with a dish of its own, and then the colleague's late printer. */
test.for<[string, steps: Step[], here: string[], there: string[]]>([
  ["that a colleague has just sent", [typedThere, sentThere, pushed], [OWN_DISH], [TACO]],
  ["that a colleague has sent and served", [typedThere, sentThere, servedThere, pushed], [OWN_DISH], [TACO]],
  [
    "that a colleague has sent with another table's bill",
    [typedThere, joinedAndSentThere, pushed],
    [OWN_DISH],
    [OWN_DISH, TACO],
  ],
  ["that a guest ordered, and a colleague has sent", [takenInByBoth, sentThere, pushed], [OWN_DISH], [TACO]],
  [
    "that a colleague has just sent, before an older copy was pushed from here",
    [typedThere, sentThere, pushed, oneMoreGuestHere],
    [OWN_DISH],
    [TACO],
  ],
  ["that is being sent there", [typedThere, sentThere], [TACO, OWN_DISH], []],
  ["of which the server doesn't tell", [typedThere, sentThere, pushed, serverFails], [TACO, OWN_DISH], []],
  [
    "of which this device wants one more",
    [typedThere, sentThere, pushed, oneMoreOn("other")],
    [TWO_TACOS, OWN_DISH],
    [],
  ],
  [
    "of which a colleague has sent one more",
    [typedThere, oneMoreOn("one"), sentThere, pushed],
    [OWN_DISH],
    [TWO_TACOS],
  ],
])("a taco %s", async ([, steps, here, there]) => {
  const bill = await shareBillOn(true);
  const { one, other, orderId } = bill;
  const printer = await connectTestPrinter(one.db);
  // Both devices now print on the same paper, so a dish printed twice shows up in one list.
  await other.db.runAsync("UPDATE printers SET address = ?", printer.address);
  // Clears what the shared bill left waiting, so that `before` cuts it off and only later tickets
  // count.
  await printKitchenTickets(one.db);
  const before = (await printer.texts()).length;
  // Reads the paper afresh on each call. `match` gives null when nothing fits, hence the empty
  // list.
  const dishes = async () =>
    (await printer.texts())
      .slice(before)
      .join("")
      .match(/^\d x .*/gm) ?? [];

  for (const step of steps) await step(bill);
  await takeOrder(other.db, { orderId }, CARNITAS);
  // `loadChangedOrders` gives up without a session, and then everything would be printed.
  setCurrentBackendSession(other.session);
  const { printing } = await sendOrderToKitchenAndPrint(other.db, orderId, leaveOutDishesSentElsewhere);
  await printing;
  expect(await dishes()).toEqual(here);

  // Only after settling does the colleague's device know whose send counts. In the first row the
  // paper grows from the carnitas alone to carnitas and taco.
  await settle(one, other);
  await printKitchenTickets(one.db);
  expect(await dishes()).toEqual([...here, ...there]);
});

test("a ticket that waits for its printer keeps its dishes when a colleague joins the bill to another", async () => {
  const { one, other, orderId } = await shareBillOn(true);
  await sendOrder(other.db, { tableId: table("2") }, PASTOR);
  await mergeOrderIntoTable(other.db, { sourceOrderId: orderId, targetTableId: table("2"), ...BY_MANAGER });
  await settle(other, one);

  // The printer is connected only after the join has arrived, so the ticket must find its dishes
  // although their bill has been joined to another.
  const printer = await connectTestPrinter(one.db);
  await printKitchenTickets(one.db);
  expect((await printer.texts()).join("").match(/^\d x .*/gm)).toEqual([TACO, OWN_DISH]);
});

test("dishes sent just as the news comes in that a colleague has joined their bill to another are printed", async () => {
  const { server, one, other, orderId } = await shareBillOn(true);
  await takeOrder(one.db, { orderId }, PASTOR);
  await sendOrder(one.db, { tableId: table("2") }, CARNITAS);
  await settle(one, other);
  const printer = await connectTestPrinter(other.db);
  await mergeOrderIntoTable(one.db, { sourceOrderId: orderId, targetTableId: table("2"), ...BY_MANAGER });
  await one.push();

  // The reply is held before the sync starts. Once `reached` resolves the request is out, and the
  // send falls between the question and the news of the join.
  const pull = server.faults.holdReply(PULL_CALL);
  const syncing = other.sync();
  await pull.reached;
  const { printing } = await sendOrderToKitchenAndPrint(other.db, orderId, leaveOutDishesSentElsewhere);
  pull.release();
  await Promise.all([syncing, printing]);
  expect((await printer.texts()).join("").match(/^\d x .*/gm)).toEqual([TACO]);
});
