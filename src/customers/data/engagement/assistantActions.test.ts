/*
 * Checks the business assistant from insight to effect: a suggestion is read from the engagement
 * state, executed or dismissed, and the result is then looked up in the tables and the audit
 * trail. Each test seeds only the rows that bring up its insight. Actions are taken from the
 * loaded state rather than written by hand, so the tests also cover that an insight carries an
 * action that can be executed.
 */
import { expect, it } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import {
  auditTrail,
  createOrderingRestaurant,
  expectRefusal,
  rowsOf,
  takeOrder,
} from "#dev/testing/testOrders.ts";
import { TEST_SCOPE } from "#dev/testing/testRestaurant.ts";
import { DAY_MS } from "#src/lib/dates.ts";
import { updateById } from "#src/store/database/sql.ts";
import { raisedStockMinimum } from "../../rules/engagement/assistantPlans.ts";
import type { BusinessAssistantAction } from "../../rules/engagement/businessAssistant.ts";
import { createCustomer } from "../customers.ts";
import { dismissBusinessAssistantAction, executeBusinessAssistantAction } from "./assistantActions.ts";
import { loadEngagementState } from "./engagementState.ts";

const MANAGER = { authorizedByUserId: "user_manager", organizationId: TEST_SCOPE.organizationId };

/**
 * The returned functions load the state anew at each call, so a test sees the insights as they are
 * after its last change.
 */
async function openAssistant() {
  const db = await createOrderingRestaurant();
  const insights = async () => (await loadEngagementState(db))?.assistantInsights ?? [];
  async function suggested(insightId: string): Promise<BusinessAssistantAction> {
    const action = (await insights()).find(({ id }) => id === insightId)?.action;
    // Fails with the insight's id when a test's rows did not bring it up, instead of passing on an
    // undefined action.
    if (!action) throw new Error(`Nothing is suggested for ${insightId}`);
    return action;
  }
  async function execute(insightId: string) {
    const action = await suggested(insightId);
    return expectAllOrNothing(db, () => executeBusinessAssistantAction(db, { ...MANAGER, action }));
  }
  return { db, suggested, execute, insightIds: async () => (await insights()).map(({ id }) => id) };
}

/**
 * Only low while the stock is under the minimum. The last argument turns tracking off, for an
 * ingredient that must be passed over.
 */
const lowIngredient = (
  name: string,
  stock_quantity: number,
  min_stock_quantity: number,
  track_stock = 1,
) => ({
  id: name,
  name,
  stock_quantity,
  min_stock_quantity,
  track_stock,
  active: 1,
});

it("hides a dismissed insight until its count changes, but never the pending payments", async () => {
  const { db, suggested, insightIds } = await openAssistant();
  const { orderId } = await takeOrder(db, {}, "item_water");
  await seedRows(db, "payments", {
    id: "pay",
    order_id: orderId,
    method: "integrated_card",
    status: "pending_integrated",
  });
  await seedRows(db, "ingredients", lowIngredient("Sal", 0, 1));

  // The decision is stored under a key made of the insight and its count, here "low-stock:1".
  await dismissBusinessAssistantAction(db, { ...MANAGER, action: await suggested("low-stock") });
  expect(await insightIds()).toEqual(["pending-integrated-payments", "no-active-promotions"]);
  expect(await auditTrail(db)).toMatchObject([
    {
      reason: "Sugerencia descartada desde el asistente",
      metadata: { decision: "dismissed", evidenceKey: "low-stock:1" },
    },
  ]);
  // A second low ingredient makes the count 2. The dismissal was for 1, so the insight comes back.
  await seedRows(db, "ingredients", lowIngredient("Limón", 0, 1));
  expect(await insightIds()).toContain("low-stock");
});

it("creates a week's promotion of 10 %", async () => {
  const { db, execute } = await openAssistant();
  const { entityId, message } = await execute("no-active-promotions");

  const [promotion] = (await loadEngagementState(db))?.promotions ?? [];
  // The start is read from the saved promotion, because its name and its end both depend on the
  // moment it was created.
  const startsAt = promotion?.startsAt ?? "";
  expect(promotion).toMatchObject({
    id: entityId,
    name: `Promo asistente ${startsAt.slice(0, 10)}`,
    value: 10,
  });
  expect(Date.parse(promotion?.endsAt ?? "") - Date.parse(startsAt)).toBe(7 * DAY_MS);
  expect(message).toBe("Promocion del 10% creada por 7 días.");
  // Two records: one for the saved promotion, as with any promotion, and one for the assistant's
  // action, which points to it.
  expect(await auditTrail(db)).toMatchObject([
    { action: "engagement.promotion.saved", metadata: { source: "assistant_action" } },
    { action: "engagement.assistant_action.executed", metadata: { targetEntityId: entityId } },
  ]);
});

