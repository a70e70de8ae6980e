/*
 * Runs cancellations and corrections of order lines against a test database and checks the traces
 * they leave: lines, totals, adjustments, tickets, print jobs, stock and audit entries. Each case
 * takes or sends an order, changes the menu or the order where needed, and then calls the code
 * under test. Amounts follow from the seeded prices: tacos cost 10000, cheese adds 1500, salsa
 * adds nothing, and the small and large soups cost 6000 and 8000. Refusals are checked by their
 * exact message.
 */
import { beforeEach, describe, expect, it } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import {
  auditTrail,
  COMBO_WITH_BEER,
  createOrderingRestaurant,
  expectNoChange,
  expectRefusal,
  orderDetails,
  printJobs,
  rowsOf,
  seedLinePayment,
  sendOrder,
  stockOf,
  TACOS_WITH_CHEESE,
  tableStatus,
  takeOrder,
} from "#dev/testing/testOrders.ts";
import { updateById } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { changesInDraft, startCorrectionDraft } from "../../rules/order/correctionDraft.ts";
import { loadKdsDashboard, loadKdsTickets } from "../kitchen/kdsQueries.ts";
import { updateKitchenTicketStatus } from "../kitchen/kitchenTickets.ts";
import { sendOrderToKitchen } from "../kitchen/sendToKitchen.ts";
import { markOrderLineServed, markOrderServed } from "../kitchen/serving.ts";
import { cancelOrderLineWithReason } from "./lineCancellation.ts";
import { correctOrderLine } from "./lineCorrection.ts";
import { loadLineCorrectionOptions } from "./lineCorrectionOptions.ts";

const NEEDS_MANAGER = "Esta acción requiere autorización de Propietario, Administrador o Gerente.";
/**
 * The blanks around the reason are deliberate: the expectations below read "Error", so they fail
 * if the reason is stored untrimmed.
 */
const byManager = { reason: " Error ", authorizedByUserId: "user_manager" };
const byWaiter = { reason: "Error", authorizedByUserId: "user_server" };

let db: TestDatabase;

// A new restaurant for each test lets the cases rely on full stock and on positions in the list of
// print jobs, and lets them change the menu freely.
beforeEach(async () => {
  db = await createOrderingRestaurant();
});

