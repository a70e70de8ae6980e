/*
 * Runs the table actions against a seeded test database and checks the rows they leave behind:
 * orders, table statuses, kitchen tickets, print jobs and the audit trail. Every test starts with
 * one sent bill at table_1, kept in a shared variable, and the small helpers in each group act on
 * that bill as the waiter unless told otherwise. Refusals are compared by their exact message, so
 * a reworded error breaks these tests. Several tests perform actions in a row on the same data, so
 * the order of their steps matters.
 */
import { beforeEach, describe, expect, it } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import {
  auditTrail,
  createOrderingRestaurant,
  expectRefusal,
  orderDetails,
  printJobs,
  rowsOf,
  seedLinePayment,
  sendOrder,
  tableStatus,
  takeOrder,
} from "#dev/testing/testOrders.ts";
import { updateById } from "#src/store/database/sql.ts";
import { applyOrderDiscount, applyOrderLineDiscount } from "../lines/discounts.ts";
import { mergeOrderIntoTable } from "./mergeOrders.ts";
import { moveOrderToTable } from "./moveOrder.ts";
import { loadTableActionOptions } from "./tableActionReads.ts";
import { transferOrderToWaiter } from "./transferOrder.ts";

const ANOTHER_WAITERS = "Esta cuenta es de otro mesero. Pide el PIN de un gerente.";
const promo = { amount: 1000, reason: "Promo", authorizedByUserId: "user_manager" };

let db: TestDatabase;
let first: Awaited<ReturnType<typeof sendOrder>>;

beforeEach(async () => {
  db = await createOrderingRestaurant();
  // Two guests and a note, so that a merge has something to add to the other bill.
  const where = { tableId: "table_1", guestCount: 2, orderNote: "Cumpleaños" };
  first = await sendOrder(db, where, "item_tacos", "item_beer");
});

/**
 * The table stands in room_salon but belongs to the other branch, so only its branch_id can get it
 * refused.
 */
async function seedOtherBranch(): Promise<void> {
  await seedRows(db, "branches", { id: "branch_norte" });
  await seedRows(db, "dining_tables", {
    id: "table_norte",
    branch_id: "branch_norte",
    room_id: "room_salon",
  });
}

// Spreading promo is a short way to pass the manager as authorizedByUserId.
it.each<[string, () => Promise<unknown>]>([
  ["moved", () => moveOrderToTable(db, { orderId: first.orderId, targetTableId: "table_3", ...promo })],
  [
    "merged",
    () => mergeOrderIntoTable(db, { sourceOrderId: first.orderId, targetTableId: "table_2", ...promo }),
  ],
])("a table whose bill is %s stays taken by its other bill", async (_, leave) => {
  await takeOrder(db, { tableId: "table_2" }, "item_beer");
  // Written straight into the table as a second open bill at table_1, next to the one that leaves.
  await seedRows(db, "orders", { id: "other", table_id: "table_1", status: "ready_for_payment" });
  await leave();
  // With the first bill gone, the remaining one is ready for payment, so the status is neither
  // free nor occupied.
  expect(await tableStatus(db, "table_1")).toBe("bill");
});

