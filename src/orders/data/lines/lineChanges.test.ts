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
import { markOrderServed } from "../kitchen/serving.ts";
import { cancelOrderLineWithReason } from "./lineCancellation.ts";
import { correctOrderLine } from "./lineCorrection.ts";
import { loadLineCorrectionOptions } from "./lineCorrectionOptions.ts";

const NEEDS_MANAGER = "Esta acción requiere autorización de Propietario, Administrador o Gerente.";
const byManager = { reason: " Error ", authorizedByUserId: "user_manager" };
const byWaiter = { reason: "Error", authorizedByUserId: "user_server" };

let db: TestDatabase;

beforeEach(async () => {
  db = await createOrderingRestaurant();
});

describe("cancelling a line", () => {
  it("tells the kitchen, keeps the amount, and frees a table left with nothing", async () => {
    const tacos = { ...TACOS_WITH_CHEESE, quantity: 2, notes: "dorados" };
    const { orderId, lineId } = await sendOrder(db, { tableId: "table_1" }, tacos);
    const cancel = () => cancelOrderLineWithReason(db, { ...byManager, lineId, wasPrepared: false });

    await expectAllOrNothing(db, cancel);

    expect(await orderDetails(db, orderId)).toMatchObject({
      order: { status: "cancelled", total: 0 },
      lines: [{ status: "cancelled", cancelReason: "Error", discountAmount: 0 }],
    });
    expect(await tableStatus(db, "table_1")).toBe("free");
    expect(await rowsOf(db, "order_adjustments")).toMatchObject([{ type: "cancel", amount: 23000 }]);
    const cancellation = {
      orderLineId: lineId,
      quantity: 2,
      name: "Tacos",
      notes: "dorados",
      modifiers: ["Queso"],
    };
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
    await expectNoChange(db, cancel);
  });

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
      if (ticket && stage === "served") await updateKitchenTicketStatus(db, ticket.id, "served");
      await db.runAsync("DELETE FROM print_jobs");

      await cancelOrderLineWithReason(db, { ...byManager, lineId, wasPrepared: reported });

      expect(await stockOf(db, "ing_meat")).toBe(consumed ? 9.75 : 10);
      expect(await auditTrail(db)).toMatchObject([{ metadata: { wasPrepared: consumed } }]);
      expect(await printJobs(db)).toHaveLength(notices);
    },
  );

  it("needs a reason, a manager, an unpaid line and an unpaid order", async () => {
    const order = await sendOrder(db, {}, "item_tacos");
    const cancel = (by: typeof byManager) => () =>
      cancelOrderLineWithReason(db, { ...by, lineId: order.lineId, wasPrepared: false });

    await expectRefusal(db, cancel({ ...byManager, reason: " " }), "Captura el motivo de la cancelacion.");
    await expectRefusal(db, cancel(byWaiter), NEEDS_MANAGER);
    await seedLinePayment(db, order, 1);
    await expectRefusal(db, cancel(byManager), "No se puede cancelar una línea con pagos aplicados.");
    await updateById(db, "orders", order.orderId, { status: "paid" });
    await expectRefusal(db, cancel(byManager), "La orden ya esta cerrada.");
  });
});