describe("cancelling a line", () => {
  it("tells the kitchen, keeps the amount, and frees a table left with nothing", async () => {
    const tacos = { ...TACOS_WITH_CHEESE, quantity: 2, notes: "dorados" };
    const { orderId, lineId } = await sendOrder(db, { tableId: "table_1" }, tacos);
    // Kept as a function because it runs twice: once to cancel, and once more on the line that is
    // already cancelled.
    const cancel = () => cancelOrderLineWithReason(db, { ...byManager, lineId, wasPrepared: false });

    await expectAllOrNothing(db, cancel);

    expect(await orderDetails(db, orderId)).toMatchObject({
      order: { status: "cancelled", total: 0 },
      lines: [{ status: "cancelled", cancelReason: "Error", discountAmount: 0 }],
    });
    expect(await tableStatus(db, "table_1")).toBe("free");
    // Tacos with cheese cost 10000 + 1500 = 11500, and two of them make 23000. The amount survives
    // in the adjustment although the order's total falls to 0.
    expect(await rowsOf(db, "order_adjustments")).toMatchObject([{ type: "cancel", amount: 23000 }]);
    const cancellation = {
      orderLineId: lineId,
      quantity: 2,
      name: "Tacos",
      notes: "dorados",
      modifiers: ["Queso"],
    };
    // Job 0 is the ticket printed on sending, so the cancellation notice is job 1.
    expect((await printJobs(db))[1]).toMatchObject({
      printer_id: "printer_kitchen",
      payload: { cancellation },
    });
    expect(await auditTrail(db)).toMatchObject([
      {
        action: "order.line.cancelled",
        reason: "Error",
        metadata: { orderId, amount: 23000, product: "Tacos" },
      },
    ]);
    // The second call meets a cancelled line and returns before its first write.
    await expectNoChange(db, cancel);
  });

  // Two rows contradict the report on purpose: a draft reported as prepared consumes nothing, and
  // a served line reported as not prepared still consumes. The two sent rows differ in the report
  // alone.
  it.each([
    { stage: "draft", reported: true, consumed: false, notices: 0 },
    { stage: "sent", reported: false, consumed: false, notices: 1 },
    { stage: "sent", reported: true, consumed: true, notices: 1 },
    { stage: "served", reported: false, consumed: true, notices: 0 },
  ])(
    "$stage, reported prepared $reported: consumes $consumed",
    async ({ stage, reported, consumed, notices }) => {
      const { orderId, lineId } = await takeOrder(db, {}, "item_tacos");
      if (stage !== "draft") await sendOrderToKitchen(db, orderId);
      const [ticket] = await rowsOf<{ id: string }>(db, "kitchen_tickets");
      // A draft has no ticket, hence the test for one before it is served.
      if (ticket && stage === "served") await updateKitchenTicketStatus(db, ticket.id, "served");
      // Sending has printed its own ticket. With that job gone, the count below covers the
      // cancellation's notice alone.
      await db.runAsync("DELETE FROM print_jobs");

      await cancelOrderLineWithReason(db, { ...byManager, lineId, wasPrepared: reported });

      // One order of tacos takes 0.25 of the meat, so 10 becomes 9.75.
      expect(await stockOf(db, "ing_meat")).toBe(consumed ? 9.75 : 10);
      expect(await auditTrail(db)).toMatchObject([{ metadata: { wasPrepared: consumed } }]);
      expect(await printJobs(db)).toHaveLength(notices);
    },
  );

  // The obstacles pile up on one order, so the sequence of the steps also tests which check speaks
  // first.
  it("needs a reason, a manager, an unpaid line and an unpaid order", async () => {
    const order = await sendOrder(db, {}, "item_tacos");
    const cancel = (by: typeof byManager) => () =>
      cancelOrderLineWithReason(db, { ...by, lineId: order.lineId, wasPrepared: false });

    await expectRefusal(db, cancel({ ...byManager, reason: " " }), "Captura el motivo de la cancelacion.");
    // The waiter is refused while the line is still unpaid, so the role alone is the cause.
    await expectRefusal(db, cancel(byWaiter), NEEDS_MANAGER);
    await seedLinePayment(db, order, 1);
    await expectRefusal(db, cancel(byManager), "No se puede cancelar una línea con pagos aplicados.");
    // The line's payment is still there, but the order is checked before its line, so the message
    // changes to that of the closed order.
    await updateById(db, "orders", order.orderId, { status: "paid" });
    await expectRefusal(db, cancel(byManager), "La orden ya esta cerrada.");
  });
});