describe("moving", () => {
  const move = (targetTableId: string, authorizedByUserId = "user_server") =>
    moveOrderToTable(db, { orderId: first.orderId, targetTableId, authorizedByUserId });

  it("takes the bill and its table's status along", async () => {
    // A status other than plain occupied shows that the new table takes its status from the bill.
    await updateById(db, "orders", first.orderId, { status: "ready_for_payment" });

    await move("table_2");

    expect((await orderDetails(db, first.orderId)).order.table_id).toBe("table_2");
    expect([await tableStatus(db, "table_1"), await tableStatus(db, "table_2")]).toEqual(["free", "bill"]);
    expect(await auditTrail(db)).toMatchObject([
      { action: "order.table.moved", metadata: { fromTableNumber: "1", toTableNumber: "2" } },
    ]);
  });

  // Each move refreshes both tables from their open orders, so a reservation is lost once a party
  // has come and gone. Only disabled survives a refresh.
  it("takes a reserved table and leaves it free, but a disabled one as it is", async () => {
    const statuses = () => Promise.all(["table_1", "table_2", "table_3"].map((id) => tableStatus(db, id)));
    await db.runAsync("UPDATE dining_tables SET status = 'reserved'");
    await updateById(db, "dining_tables", "table_3", { status: "disabled" });

    await move("table_2");
    expect(await statuses()).toEqual(["free", "occupied", "disabled"]);
    // The moves must run one after the other, since each starts from the table where the last one
    // left the bill. Table_3 holds the bill in between and is still disabled afterwards.
    for (const target of ["table_3", "table_1"]) await move(target);
    expect(await statuses()).toEqual(["occupied", "free", "disabled"]);
  });

  it.each([
    ["table_1", "La cuenta ya esta en esa mesa."],
    ["table_2", "Esa mesa ya tiene cuenta abierta. Usa Juntar con otra mesa."],
    ["table_norte", "La mesa destino es de otra sucursal."],
    ["table_gone", "La mesa destino no existe."],
  ])("refuses %s", async (tableId, message) => {
    // Gives table_2 a bill of its own, which is what turns a move there into the advice to merge.
    await takeOrder(db, { tableId: "table_2" }, "item_beer");
    await seedOtherBranch();
    await expectRefusal(db, () => move(tableId), message);
  });

  // Each case overwrites one column of the shared bill, so that a single rule stands between the
  // waiter and the move.
  it.each([
    [{ opened_by_user_id: "user_owner" }, ANOTHER_WAITERS],
    [{ service_type: "takeout" }, "Solo se pueden mover cuentas de mesa."],
    [{ status: "paid" }, "La cuenta ya esta cerrada."],
  ])("refuses a waiter an order that is %j", async (columns, message) => {
    await updateById(db, "orders", first.orderId, columns);
    await expectRefusal(db, () => move("table_2"), message);
  });

  it("refuses a cashier", async () => {
    const message = "Esta acción requiere autorización de Propietario, Administrador, Gerente o Mesero.";
    await expectRefusal(db, () => move("table_2", "user_cashier"), message);
  });
});

describe("merging", () => {
  const merge = (targetTableId: string, authorizedByUserId = "user_server") =>
    mergeOrderIntoTable(db, { sourceOrderId: first.orderId, targetTableId, authorizedByUserId });

  it("hands everything to the other table without reprinting, or does nothing at all", async () => {
    const target = await takeOrder(
      db,
      { tableId: "table_2", guestCount: 3, orderNote: "Ventana" },
      "item_flan",
    );
    // A discount on a line travels with the line, unlike one on the whole order, which blocks a
    // merge.
    await applyOrderLineDiscount(db, { ...promo, lineId: first.lineId });
    // Sets the tip on both orders, so the merged bill must show 500 + 500 = 1000.
    await db.runAsync("UPDATE orders SET tip = 500");
    // Only the job with a printer becomes printed, which leaves one job of each kind for the merge
    // to treat differently.
    await db.runAsync("UPDATE print_jobs SET status = 'printed' WHERE printer_id IS NOT NULL");

    await expectAllOrNothing(db, () => merge("table_2"));

    // Guests add up to 2 + 3 = 5, and the target's note comes before the one that arrives. The
    // flan stays a draft although the order as a whole now counts as sent.
    expect(await orderDetails(db, target.orderId)).toMatchObject({
      order: { status: "sent", guest_count: 5, note: "Ventana\nCumpleaños", tip: 1000, total: 19000 },
      lines: [
        { name: "Tacos", discountAmount: 1000 },
        { name: "Cerveza" },
        { name: "Flan", status: "draft" },
      ],
    });
    // The emptied bill is kept as cancelled and points to the bill that took over its lines, so
    // its id can still be followed.
    expect(await orderDetails(db, first.orderId)).toMatchObject({
      order: { status: "cancelled", merged_into_order_id: target.orderId, tip: 0, total: 0 },
      lines: [],
    });
    const discountOld = () => applyOrderDiscount(db, { ...promo, orderId: first.orderId });
    await expectRefusal(db, discountOld, "La orden ya esta cerrada.");
    expect([await tableStatus(db, "table_1"), await tableStatus(db, "table_2")]).toEqual([
      "free",
      "occupied",
    ]);
    const moved = { order_id: target.orderId };
    expect(await rowsOf(db, "kitchen_tickets")).toMatchObject([moved, moved]);
    // The printed job keeps the order it was printed for, while the other one follows the lines to
    // the target.
    expect(await printJobs(db)).toMatchObject([{ status: "printed", order_id: first.orderId }, moved]);
    // Only the last entry is compared. The two lines counted are the tacos and the beer that
    // moved, not the flan that was already there.
    expect((await auditTrail(db)).at(-1)).toMatchObject({
      action: "order.merged",
      metadata: { lineCount: 2 },
    });
  });

  // Both bills are at table_1 by the time they merge, so their guests are the same party: 3
  // remain, not 2 + 3 = 5.
  it("counts the guests of a table once that two waiters have seated", async () => {
    const other = await takeOrder(db, { tableId: "table_2", guestCount: 3 }, "item_flan");
    // Seats the second bill directly in the database, since a move to a table with an open bill is
    // refused.
    await updateById(db, "orders", other.orderId, { table_id: "table_1" });
    await merge("table_1");
    expect((await orderDetails(db, other.orderId)).order.guest_count).toBe(3);
  });

  it("needs another open bill, the right to both, and no order discount or payment on either", async () => {
    // Table_1 holds nothing but the bill being merged, so there is no second bill to join.
    await expectRefusal(db, () => merge("table_1"), "Elige otra mesa para juntar.");
    await expectRefusal(
      db,
      () => merge("table_2"),
      "Esa mesa no tiene cuenta abierta. Usa Mover a otra mesa.",
    );
    // The waiter owns the source but not the target, and one bill of somebody else is enough for a
    // refusal.
    const target = await takeOrder(db, { tableId: "table_2", openedByUserId: "user_owner" }, "item_flan");
    await expectRefusal(db, () => merge("table_2"), ANOTHER_WAITERS);

    const asManager = () => merge("table_2", "user_manager");
    await applyOrderDiscount(db, { ...promo, orderId: target.orderId });
    // A cancelled payment does not count: the refusal is still about the discount.
    await seedLinePayment(db, first, 100, "cancelled");
    await expectRefusal(db, asManager, "Quita el descuento de la cuenta antes de juntarla.");
    // The discount is still there, yet the message is now about payments, so payments are checked
    // first and a pending one already blocks.
    await seedLinePayment(db, first, 100, "pending_integrated");
    await expectRefusal(db, asManager, "Esta cuenta tiene pagos registrados. No se puede juntar.");
  });
});