describe("correcting a line", () => {
  it("reprices a sent line, reopens its area's tickets and tells the kitchen, or does nothing at all", async () => {
    const { orderId, lineId, ticketIds } = await sendOrder(db, {}, TACOS_WITH_CHEESE, "item_beer");
    for (const ticketId of ticketIds) await updateKitchenTicketStatus(db, ticketId, "ready");
    const correction = { ...byManager, lineId, quantity: 2.9, modifierIds: ["mod_salsa"] };

    const result = await expectAllOrNothing(db, () => correctOrderLine(db, correction));

    const summary = "cantidad 1 -> 2 | + Salsa | - Queso";
    expect(result).toEqual({ revision: 1, summary, requiresKitchenReprint: true });
    expect(await orderDetails(db, orderId)).toMatchObject({
      order: { total: 25000 },
      lines: [
        { status: "in_preparation", quantity: 2, unitPrice: 10000, modifiers: [{ name: "Salsa" }] },
        {},
      ],
    });
    expect(await rowsOf(db, "kitchen_tickets")).toMatchObject([
      { status: "cooking", ready_at: null, recalled_at: expect.any(String) },
      { status: "ready" },
    ]);
    expect((await printJobs(db)).at(-1)).toMatchObject({
      payload: {
        preparationAreaId: "area_kitchen",
        correction: { orderLineId: lineId, summary, reason: "Error" },
      },
    });
    const metadata = { change: summary, beforeUnitPrice: 11500, beforeModifiers: "Queso", afterQuantity: 2 };
    expect(await auditTrail(db)).toMatchObject([{ action: "order.line.corrected", metadata }]);
  });

  it("keeps what was ordered as it was, whatever the menu has changed since", async () => {
    const { orderId, lineId } = await sendOrder(db, {}, { ...TACOS_WITH_CHEESE, quantity: 3 });
    const sold = (await orderDetails(db, orderId)).lines[0];
    await updateById(db, "menu_items", "item_tacos", { name: "Tacos de la casa", price: 99000 });
    await updateById(db, "modifiers", "mod_cheese", { price_delta: 88000 });
    await updateById(db, "modifier_groups", "group_extras", { min_selected: 2, max_selected: 3 });
    const correct = (change: object) => correctOrderLine(db, { ...byManager, lineId, ...change });

    expect(await correct({ quantity: 4 })).toMatchObject({ summary: "cantidad 3 -> 4" });
    await correct({ modifierIds: ["mod_cheese", "mod_salsa"] });
    await updateById(db, "modifiers", "mod_cheese", { active: 0 });
    await withLocalTransaction(db, (tx) => tx.runAsync("DELETE FROM menu_items WHERE id = 'item_tacos'"));
    await expectRefusal(db, () => correct({ quantity: 5 }), "El producto no existe o esta inactivo.");
    const { modifierIds } = startCorrectionDraft(await loadLineCorrectionOptions(db, lineId));
    await correct({ quantity: 2, modifierIds });

    expect((await orderDetails(db, orderId)).lines).toMatchObject([
      {
        name: "Tacos",
        quantity: 2,
        unitPrice: sold?.unitPrice,
        modifiers: [{ name: "Queso" }, { name: "Salsa" }],
      },
    ]);
  });

  it("takes a choice that the menu has lost off the dish only when the waiter does", async () => {
    const { orderId, lineId } = await sendOrder(db, {}, TACOS_WITH_CHEESE);
    const ticked = async () => startCorrectionDraft(await loadLineCorrectionOptions(db, lineId)).modifierIds;
    const correctTo = async (...modifierIds: string[]) => {
      await correctOrderLine(db, { ...byManager, lineId, modifierIds });
      const [line] = (await orderDetails(db, orderId)).lines;
      return line?.modifiers.map(({ name, priceDelta }) => [name, priceDelta]);
    };

    await updateById(db, "modifiers", "mod_cheese", { active: 0 });
    expect(await correctTo(...(await ticked()), "mod_salsa")).toEqual([
      ["Queso", 1500],
      ["Salsa", 0],
    ]);
    await updateById(db, "modifier_groups", "group_extras", { active: 0 });
    expect(await ticked()).toEqual(["mod_cheese", "mod_salsa"]);
    expect(await correctTo("mod_salsa")).toEqual([["Salsa", 0]]);
  });

  it("offers a choice once that was deleted and created again, also with its group", async () => {
    const { lineId } = await sendOrder(db, {}, TACOS_WITH_CHEESE);
    const offered = async () =>
      (await loadLineCorrectionOptions(db, lineId)).modifierGroups.map(({ options }) =>
        options.map(({ name, priceDelta, selected }) => [name, priceDelta, selected]),
      );
    await updateById(db, "modifiers", "mod_cheese", { active: 0 });
    await updateById(db, "modifiers", "mod_free", { name: "Queso" });
    expect(await offered()).toEqual([
      [
        ["Salsa", 0, false],
        ["Queso", 1500, true],
      ],
    ]);

    await updateById(db, "modifier_groups", "group_extras", { active: 0 });
    const group = { id: "group_new", menu_item_id: "item_tacos", name: "Extras", active: 1 };
    await seedRows(db, "modifier_groups", { ...group, min_selected: 1, max_selected: 1 });
    await seedRows(db, "modifiers", { modifier_group_id: group.id, name: "Queso", active: 1 });
    expect(await offered()).toEqual([[["Queso", 1500, true]]]);
    await correctOrderLine(db, { ...byManager, lineId, quantity: 2, modifierIds: ["mod_cheese"] });
  });

  it("leaves what a colleague has corrected since the waiter opened the sheet", async () => {
    const { orderId, lineId } = await sendOrder(db, {}, TACOS_WITH_CHEESE);
    const options = await loadLineCorrectionOptions(db, lineId);
    const save = (change: object) =>
      correctOrderLine(db, {
        ...changesInDraft(options, { ...startCorrectionDraft(options), ...change }),
        ...byManager,
        lineId,
      });

    await save({ quantity: 2 });
    await save({ modifierIds: ["mod_salsa"] });

    expect((await orderDetails(db, orderId)).lines).toMatchObject([
      { quantity: 2, modifiers: [{ name: "Salsa" }] },
    ]);
  });

  it("lets a waiter change an unsent line to another size, with no notice", async () => {
    const { orderId, lineId } = await takeOrder(db, {}, "item_soup_small");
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
    expect(await printJobs(db)).toEqual([]);
  });

  it("tells sizes that share one name apart by their labels, or else by their prices", async () => {
    await db.runAsync(
      "UPDATE menu_items SET name = 'Sopa', kitchen_name = 'Sopa' WHERE id LIKE 'item_soup_%'",
    );
    const { orderId, lineId } = await sendOrder(db, {}, "item_soup_small");
    const result = await correctOrderLine(db, { ...byManager, lineId, menuItemId: "item_soup_large" });
    expect(result).toMatchObject({ summary: "Sopa Chica -> Sopa Grande", requiresKitchenReprint: true });
    expect(await orderDetails(db, orderId)).toMatchObject({ order: { total: 8000 } });

    await db.runAsync("UPDATE menu_items SET variant_label = '' WHERE id LIKE 'item_soup_%'");
    const back = await correctOrderLine(db, { ...byManager, lineId, menuItemId: "item_soup_small" });
    expect(back).toMatchObject({ summary: "Sopa $80 -> Sopa $60" });
    expect(await orderDetails(db, orderId)).toMatchObject({ order: { total: 6000 } });
  });

  it.each(["", "Copa"])("offers sizes that are all labelled '%s' by their names", async (label) => {
    const { lineId } = await takeOrder(db, {}, "item_soup_small");
    await db.runAsync("UPDATE menu_items SET variant_label = ? WHERE id LIKE 'item_soup_%'", label);
    const { variants } = await loadLineCorrectionOptions(db, lineId);
    expect(variants.map((variant) => variant.label).sort()).toEqual(["Sopa chica", "Sopa grande"]);
  });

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

    const result = await correctOrderLine(db, { ...byManager, lineId, modifierIds: ["mod_cheese"] });

    expect(result).toMatchObject({ summary: "- Doble: Queso", requiresKitchenReprint: true });
    expect(await orderDetails(db, orderId)).toMatchObject({ order: { total: 11500 } });
  });

  it("takes the choices along to another size that offers them by the same name", async () => {
    for (const [size, salsa] of Object.entries({ small: 0, large: 500 })) {
      const menu_item_id = `item_soup_${size}`;
      const group = { id: `broth_${size}`, menu_item_id, name: "Caldo", min_selected: 1, max_selected: 1 };
      await seedRows(db, "modifier_groups", { ...group, active: 1 });
      const broth = { modifier_group_id: group.id, active: 1 };
      await seedRows(db, "modifiers", { ...broth, id: `red_${size}`, name: "Rojo", price_delta: salsa });
      await seedRows(db, "modifiers", { ...broth, id: `green_${size}`, name: "Verde", price_delta: 0 });
    }
    const redSoup = { menuItemId: "item_soup_small", modifierIds: ["red_small"] };
    const { orderId, lineId } = await sendOrder(db, {}, redSoup);
    const toLarge = { ...byManager, lineId, menuItemId: "item_soup_large" };
    const soup = async () => (await orderDetails(db, orderId)).lines;

    expect(await correctOrderLine(db, toLarge)).toMatchObject({ summary: "Sopa chica -> Sopa grande" });
    expect(await soup()).toMatchObject([{ unitPrice: 8500, modifiers: [{ modifierId: "red_large" }] }]);

    await updateById(db, "modifiers", "green_small", { name: "De la casa" });
    const toSmall = { ...toLarge, menuItemId: "item_soup_small", modifierIds: ["green_large"] };
    await expectRefusal(
      db,
      () => correctOrderLine(db, toSmall),
      "Uno o mas modificadores no existen o no pertenecen al producto.",
    );
  });

  it("never takes a sent dish off its ticket, wherever the menu now makes it", async () => {
    const { lineId } = await sendOrder(db, {}, "item_soup_small");
    const toLarge = { ...byManager, lineId, menuItemId: "item_soup_large" };
    const atBar = { station: "bar", preparation_area_id: "area_bar" };
    await updateById(db, "menu_items", "item_soup_large", atBar);
    await expectRefusal(
      db,
      () => correctOrderLine(db, toLarge),
      "Es otro platillo. Cancela la linea y captura el nuevo.",
    );

    await updateById(db, "menu_items", "item_soup_small", atBar);
    await correctOrderLine(db, toLarge);

    expect(await loadKdsTickets(db)).toMatchObject([
      { station: "kitchen", lines: [{ menuItemId: "item_soup_large" }] },
    ]);
    expect((await printJobs(db)).at(-1)).toMatchObject({ printer_id: "printer_kitchen" });
  });

  it("sends an unsent dish to wherever its new size is made", async () => {
    const { orderId, lineId } = await takeOrder(db, {}, "item_soup_small");
    await updateById(db, "menu_items", "item_soup_large", { preparation_area_id: "area_bar" });
    await correctOrderLine(db, { ...byWaiter, lineId, menuItemId: "item_soup_large" });
    await sendOrderToKitchen(db, orderId);
    expect(await loadKdsTickets(db)).toMatchObject([{ preparationAreaId: "area_bar" }]);
  });

  it.each([
    ["more of it", { quantity: 3 }, "3× Tacos\n(cantidad 1 -> 3, prepara 2 más)", 2],
    ["something added", { modifierIds: ["mod_cheese"] }, "1× Tacos\n(+ Queso)", 1],
    ["a size", { menuItemId: "item_soup_large" }, "1× Sopa grande\n(Sopa chica -> Sopa grande)", 1],
    ["less of it", { quantity: 1 }, null, 0],
  ])("has a served dish made again for %s", async (_case, change, shown, addedQuantity) => {
    const menuItemId = "menuItemId" in change ? "item_soup_small" : "item_tacos";
    const quantity = shown ? 1 : 2;
    const { orderId, lineId } = await sendOrder(db, {}, { menuItemId, quantity }, "item_flan");
    await markOrderServed(db, orderId);
    const stock = await stockOf(db, "ing_meat");

    await correctOrderLine(db, { ...byManager, lineId, ...change });

    const { tickets, recallTickets } = await loadKdsDashboard(db);
    const dishes = tickets.flatMap((ticket) =>
      ticket.lines.map((line) => `${line.quantity}× ${line.kitchenName}`),
    );
    expect(dishes).toEqual(shown ? [shown] : []);
    expect((await printJobs(db)).at(-1)).toMatchObject({ payload: { correction: { addedQuantity } } });
    expect(recallTickets).toHaveLength(shown ? 1 : 2);
    expect((await orderDetails(db, orderId)).order.status).toBe(shown ? "sent" : "ready_for_payment");
    await markOrderServed(db, orderId);
    expect(await stockOf(db, "ing_meat")).toBe(stock);
  });

  it("tells the cook of every change until the dish is out", async () => {
    const { orderId, lineId, ticketId } = await sendOrder(db, {}, "item_tacos");
    await markOrderServed(db, orderId);
    await correctOrderLine(db, { ...byManager, lineId, quantity: 2 });
    await correctOrderLine(db, { ...byManager, lineId, quantity: 3 });
    const shownName = async () => (await loadKdsTickets(db))[0]?.lines[0]?.kitchenName;
    expect(await shownName()).toBe(
      "Tacos\n(cantidad 1 -> 2, prepara 1 más)\n(cantidad 2 -> 3, prepara 1 más)",
    );

    await updateKitchenTicketStatus(db, ticketId, "ready");
    await correctOrderLine(db, { ...byManager, lineId, quantity: 4 });
    expect(await shownName()).toBe("Tacos\n(cantidad 3 -> 4, prepara 1 más)");
  });

  it("tells the cook of one more for each of two identical dishes", async () => {
    const { orderId, lineIds } = await sendOrder(db, {}, TACOS_WITH_CHEESE, TACOS_WITH_CHEESE);
    await markOrderServed(db, orderId);
    for (const lineId of lineIds) await correctOrderLine(db, { ...byManager, lineId, quantity: 2 });

    const oneMore = { kitchenName: "Tacos\n(cantidad 1 -> 2, prepara 1 más)", quantity: 2 };
    expect(await loadKdsTickets(db)).toMatchObject([{ lines: [oneMore, oneMore] }]);
  });

  it("writes nothing and tests no role when nothing changes", async () => {
    const { lineId } = await sendOrder(db, {}, TACOS_WITH_CHEESE);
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
    const expectBlocked = async (blockedReason: string) => {
      const options = await loadLineCorrectionOptions(db, lineId);
      expect(options).toMatchObject({ blockedReason, requiresAuthorization: false });
      await expectRefusal(
        db,
        () => correctOrderLine(db, { ...byManager, lineId, quantity: 2 }),
        blockedReason,
      );
    };
    expect(await loadLineCorrectionOptions(db, lineId)).toMatchObject({
      requiresAuthorization: true,
      variants: [],
      modifierGroups: [{ options: [{ name: "Queso", selected: true }, { selected: false }, {}] }],
    });

    await updateById(db, "order_lines", lineId, { status: "cancelled" });
    await expectBlocked("La linea esta cancelada. Captura una nueva.");
    await seedLinePayment(db, order, 1);
    await expectBlocked("Esta linea ya tiene pagos aplicados.");
    await updateById(db, "orders", order.orderId, { status: "paid" });
    await expectBlocked("La orden ya se cobro. Usa una devolucion o un ajuste.");
  });
});