describe("correcting a line", () => {
  // Covers both halves of a correction at once: other modifiers for the dish that is out, and two
  // more dishes that the kitchen still has to make.
  it("changes a dish that is out in place, and sends more of it as a line of its own, or does nothing at all", async () => {
    const { orderId, lineId, ticketIds } = await sendOrder(db, {}, TACOS_WITH_CHEESE, "item_beer");
    // Tacos and beer go to separate tickets. Both are made ready, so that the beer's ticket can
    // show that a correction reopens just the ticket of the corrected line.
    for (const ticketId of ticketIds) await updateKitchenTicketStatus(db, ticketId, "ready");
    // The fraction is dropped, so 3.9 counts as 3.
    const correction = { ...byManager, lineId, quantity: 3.9, modifierIds: ["mod_salsa"] };

    const result = await expectAllOrNothing(db, () => correctOrderLine(db, correction));

    // The summary for the caller speaks of the whole change, 1 to 3, although no single line ends
    // up with 3.
    const summary = "cantidad 1 -> 3 | + Salsa | - Queso";
    expect(result).toEqual({ revision: 1, summary, requiresKitchenReprint: true });
    const tacos = { name: "Tacos", unitPrice: 10000, modifiers: [{ name: "Salsa" }] };
    // Three tacos at 10000 and a beer at 5000 make 35000. The corrected line keeps its quantity of
    // 1 and its status, and the other 2 stand in a line of their own.
    expect(await orderDetails(db, orderId)).toMatchObject({
      order: { total: 35000 },
      lines: [
        { ...tacos, status: "ready", quantity: 1 },
        { status: "ready" },
        { ...tacos, status: "sent", quantity: 2 },
      ],
    });
    // The tacos' first ticket goes back to cooking for the change of salsa, the beer's stays
    // ready, and the two extra tacos get a new ticket.
    expect(await rowsOf(db, "kitchen_tickets")).toMatchObject([
      { status: "cooking", ready_at: null, recalled_at: expect.any(String) },
      { status: "ready" },
      { status: "new" },
    ]);
    // The notice leaves out the quantity, because the line it speaks of still holds 1. The extra
    // dishes reach the kitchen through their own ticket.
    const correctionOfLine = { orderLineId: lineId, summary: "+ Salsa | - Queso", reason: "Error" };
    // The first two jobs are the tickets printed when the order was sent.
    expect((await printJobs(db)).slice(2)).toMatchObject([
      { payload: { preparationAreaId: "area_kitchen", correction: correctionOfLine } },
      { payload: { preparationAreaId: "area_kitchen", course: "main" } },
    ]);
    // The audit entry keeps the old price with cheese, 11500, and the full quantity of 3 rather
    // than the 1 left in the line.
    const metadata = { change: summary, beforeUnitPrice: 11500, beforeModifiers: "Queso", afterQuantity: 3 };
    expect(await auditTrail(db)).toMatchObject([{ action: "order.line.corrected", metadata }]);
  });

  it("takes today's price, and lets a dish that is sold out only be reduced", async () => {
    const { orderId, lineId } = await sendOrder(db, {}, { ...TACOS_WITH_CHEESE, quantity: 4 });
    const correct = (change: object) => correctOrderLine(db, { ...byManager, lineId, ...change });
    const sold = async () =>
      (await orderDetails(db, orderId)).lines.map(({ quantity, unitPrice }) => [quantity, unitPrice]);
    // The new price applies even to a mere reduction while the dish is on sale: 12000 + 1500 =
    // 13500.
    await updateById(db, "menu_items", "item_tacos", { price: 12000 });
    await correct({ quantity: 3 });
    expect(await sold()).toEqual([[3, 13500]]);

    const soldOut = "El producto no existe o esta inactivo.";
    // The cheese is withdrawn along with the dish, yet the later reductions keep it and its price.
    await updateById(db, "modifiers", "mod_cheese", { active: 0 });
    // The price of 99000 is a trap: if a correction took the price of an inactive dish, the last
    // expectation would show it.
    await updateById(db, "menu_items", "item_tacos", { active: 0, price: 99000 });
    await expectRefusal(db, () => correct({ quantity: 4 }), soldOut);
    // The quantity goes down here too, but naming modifiers makes it more than a reduction, so the
    // dish has to be on sale.
    await expectRefusal(db, () => correct({ quantity: 2, modifierIds: [] }), soldOut);
    await correct({ quantity: 2 });
    // Deleting the dish goes further than making it inactive. The line then has no product to look
    // up and lives on its own columns.
    await withLocalTransaction(db, (tx) => tx.runAsync("DELETE FROM menu_items WHERE id = 'item_tacos'"));
    await correct({ quantity: 1 });
    expect(await sold()).toEqual([[1, 13500]]);
  });

  it("leaves what a colleague has corrected since the waiter opened the sheet", async () => {
    const { orderId, lineId } = await sendOrder(db, {}, TACOS_WITH_CHEESE);
    // The options are read once, before either save, so the second save works from a sheet that
    // still shows a quantity of 1.
    const options = await loadLineCorrectionOptions(db, lineId);
    const save = (change: object) =>
      correctOrderLine(db, {
        ...changesInDraft(options, { ...startCorrectionDraft(options), ...change }),
        ...byManager,
        lineId,
      });

    await save({ quantity: 2 });
    // The draft differs from its sheet in the modifiers alone, so no quantity is passed on and the
    // 2 from the first save stands. Sending the whole draft would have set it back to 1.
    await save({ modifierIds: ["mod_salsa"] });

    expect((await orderDetails(db, orderId)).lines).toMatchObject([
      { quantity: 2, modifiers: [{ name: "Salsa" }] },
    ]);
  });

  it("lets a waiter change an unsent line to another size, with no notice", async () => {
    const { orderId, lineId } = await takeOrder(db, {}, "item_soup_small");
    // The two sizes now spell their group in different letter case, and they still have to be
    // offered as sizes of one dish.
    await db.runAsync(
      "UPDATE menu_items SET variant_group_id = UPPER(variant_group_id) WHERE id = 'item_soup_large'",
    );
    expect(await loadLineCorrectionOptions(db, lineId)).toMatchObject({
      blockedReason: "",
      requiresAuthorization: false,
      variants: [
        { label: "Chica", current: true },
        { label: "Grande", price: 8000, current: false },
      ],
    });

    // The line is still a draft, so a waiter may do this without a manager, and the result asks
    // for no reprint.
    const result = await correctOrderLine(db, { ...byWaiter, lineId, menuItemId: "item_soup_large" });

    expect(result).toEqual({
      revision: 1,
      summary: "Sopa chica -> Sopa grande",
      requiresKitchenReprint: false,
    });
    expect(await orderDetails(db, orderId)).toMatchObject({
      order: { total: 8000 },
      lines: [{ menuItemId: "item_soup_large", kitchenName: "Sopa grande" }],
    });
    // An empty list shows that the change stayed out of the kitchen.
    expect(await printJobs(db)).toEqual([]);
  });

  it("tells sizes that share one name apart by their labels, or else by their prices", async () => {
    // Both sizes are renamed before the order is taken, so the line itself carries the shared
    // name. The labels still differ at this point.
    await db.runAsync(
      "UPDATE menu_items SET name = 'Sopa', kitchen_name = 'Sopa' WHERE id LIKE 'item_soup_%'",
    );
    const { orderId, lineId } = await sendOrder(db, {}, "item_soup_small");
    const result = await correctOrderLine(db, { ...byManager, lineId, menuItemId: "item_soup_large" });
    expect(result).toMatchObject({ summary: "Sopa Chica -> Sopa Grande", requiresKitchenReprint: true });
    expect(await orderDetails(db, orderId)).toMatchObject({ order: { total: 8000 } });

    // With equal labels too, the price is what remains to tell the sizes apart: 8000 reads as $80
    // and 6000 as $60.
    await db.runAsync("UPDATE menu_items SET variant_label = '' WHERE id LIKE 'item_soup_%'");
    const back = await correctOrderLine(db, { ...byManager, lineId, menuItemId: "item_soup_small" });
    expect(back).toMatchObject({ summary: "Sopa $80 -> Sopa $60" });
    expect(await orderDetails(db, orderId)).toMatchObject({ order: { total: 6000 } });
  });

  // An empty label and a shared one are equally useless to choose by, so both cases expect the
  // names instead.
  it.each(["", "Copa"])("offers sizes that are all labelled '%s' by their names", async (label) => {
    const { lineId } = await takeOrder(db, {}, "item_soup_small");
    await db.runAsync("UPDATE menu_items SET variant_label = ? WHERE id LIKE 'item_soup_%'", label);
    const { variants } = await loadLineCorrectionOptions(db, lineId);
    // Sorting keeps the order in which the sizes are offered out of the test.
    expect(variants.map((variant) => variant.label).sort()).toEqual(["Sopa chica", "Sopa grande"]);
  });

  // A second group offers another "Queso" at 1000, so the line holds two choices that differ in
  // group and price but not in name.
  it("tells choices that share one name apart by their groups", async () => {
    const group = {
      id: "group_double",
      menu_item_id: "item_tacos",
      name: "Doble",
      max_selected: 1,
      active: 1,
    };
    await seedRows(db, "modifier_groups", group);
    const cheese = { modifier_group_id: group.id, name: "Queso", price_delta: 1000, active: 1 };
    await seedRows(db, "modifiers", { ...cheese, id: "mod_double" });
    const tacos = { menuItemId: "item_tacos", modifierIds: ["mod_cheese", "mod_double"] };
    const { orderId, lineId } = await sendOrder(db, {}, tacos);

    // Both cheeses cost 10000 + 1500 + 1000 = 12500. Taking off the double one leaves 11500, which
    // proves that the right one of the two went.
    const result = await correctOrderLine(db, { ...byManager, lineId, modifierIds: ["mod_cheese"] });

    expect(result).toMatchObject({ summary: "- Doble: Queso", requiresKitchenReprint: true });
    expect(await orderDetails(db, orderId)).toMatchObject({ order: { total: 11500 } });
  });

  it("refuses the choices that a new size lacks", async () => {
    // Each size gets its own group and choice. Names match across the sizes but ids do not, so a
    // choice made for one size is foreign to the other.
    for (const size of ["small", "large"]) {
      const group = {
        id: `broth_${size}`,
        menu_item_id: `item_soup_${size}`,
        name: "Caldo",
        max_selected: 1,
      };
      await seedRows(db, "modifier_groups", { ...group, active: 1 });
      await seedRows(db, "modifiers", {
        id: `red_${size}`,
        modifier_group_id: group.id,
        name: "Rojo",
        active: 1,
      });
    }
    const redSoup = { menuItemId: "item_soup_small", modifierIds: ["red_small"] };
    const { orderId, lineId } = await sendOrder(db, {}, redSoup);
    const toLarge = { ...byManager, lineId, menuItemId: "item_soup_large" };
    // No modifiers are passed, so the line's own choice is carried along. It is still on the menu
    // for the small soup, so it is not dropped silently but refused for the large one.
    await expectRefusal(
      db,
      () => correctOrderLine(db, toLarge),
      "Uno o mas modificadores no existen o no pertenecen al producto.",
    );
    // An empty list is a decision to go without, unlike leaving the field out.
    await correctOrderLine(db, { ...toLarge, modifierIds: [] });
    expect((await orderDetails(db, orderId)).lines).toMatchObject([{ unitPrice: 8000, modifiers: [] }]);
  });

  it("takes another size without the extras that have run out, but no more of the same", async () => {
    const group = { id: "extras", menu_item_id: "item_soup_small", max_selected: 2, active: 1 };
    await seedRows(db, "modifier_groups", group);
    const names = ["Queso", "Aguacate"];
    const extras = names.map((name) => ({ id: name, modifier_group_id: group.id, name, active: 1 }));
    await seedRows(db, "modifiers", ...extras);
    const soups = { menuItemId: "item_soup_small", quantity: 2, modifierIds: names };
    const { lineId } = await sendOrder(db, {}, soups);
    const correct = (change: object) => correctOrderLine(db, { ...byManager, lineId, ...change });
    // Both extras run out after the soup was sent, so the line holds choices that the menu no
    // longer offers.
    await db.runAsync("UPDATE modifiers SET active = 0");

    const apart = "Ya no está en el menú: Queso y Aguacate. Agrega aparte el platillo nuevo.";
    // One more of the same would need extras that are gone, so the waiter is told to add the new
    // dish apart.
    await expectRefusal(db, () => correct({ quantity: 3 }), apart);
    // Going from 2 to 1 asks nothing new of the kitchen, so the missing extras do not matter.
    await correct({ quantity: 1 });
    // Another size drops the missing extras by itself, and the summary names them so that the loss
    // is visible.
    expect(await correct({ menuItemId: "item_soup_large" })).toMatchObject({
      summary: "Sopa chica -> Sopa grande | - Queso, Aguacate",
    });
  });

  it("never takes a sent dish off its ticket, wherever the menu now makes it", async () => {
    const { lineId } = await sendOrder(db, {}, "item_soup_small");
    const toLarge = { ...byManager, lineId, menuItemId: "item_soup_large" };
    const atBar = { station: "bar", preparation_area_id: "area_bar" };
    // Just the large soup moves to the bar, so the two sizes are now made in different places and
    // count as different dishes.
    await updateById(db, "menu_items", "item_soup_large", atBar);
    await expectRefusal(
      db,
      () => correctOrderLine(db, toLarge),
      "Es otro platillo. Cancela la linea y captura el nuevo.",
    );

    // With both sizes at the bar the change is allowed again, although the line's ticket still
    // hangs in the kitchen.
    await updateById(db, "menu_items", "item_soup_small", atBar);
    // The soup is sent but not out yet, so its quantity rises in the same line instead of opening
    // a second one.
    await correctOrderLine(db, { ...toLarge, quantity: 2 });

    const soup = { kitchenName: "Sopa grande", quantity: 2 };
    // A single kitchen ticket with the new name and quantity shows that the line kept its station
    // when it took over the other columns of the large soup.
    expect(await loadKdsTickets(db)).toMatchObject([{ station: "kitchen", lines: [soup] }]);
    expect((await printJobs(db)).at(-1)).toMatchObject({ printer_id: "printer_kitchen" });
  });

  // The counterpart of the sent line above: a draft is on no ticket yet, so it follows the menu to
  // the new area.
  it("sends an unsent dish to wherever its new size is made", async () => {
    const { orderId, lineId } = await takeOrder(db, {}, "item_soup_small");
    await updateById(db, "menu_items", "item_soup_large", { preparation_area_id: "area_bar" });
    await correctOrderLine(db, { ...byWaiter, lineId, menuItemId: "item_soup_large" });
    await sendOrderToKitchen(db, orderId);
    expect(await loadKdsTickets(db)).toMatchObject([{ preparationAreaId: "area_bar" }]);
  });

  // In each row nothing is left to cook: the dish is changed on paper, reduced, or needs no
  // preparation at all. The last row raises the quantity and still gets no line of its own.
  it.each([
    ["something added", "item_tacos", { modifierIds: ["mod_cheese"] }],
    ["another size", "item_soup_small", { menuItemId: "item_soup_large" }],
    ["less of it", { menuItemId: "item_tacos", quantity: 2 }, { quantity: 1 }],
    ["more of what nobody prepares", "item_water", { quantity: 2 }],
  ])("leaves a served dish served, and its bill chargeable, with %s", async (_case, product, change) => {
    const { orderId, lineId } = await sendOrder(db, {}, product, "item_flan");
    await markOrderServed(db, orderId);
    // The number of tickets that can be recalled is noted before the correction, since it depends
    // on the product of the row.
    const { recallTickets } = await loadKdsDashboard(db);

    await correctOrderLine(db, { ...byManager, lineId, ...change });

    expect(await orderDetails(db, orderId)).toMatchObject({
      order: { status: "ready_for_payment" },
      lines: [{ status: "served" }, { status: "served" }],
    });
    const kitchen = await loadKdsDashboard(db);
    // No open ticket means that neither a served ticket was reopened nor a new one sent.
    expect(kitchen.tickets).toEqual([]);
    expect(kitchen.recallTickets).toHaveLength(recallTickets.length);
  });

  it("has the kitchen make what is missing of a served dish, and nothing else", async () => {
    const tacos = { ...TACOS_WITH_CHEESE, notes: "dorados" };
    const { orderId, lineId } = await sendOrder(db, { tableId: "table_1" }, tacos);
    // The flan stays unsent on purpose: sending the missing tacos must not sweep other drafts of
    // the order along.
    await takeOrder(db, { orderId }, "item_flan");
    await markOrderLineServed(db, lineId);

    await correctOrderLine(db, { ...byManager, lineId, quantity: 3 });

    // The two missing tacos repeat the notes and the cheese of the served one, so the kitchen can
    // make them from the new ticket alone.
    const missing = { kitchenName: "Tacos", quantity: 2, notes: "dorados", modifiers: [{ name: "Queso" }] };
    expect(await loadKdsTickets(db)).toMatchObject([{ status: "new", lines: [missing] }]);
    const { lines } = await orderDetails(db, orderId);
    expect(lines.map(({ status, quantity }) => [status, quantity])).toEqual([
      ["served", 1],
      ["draft", 1],
      ["sent", 2],
    ]);
    const jobs = await printJobs(db);
    expect(jobs).toHaveLength(2);
    // The served line itself has not changed, so the second job is a plain ticket and no
    // correction notice goes with it.
    expect(jobs[1]?.payload).not.toHaveProperty("correction");
  });

  it("writes nothing and tests no role when nothing changes", async () => {
    const { lineId } = await sendOrder(db, {}, TACOS_WITH_CHEESE);
    // A quantity of 0 falls back to the line's own 1, so nothing changes. The waiter would be
    // refused for a real change to a sent line, which shows that the role is not reached.
    const result = await expectNoChange(db, () => correctOrderLine(db, { ...byWaiter, lineId, quantity: 0 }));
    expect(result).toEqual({ revision: 0, summary: "", requiresKitchenReprint: false });
  });

  it.each([
    ["item_tacos", { reason: "" }, "Captura el motivo de la correccion."],
    ["item_tacos", byWaiter, NEEDS_MANAGER],
    ["item_tacos", { menuItemId: "item_flan" }, "Es otro platillo. Cancela la linea y captura el nuevo."],
    [COMBO_WITH_BEER, {}, "Un combo no se corrige: cancela la linea y captura el nuevo."],
  ])("refuses for %j the change %j", async (product, change, message) => {
    const { lineId } = await sendOrder(db, {}, product);
    await expectRefusal(
      db,
      () => correctOrderLine(db, { ...byManager, lineId, quantity: 2, ...change }),
      message,
    );
  });

  it("offers the line's modifiers until it is cancelled or paid", async () => {
    const order = await sendOrder(db, {}, TACOS_WITH_CHEESE);
    const { lineId } = order;
    // The sheet and the correction itself have to give the same reason, so one helper checks both
    // for each state.
    const expectBlocked = async (blockedReason: string) => {
      const options = await loadLineCorrectionOptions(db, lineId);
      expect(options).toMatchObject({ blockedReason, requiresAuthorization: false });
      await expectRefusal(
        db,
        () => correctOrderLine(db, { ...byManager, lineId, quantity: 2 }),
        blockedReason,
      );
    };
    // A sent line needs a manager. The empty object accepts any third option, but the array still
    // has to have exactly three.
    expect(await loadLineCorrectionOptions(db, lineId)).toMatchObject({
      requiresAuthorization: true,
      variants: [],
      modifierGroups: [{ options: [{ name: "Queso", selected: true }, { selected: false }, {}] }],
    });

    // The states pile up from here: cancelled, then with a payment, then in a paid order. The
    // message changes each time, so the paid order outranks the payment and the payment outranks
    // the cancellation.
    await updateById(db, "order_lines", lineId, { status: "cancelled" });
    await expectBlocked("La linea esta cancelada. Captura una nueva.");
    await seedLinePayment(db, order, 1);
    await expectBlocked("Esta linea ya tiene pagos aplicados.");
    await updateById(db, "orders", order.orderId, { status: "paid" });
    await expectBlocked("La orden ya se cobro. Usa una devolucion o un ajuste.");
  });
});