it("only a manager transfers a bill, and only to someone who serves tables in its branch", async () => {
  await seedOtherBranch();
  // Leaves the admin with access to the other branch only, so the role fits but the branch does
  // not.
  await db.runAsync("UPDATE user_branch_access SET branch_id = 'branch_norte' WHERE user_id = 'user_admin'");
  // Without any access rows the owner may work in every branch, which makes the owner a valid
  // target below.
  await db.runAsync("DELETE FROM user_branch_access WHERE user_id = 'user_owner'");
  const transfer = (targetUserId: string, authorizedByUserId = "user_manager") =>
    transferOrderToWaiter(db, { orderId: first.orderId, targetUserId, authorizedByUserId });

  // The target is a valid one, so the refusal can only come from who authorizes it.
  const byWaiter = () => transfer("user_owner", "user_server");
  await expectRefusal(db, byWaiter, "Transferir una cuenta requiere el PIN de un gerente.");
  await expectRefusal(db, () => transfer("user_server"), "La cuenta ya es de ese mesero.");
  // The kitchen user fails on the role, the admin on the branch, and both get the same message.
  for (const userId of ["user_kitchen", "user_admin"]) {
    await expectRefusal(db, () => transfer(userId), "Ese usuario no puede atender mesas en esta sucursal.");
  }
  await transfer("user_owner");

  expect((await orderDetails(db, first.orderId)).order.opened_by_user_id).toBe("user_owner");
  expect(await auditTrail(db)).toMatchObject([
    { action: "order.waiter.transferred", metadata: { fromDisplayName: "server", toDisplayName: "owner" } },
  ]);
});

it("offers reserved tables as free, but not disabled ones", async () => {
  await updateById(db, "dining_tables", "table_3", { status: "disabled" });
  await updateById(db, "dining_tables", "table_4", { status: "reserved", number: "10" });

  // Staff come by display name, without kitchen or cashier. Table numbers are compared as text
  // here, so "10" stands before "2", and the disabled table_3 is in neither list.
  expect(await loadTableActionOptions(db)).toMatchObject({
    waiters: [{ role: "admin" }, { role: "manager" }, { role: "owner" }, { role: "server" }],
    freeTables: [{ number: "10", roomName: "Salón" }, { number: "2" }],
    occupiedTables: [{ number: "1", orderId: first.orderId, total: 15000, openedByDisplayName: "server" }],
  });
});
