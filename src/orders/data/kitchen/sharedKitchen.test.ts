/*
 * Runs a kitchen display and a second device against one demo server, each with a database of its
 * own, and checks what both show once their changes have crossed. A test changes one or both
 * databases, exchanges the changes by settling, pushing or a scoped pull, and then reads the
 * displays again. Between two exchanges a device acts on its own copy alone, so moving an exchange
 * changes what a test proves. The serving, payment and correction tests watch which dishes a cook
 * still sees, while the combo test watches the quantities inside a line.
 */
import { describe, expect, test } from "vitest";
import { DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { shareBillOn } from "#dev/testing/sharedBill.ts";
import { pairDevice, type SyncedDevice, settle, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { orderDetails, sendOrder } from "#dev/testing/testOrders.ts";
import { registerOrderPayment } from "#src/checkout/data/payments/registerPayment.ts";
import { HOUR_MS } from "#src/lib/dates.ts";
import { updateById } from "#src/store/database/sql.ts";
import { pullMaterializedRecords } from "#src/sync/data/materializedPull.ts";
import { KITCHEN_PULL } from "../../screens/kitchen/kdsRealtime.ts";
import { correctOrderLine } from "../lines/lineCorrection.ts";
import { updateOrderGuestCount } from "../orderEdits.ts";
import { loadKdsDashboard, loadKdsTickets } from "./kdsQueries.ts";
import { markKitchenTicketLineReady, updateKitchenTicketStatus } from "./kitchenTickets.ts";
import { markOrderServed } from "./serving.ts";

const BY_WAITER = { openedByUserId: DEMO_STAFF.server.id };
const BY_MANAGER = { authorizedByUserId: DEMO_STAFF.manager.id, reason: "Prueba" };
/**
 * The ids come in the order of the names. The empty defaults keep both constants plain strings
 * where TypeScript counts an array element as possibly undefined.
 */
const [PASTOR = "", CARNITAS = ""] = ["Tacos al pastor", "Tacos de carnitas"].map((name) =>
  demoId("item", name),
);

/**
 * Gives a text for each dish, such as "1 Tacos al pastor". A ticket without lines adds nothing, so
 * an empty list does not prove that no ticket is left.
 */
async function dishesOn({ db }: SyncedDevice): Promise<string[]> {
  const tickets = await loadKdsTickets(db);
  return tickets.flatMap(({ lines }) => lines.map((line) => `${line.quantity} ${line.kitchenName}`));
}

describe.each([false, true])("with a kitchen that hears of a change late (plain server: %s)", (plain) => {
  // Settles before it returns, so that both devices start from the same ticket with one dish, and
  // a test decides for itself when they next hear of each other.
  async function openBill() {
    const server = await startDemoServer({ plain, verbatimEcho: plain });
    const [waiter, kitchen] = [await pairDevice(server, "device_a"), await pairDevice(server, "device_b")];
    const order = await sendOrder(waiter.db, { tableId: demoId("table", "1"), ...BY_WAITER }, PASTOR);
    await settle(waiter, kitchen);
    return { waiter, kitchen, ...order };
  }

  test("a correction that crosses the serving is on every display, and can be cooked", async () => {
    const { waiter, kitchen, orderId, lineId, ticketId } = await openBill();
    await correctOrderLine(waiter.db, { ...BY_MANAGER, lineId, quantity: 3 });
    // The kitchen has not settled since the correction: it serves the one taco that it knows of,
    // while the waiter's copy already asks for three.
    await updateKitchenTicketStatus(kitchen.db, ticketId, "served");
    await settle(waiter, kitchen);

    const dish = "3 Tacos al pastor";
    expect([await dishesOn(waiter), await dishesOn(kitchen)]).toEqual([[dish], [dish]]);
    // The ticket must not be listed as finished as well, although the kitchen did serve it before
    // the correction arrived.
    expect((await loadKdsDashboard(kitchen.db)).recallTickets).toEqual([]);
    // The ids from before the correction must still reach the dish, for the cook goes on with the
    // same ticket.
    expect(await markKitchenTicketLineReady(kitchen.db, ticketId, lineId)).toMatchObject({ status: "ready" });
    await updateKitchenTicketStatus(kitchen.db, ticketId, "served");
    await settle(waiter, kitchen);
    expect((await orderDetails(waiter.db, orderId)).lines).toMatchObject([{ status: "served", quantity: 3 }]);
    expect([await dishesOn(waiter), await dishesOn(kitchen)]).toEqual([[], []]);
  });

  test("a takeout that is paid before it is cooked stays on the kitchen's display until a cook marks it", async () => {
    const { one: till, other: kitchen, orderId, ticketId, lineIds } = await shareBillOn(plain, "takeout");
    const [pastor = ""] = lineIds;
    // Writes a dashboard as the status of each ticket followed by those of its lines, then
    // "recall" for each ticket that can be called back. The later hour is only handed to the
    // query, so looking ahead changes no data.
    const display = async ({ db }: SyncedDevice, hoursLater = 0) => {
      const now = new Date(Date.now() + hoursLater * HOUR_MS).toISOString();
      const { tickets, recallTickets } = await loadKdsDashboard(db, now);
      const shown = tickets.flatMap(({ status, lines }) => [status, ...lines.map(({ status }) => status)]);
      return [...shown, ...recallTickets.map(() => "recall")].join(" ");
    };
    // Two friends pay a dish each.
    for (const share of [{ lineIds: [pastor], amount: 8500 }, {}]) {
      // The first round pays for one dish by its line id. The second names neither lines nor
      // amount and pays for the rest, which leaves the order paid. The display must read the same
      // after both.
      await registerOrderPayment(till.db, { orderId, method: "cash", ...share, ...BY_MANAGER });
      await settle(till);
      // The kitchen takes the payment in through the pull that its own screen uses, not through a
      // full settle.
      await pullMaterializedRecords(kitchen.db, kitchen.session, KITCHEN_PULL);
      expect([await display(till), await display(kitchen)]).toEqual(Array(2).fill("new sent sent"));
    }
    // Three hours on, the ticket has left the display unmarked and waits among those to recall.
    expect(await display(kitchen, 3)).toBe("recall");
    // The ticket list, unlike the dashboard, shows no dish that is already paid for.
    expect(await dishesOn(kitchen)).toEqual([]);

    await updateKitchenTicketStatus(kitchen.db, ticketId, "cooking");
    expect(await display(kitchen)).toBe("cooking in_preparation in_preparation");
    // What is ready keeps its place, or the cook's next tap would find another dish there.
    await markKitchenTicketLineReady(kitchen.db, ticketId, pastor);
    // Payment has already counted the dish as served, so once it is marked ready it reads "served"
    // and not "ready".
    expect(await display(kitchen)).toBe("cooking served in_preparation");
    // The till's copy, which lacks the marks, arrives once more before they leave.
    await updateById(till.db, "orders", orderId, { note: "Sin bolsa", sync_status: "pending" });
    await till.push();
    await settle(kitchen, till);
    expect([await display(till), await display(kitchen)]).toEqual(
      Array(2).fill("cooking served in_preparation"),
    );

    // Readiness ends the work on a ticket that is paid for: it moves to recall on both devices
    // without a separate serving.
    await updateKitchenTicketStatus(kitchen.db, ticketId, "ready");
    await settle(kitchen, till);
    expect([await display(till), await display(kitchen)]).toEqual(["recall", "recall"]);
    const { order, lines } = await orderDetails(till.db, orderId);
    expect([order.status, ...lines.map(({ status }) => status)]).toEqual(["paid", "served", "served"]);
  });

  test.each(["till", "kitchen"])(
    "a takeout that is paid as a cook begins it stays begun (%s first)",
    async (first) => {
      const { server, one: till, other: kitchen, orderId, ticketId } = await shareBillOn(plain, "takeout");
      // This device makes no change of its own, so its display shows what the server made of the
      // other two.
      const pass = await pairDevice(server, "device_c");
      await updateKitchenTicketStatus(kitchen.db, ticketId, "cooking");
      await registerOrderPayment(till.db, { orderId, method: "cash", ...BY_MANAGER });
      const devices = first === "till" ? [till, kitchen] : [kitchen, till];
      // Both pushes come before the settling, so each device sends its change without having heard
      // of the other's, and the row's name tells whose arrives first.
      for (const { push } of devices) await push();
      await settle(pass, ...devices);
      for (const { db } of [pass, ...devices]) {
        // The array must match in length too, so a second ticket would fail the test as surely as
        // a wrong status.
        expect((await loadKdsDashboard(db)).tickets).toMatchObject([{ status: "cooking" }]);
      }
    },
  );

  test("a combo holds as many of a dish as it includes, however often it travels", async () => {
    const { waiter, kitchen } = await openBill();
    const threeTacos = demoId("option", "Combo taquero Tacos al pastor");
    await updateById(waiter.db, "menu_combo_options", threeTacos, { included_quantity: 3 });
    const comboSelections = [
      { groupId: demoId("combo", "Combo taquero Tacos"), optionId: threeTacos },
      {
        groupId: demoId("combo", "Combo taquero Bebida"),
        optionId: demoId("option", "Combo taquero Refresco"),
      },
    ];
    const combo = { menuItemId: demoId("item", "Combo taquero"), comboSelections };
    const { orderId } = await sendOrder(waiter.db, { tableId: demoId("table", "2"), ...BY_WAITER }, combo);
    const unitsOn = async ({ db }: SyncedDevice) =>
      (await orderDetails(db, orderId)).lines.flatMap((line) =>
        line.comboComponents.map(({ quantity }) => quantity),
      );
    expect(await unitsOn(waiter)).toEqual([3, 1]);
    // Each device in turn receives the order, edits it and so sends it on again. Were the included
    // count applied anew on the way, the 3 tacos would become 9.
    for (const { db } of [waiter, kitchen]) {
      await settle(waiter, kitchen);
      await updateOrderGuestCount(db, orderId, 5);
    }
    await settle(waiter, kitchen);
    expect([await unitsOn(waiter), await unitsOn(kitchen)]).toEqual([
      [3, 1],
      [3, 1],
    ]);
  });

  test("a device that has a dish's ticket and not yet the dish takes it off no display", async () => {
    const { waiter, kitchen, orderId } = await openBill();
    await sendOrder(waiter.db, { orderId }, CARNITAS);
    await waiter.push();
    // A page of the pull may end between the two.
    const { db, session } = kitchen;
    // Leaves the kitchen with a second ticket that has no lines in its database.
    await pullMaterializedRecords(db, session, { scope: "kds", aggregateTypes: ["kitchen_ticket"] });
    // Serves the pastor, the only line the kitchen holds. The carnitas ticket has no line in the
    // kitchen either, and would be closed with it if serveFinishedTickets did not also ask for at
    // least one served line.
    await markOrderServed(kitchen.db, orderId);
    await settle(kitchen, waiter);
    const dish = "1 Tacos de carnitas";
    expect([await dishesOn(waiter), await dishesOn(kitchen)]).toEqual([[dish], [dish]]);
  });
});