it("raises the minimum of the tracked ingredient that lacks the most", async () => {
  const { db, execute, insightIds } = await openAssistant();
  // Sal lacks 3 and Maíz lacks 6. Hielo lacks 50, but its stock is not tracked, so Maíz is the one
  // to raise.
  const ingredients = [
    lowIngredient("Sal", 0, 3),
    lowIngredient("Maíz", 4, 10),
    lowIngredient("Hielo", 0, 50, 0),
  ];
  await seedRows(db, "ingredients", ...ingredients);

  expect((await execute("low-stock")).message).toBe("Mínimo de Maíz actualizado de 10 a 11.5.");
  // The leading 0 belongs to an ingredient that the restaurant already had. Of the seeded ones
  // only Maíz changes.
  expect((await rowsOf(db, "ingredients")).map((row) => row.min_stock_quantity)).toEqual([0, 3, 11.5, 50]);
  // Sal and Maíz are still below their minimums, so the insight is gone because it was acted on,
  // not because the stock is in order.
  expect(await insightIds()).not.toContain("low-stock");
  // The minimum rises by 15 %, from 3 to 3.45, but never to less than 1: 0.5 would only reach
  // 0.575.
  expect([3, 0.5].map(raisedStockMinimum)).toEqual([3.45, 1]);
});

it("records a review of the lowest margin, costing by recipe before estimate", async () => {
  const { db, suggested, execute } = await openAssistant();
  const estimate = (menu_item_id: string, estimated_cost: number) => ({ menu_item_id, estimated_cost });
  // The beer's 34.5 % rounds to 35 and is not low; the tacos' recipe costs 3000, whatever their estimate.
  await db.runAsync("DELETE FROM menu_item_details");
  await seedRows(
    db,
    "menu_item_details",
    estimate("item_tacos", 9999),
    estimate("item_beer", 3275),
    estimate("item_flan", 3000),
  );
  await updateById(db, "menu_items", "item_tacos", { price: 3500 });
  // The 2 are the tacos and the flan; the beer is left out.
  expect((await suggested("low-margin-products")).evidenceKey).toBe("low-margin-products:2");

  expect((await execute("low-margin-products")).message).toBe("Revision de precio registrada para Tacos.");
  // 3500 less the recipe's 3000 leaves 500, which is 14.3 % of the price and is recorded as 14.
  // With the estimate of 9999 the margin would have been negative.
  expect(await auditTrail(db)).toMatchObject([
    { metadata: { price: 3500, unitCost: 3000, marginPercent: 14 } },
  ]);
});

it("launches a campaign to those who consent, only together with the record of the decision", async () => {
  const { db, execute } = await openAssistant();
  // Both customers get the same phone, so that only their consents tell them apart.
  const customer = { ...MANAGER, phone: "(55) 1234-5678" };
  await createCustomer(db, { ...customer, name: "Ana", marketingConsent: { whatsapp: true } });
  await createCustomer(db, { ...customer, name: "Beto", marketingConsent: { sms: true } });
  // An expiry date long past still brings up the reminder, as long as the card is active and has a
  // balance.
  await seedRows(db, "gift_cards", { id: "card", status: "active", current_balance: 1, expires_at: "2001" });

  // Ana is the one reached. Beto has a phone but agreed to SMS only, so he is counted as omitted.
  expect((await execute("expiring-gift-cards")).message).toBe("Campana enviada a 1 cliente(s). Omitidos: 1.");
  expect(await rowsOf(db, "engagement_campaigns")).toMatchObject([
    { name: "Recordatorio gift cards por vencer", segment_id: "all", status: "sent", sync_status: "pending" },
  ]);
  const [recipient, ...others] = await rowsOf(db, "engagement_campaign_recipients");
  // The phone is reduced to its digits, and the message id is derived from the recipient's own
  // row.
  expect(recipient).toMatchObject({
    destination: "5512345678",
    provider_message_id: `local_outbox_${recipient?.id}`,
  });
  expect(others).toEqual([]);
});

it.each([
  ["adjust_stock_minimum", "user_owner", "No hay ingredientes debajo del mínimo para ajustar."],
  ["review_price", "user_owner", "No hay productos con margen bajo pendientes de revision."],
  ["contact_customer", "user_owner", "No hay clientes con contacto y consentimiento para ese segmento."],
  ["close_restaurant", "user_owner", "La acción del asistente no esta soportada."],
  [
    "close_restaurant",
    "user_cashier",
    "Esta acción requiere autorización de Propietario, Administrador o Gerente.",
  ],
])("refuses %s by %s", async (type, authorizedByUserId, message) => {
  // This restaurant has no low stock, no low margin and no customers to contact, so the first
  // three actions find nothing to work on. The last two share an unsupported type, yet the cashier
  // is told about authorization: permission is checked before the type.
  const { db, suggested } = await openAssistant();
  // A real suggestion with its type swapped; the cast is needed because one of the types is not a
  // valid one.
  const action = { ...(await suggested("no-active-promotions")), type } as BusinessAssistantAction;
  await expectRefusal(
    db,
    () => executeBusinessAssistantAction(db, { ...MANAGER, authorizedByUserId, action }),
    message,
  );
});
