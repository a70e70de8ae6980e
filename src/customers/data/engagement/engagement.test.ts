/*
 * Runs the engagement features against a test database, from configuring programs, gift cards,
 * promotions, QR codes and campaigns to using them on an order. Tests call the public functions
 * and then check the stored rows, the audit trail and the state that loadEngagementState returns.
 * Each test creates its own database, so nothing carries over between them. The constants at the
 * top are valid inputs, which tests spread and then override in the one respect they are about.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import { createTestDatabase } from "#dev/testing/testDatabase.ts";
import { auditTrail, expectNoChange, expectRefusal, rowsOf, takeOrder } from "#dev/testing/testOrders.ts";
import { createTestRestaurant, TEST_SCOPE, testBranch } from "#dev/testing/testRestaurant.ts";
import { updateById } from "#src/store/database/sql.ts";
import { createCustomer } from "../customers.ts";
import { startDeliveryOrder } from "../deliveryOrders.ts";
import { launchEngagementCampaign } from "./campaigns.ts";
import { loadEngagementState } from "./engagementState.ts";
import { issueGiftCard, voidGiftCard } from "./giftCards.ts";
import { upsertLoyaltyProgram } from "./loyaltyProgram.ts";
import {
  assignCustomerToOrder,
  loadChargeEngagementOptions,
  recordPromotionRedemption,
} from "./orderEngagement.ts";
import { disablePromotion, savePromotion } from "./promotions.ts";
import { generateTableQrCode } from "./tableQrCodes.ts";

/**
 * Carries the authorization that configuration calls need. The refusal tests replace only
 * authorizedByUserId, so the role is what differs.
 */
const MANAGER = { authorizedByUserId: "user_manager", organizationId: TEST_SCOPE.organizationId };
const PROMOTION = {
  ...MANAGER,
  name: "Martes",
  type: "percent_order",
  value: 10,
  active: true,
  requiresAuthorization: false,
} as const;
/**
 * The numbers are deliberately untidy to show how they are normalized: "1,000" is stored as 1000,
 * a redemption value of 0 is raised to 1, and 19.5 points round to 20.
 */
const PROGRAM = {
  ...MANAGER,
  name: "Club",
  spendAmountPerPoint: "1,000",
  redemptionValuePerPoint: 0,
  minRedeemPoints: 19.5,
  active: false,
};
/**
 * Segment "all" leaves consent and contact for sms as what decides who receives it.
 */
const CAMPAIGN = {
  ...MANAGER,
  name: "Vuelve",
  channel: "sms",
  segmentId: "all",
  messageTemplate: "Hola",
} as const;

describe("configuration", () => {
  it("starts from the default loyalty program, which a saved one replaces", async () => {
    // A database without a restaurant has no state to load, which is null rather than an error.
    expect(await loadEngagementState(await createTestDatabase())).toBeNull();
    const db = await createTestRestaurant();
    const base = { id: "loyalty_org_test", name: "Programa base", spendAmountPerPoint: 10, active: true };
    expect((await loadEngagementState(db))?.program).toMatchObject(base);
    // After loading, the default program is a stored row waiting to sync, not just a value made up
    // for display.
    expect(await rowsOf(db, "loyalty_programs")).toMatchObject([{ sync_status: "pending" }]);

    await expectAllOrNothing(db, () => upsertLoyaltyProgram(db, PROGRAM));
    const stored = {
      spendAmountPerPoint: 1000,
      redemptionValuePerPoint: 1,
      minRedeemPoints: 20,
      active: false,
    };
    // The id is still that of the default program, so saving replaced it in place instead of
    // adding a second one.
    expect((await loadEngagementState(db))?.program).toMatchObject({ id: base.id, name: "Club", ...stored });
    // The list must match in length too, so the default program's creation left no audit event.
    expect(await auditTrail(db)).toMatchObject([{ action: "engagement.loyalty.updated", metadata: stored }]);
  });

  it("issues a gift card under a unique tidy code, and voids it once", async () => {
    const db = await createTestRestaurant();
    // Text with a currency sign and decimals is read as pesos and stored in cents: "$250.00"
    // becomes 25000.
    const issue = (code: string) => issueGiftCard(db, { ...MANAGER, code, amount: "$250.00" });
    const giftCardId = await expectAllOrNothing(db, () => issue("abc-12 3"));
    // The first code, "abc-12 3", was tidied to ABC123 before it was stored, so this different
    // spelling collides with it.
    await expectRefusal(db, () => issue("ABC123"), "Ya existe una gift card con ese código.");

    const annul = () => voidGiftCard(db, { ...MANAGER, giftCardId, reason: "Extraviada" });
    await expectAllOrNothing(db, annul);
    // Voiding the same card again leaves the database as it was. The lists below confirm it with a
    // single void movement and a single void event.
    await expectNoChange(db, annul);
    // The void movement keeps a positive amount. Its type and the balance_after of 0 show that the
    // money left the card.
    expect(await rowsOf(db, "gift_card_movements")).toMatchObject([
      { type: "issue", amount: 25000, balance_after: 25000 },
      { type: "void", amount: 25000, balance_after: 0, reason: "Extraviada" },
    ]);
    expect(await auditTrail(db)).toMatchObject([
      { action: "engagement.gift_card.issued", reason: "Gift card emitida" },
      { action: "engagement.gift_card.voided", metadata: { amount: 25000, code: "ABC123" } },
    ]);
    // An empty code asks for a generated one, which the pattern below expects to be TM and ten
    // capitals or digits.
    await issue("");
    expect(await rowsOf(db, "gift_cards")).toMatchObject([
      { status: "void", current_balance: 0, sync_status: "pending" },
      { code: expect.stringMatching(/^TM[A-Z0-9]{10}$/) },
    ]);
  });

  // Percentages round to whole numbers, so 12.6 and "12.5 %" both give 13. For fixed amounts,
  // "$1,250.50" becomes 125050 cents, while the bare "150" is stored as it stands.
  it.each([
    ["percent_order", 12.6, 13],
    ["percent_order", "12.5 %", 13],
    ["fixed_order", "$1,250.50", 125050],
    ["fixed_order", "150", 150],
  ] as const)("stores a %s promotion of %s as %i", async (type, value, stored) => {
    const db = await createTestRestaurant();
    await savePromotion(db, { ...PROMOTION, type, value });
    expect(await rowsOf(db, "promotions")).toMatchObject([{ value: stored }]);
  });

  it("edits a promotion in place and disables it together with its audit event", async () => {
    const db = await createTestRestaurant();
    const promotionId = await savePromotion(db, PROMOTION);
    // Plants a creation date that no save would produce. If editing rewrote the date or replaced
    // the row, "2020" would be gone below.
    await updateById(db, "promotions", promotionId, { created_at: "2020" });
    // Passing the id turns the save into an edit, and an end date of blanks is stored as null.
    await savePromotion(db, { ...PROMOTION, id: promotionId, name: "Jueves", endsAt: " " });
    await expectAllOrNothing(db, () => disablePromotion(db, { ...MANAGER, promotionId }));

    expect((await loadEngagementState(db))?.promotions).toMatchObject([
      { name: "Jueves", createdAt: "2020", endsAt: null, active: false, requiresAuthorization: false },
    ]);
    // Saving writes audit events as well, so only the last one belongs to the disabling.
    expect((await auditTrail(db)).at(-1)).toMatchObject({
      reason: "Promocion desactivada",
      metadata: { name: "Jueves" },
    });
  });

  it("keeps one QR code for each table, and never one code for two", async () => {
    // The base address of the generated links comes from this variable, so it is fixed here to let
    // the whole URL be compared.
    vi.stubEnv("VITE_WEBSITE_URL", "https://tolmar.test");
    // Registered before the rest runs, so the variable is restored even when an expectation fails.
    onTestFinished(() => void vi.unstubAllEnvs());
    const db = await createTestRestaurant();
    const generate = (tableId: string, code?: string) =>
      generateTableQrCode(db, { ...MANAGER, tableId, code });
    expect(await generate("table_2")).toMatch(/\?code=TM-[A-Z0-9]+-[A-Z0-9]{4}$/);
    // Remembered so that the last check can show that the second generation kept the same row id.
    const [first] = await rowsOf(db, "table_qr_codes");

    // The outer blanks are trimmed and the inner one is kept, which the URL then encodes as %20.
    const url = await generate("table_2", " A 1 ");
    expect(url).toBe("https://tolmar.test/menu/org_test/branch_centro/table_2?code=A%201");
    // The refusal comes from the database's unique constraint, so the expected text is part of
    // SQLite's own message.
    await expect(generate("table_3", "A 1")).rejects.toThrow("UNIQUE");
    // Table 1 never had a code generated, yet it is listed with empty values and as inactive, so a
    // table does not vanish for lack of a code.
    expect((await loadEngagementState(db))?.tableQrs.slice(0, 2)).toMatchObject([
      { tableNumber: "1", id: "", code: "", active: false },
      { tableNumber: "2", roomName: "Salón", id: first?.id, url, active: true },
    ]);
  });

  it("is refused to a cashier, and when incomplete", async () => {
    const db = await createTestRestaurant();
    const card = { ...MANAGER, amount: 100 };
    const annulment = { ...MANAGER, giftCardId: "none", reason: "Error" };
    const byCashier = { authorizedByUserId: "user_cashier" };
    const needsManager = "Esta acción requiere autorización de Propietario, Administrador o Gerente.";
    // Some inputs are wrong in two ways, which fixes the order of the checks. A cashier's card of
    // "$" is refused for its balance, so the amount is checked before the role. A value of 0.4
    // rounds to 0 and is reported before the missing name. "AB-12-3" is too short because only
    // AB123, five characters, is left after tidying. Voiding an unknown card as a cashier fails on
    // the role, before the card is looked up.
    const refusals: [() => Promise<unknown>, string][] = [
      [() => upsertLoyaltyProgram(db, { ...PROGRAM, ...byCashier }), needsManager],
      [() => issueGiftCard(db, { ...card, ...byCashier }), needsManager],
      [() => voidGiftCard(db, { ...annulment, ...byCashier }), needsManager],
      [() => savePromotion(db, { ...PROMOTION, ...byCashier }), needsManager],
      [() => disablePromotion(db, { ...byCashier, promotionId: "none" }), needsManager],
      [() => generateTableQrCode(db, { ...byCashier, tableId: "table_1" }), needsManager],
      [() => launchEngagementCampaign(db, { ...CAMPAIGN, ...byCashier }), needsManager],
      [() => upsertLoyaltyProgram(db, { ...PROGRAM, name: "" }), "Captura el nombre del programa."],
      [
        () => issueGiftCard(db, { ...card, ...byCashier, amount: "$" }),
        "La gift card debe tener saldo mayor a cero.",
      ],
      [
        () => issueGiftCard(db, { ...card, code: "AB-12-3" }),
        "El código de gift card debe tener al menos 6 caracteres.",
      ],
      [() => voidGiftCard(db, { ...annulment, reason: " " }), "Captura el motivo de anulacion."],
      [() => voidGiftCard(db, annulment), "La gift card no existe."],
      [
        () => savePromotion(db, { ...PROMOTION, value: 0.4, name: "" }),
        "La promocion debe tener valor mayor a cero.",
      ],
      [() => savePromotion(db, { ...PROMOTION, name: "" }), "Captura el nombre de la promocion."],
      [() => disablePromotion(db, { ...MANAGER, promotionId: "none" }), "La promocion no existe."],
      [() => generateTableQrCode(db, { ...MANAGER, tableId: "none" }), "La mesa no existe."],
      [
        () => launchEngagementCampaign(db, CAMPAIGN),
        "No hay clientes con contacto y consentimiento para ese segmento.",
      ],
    ];
    // One after another on a single database, which works because a refused action must leave
    // nothing behind for the next.
    for (const [action, message] of refusals) await expectRefusal(db, action, message);

    // Marks all branches as deleted. The promotion then fails for want of an audit branch, while
    // the loyalty program reports the missing branch with its own message.
    await db.runAsync("UPDATE branches SET deleted_at = '2026'");
    await expectRefusal(db, () => savePromotion(db, PROMOTION), "La auditoria requiere una sucursal.");
    await expectRefusal(
      db,
      () => upsertLoyaltyProgram(db, PROGRAM),
      "Configura una sucursal antes del programa de lealtad.",
    );
  });
});

describe("at the charge screen", () => {
  it("offers every active customer, and the cards and promotions that are good at the order's branch", async () => {
    // The second branch exists to hold a card and a promotion that must not be offered for an
    // order at the first.
    const db = await createTestRestaurant({
      branches: [testBranch(TEST_SCOPE.branchId), testBranch("branch_roma")],
    });
    // She belongs to the other branch and is still offered, since customers are shared across the
    // organization's branches.
    const customerId = await createCustomer(db, {
      ...MANAGER,
      branchId: "branch_roma",
      name: "Ana",
      tags: "b,a",
    });
    await seedRows(db, "customers", { id: "gone", active: 0 });
    await seedRows(db, "customer_loyalty_accounts", { customer_id: customerId, points_balance: 7 });
    const sale = { customer_id: customerId, status: "paid", total: 5000 };
    // The cancelled order has the latest date and would show up in the count, the total and the
    // last visit if it were included. The two paid ones give 2 orders, 10000 in total and May as
    // the last.
    const sales = [
      { ...sale, id: "may", closed_at: "2026-05" },
      { ...sale, id: "april", closed_at: "2026-04" },
      { ...sale, id: "unpaid", status: "cancelled", closed_at: "2026-06" },
    ];
    await seedRows(db, "orders", ...sales);
    // The defaults describe a usable card, and fields given last override them, so each card below
    // departs from usable in one respect.
    const card = (id: string, fields = {}) => ({
      id,
      code: id,
      status: "active",
      current_balance: 1,
      ...fields,
    });
    const cards = [card("spent", { current_balance: 0 }), card("void", { status: "void" })];
    // "old" has a past expiry date and is the only one expected on offer. "far" fails on its
    // branch, "spent" on its balance and "void" on its status.
    await seedRows(
      db,
      "gift_cards",
      card("old", { expires_at: "2001" }),
      card("far", { branch_id: "branch_roma" }),
      ...cards,
    );
    // Ends in 2001 and is still expected in the options, so what rules out the other two
    // promotions is the branch of one and the inactive flag of the other.
    await savePromotion(db, { ...PROMOTION, branchId: TEST_SCOPE.branchId, endsAt: "2001-01-01" });
    await savePromotion(db, { ...PROMOTION, name: "Far", branchId: "branch_roma" });
    await savePromotion(db, { ...PROMOTION, name: "Off", active: false });

    // Only one customer is listed, so the inactive one is left out here too. The tags keep the
    // order in which they were typed.
    expect((await loadEngagementState(db))?.customers).toMatchObject([
      { orderCount: 2, totalSpent: 10000, lastOrderAt: "2026-05", pointsBalance: 7, tags: ["b", "a"] },
    ]);
    // The order's own customer comes back as the selected one, so the screen can open with her
    // already chosen.
    expect(await loadChargeEngagementOptions(db, "unpaid")).toMatchObject({
      customers: [{ id: customerId, pointsBalance: 7 }],
      giftCards: [{ id: "old" }],
      promotions: [{ name: "Martes", active: true }],
      selectedCustomerId: customerId,
    });
    // An unknown order gives empty options rather than an error.
    expect(await loadChargeEngagementOptions(db, "none")).toMatchObject({
      customers: [],
      selectedCustomerId: null,
    });
  });

  it("offers the customers in the order in which a cashier looks for them", async () => {
    const db = await createTestRestaurant();
    // Chosen so that plain code order would fail: it would give Bruno, Zoe, ana, Ángel, with
    // capitals first and the accented letter last.
    for (const name of ["Zoe", "ana", "Ángel", "Bruno"]) await createCustomer(db, { ...MANAGER, name });
    // The order names a customer who already exists, and the exact list below shows that no second
    // Zoe is added.
    const orderId = await startDeliveryOrder(db, { ...TEST_SCOPE, customerName: "Zoe", address: "Casa" });
    const { customers } = await loadChargeEngagementOptions(db, orderId);
    expect(customers.map(({ name }) => name)).toEqual(["ana", "Ángel", "Bruno", "Zoe"]);
  });

  it("assigns a customer, filling only what the delivery lacks, and clears him from the order alone", async () => {
    const db = await createTestRestaurant();
    const customerId = await createCustomer(db, { ...MANAGER, name: "Ana", phone: "555", address: "Casa" });
    await seedRows(db, "customers", { id: "gone", active: 0 });
    // Name and address differ from the customer's record and the phone is missing, so the final
    // check can tell what was kept from what was filled in.
    const orderId = await startDeliveryOrder(db, {
      ...TEST_SCOPE,
      customerName: "Sra. Ana",
      address: "Oficina",
    });
    const assign = (id: string | null) => assignCustomerToOrder(db, { orderId, customerId: id });

    await expectRefusal(db, () => assign("gone"), "El cliente no existe o esta inactivo.");
    await expectAllOrNothing(db, () => assign(customerId));
    expect(await rowsOf(db, "orders")).toMatchObject([{ customer_id: customerId }]);
    // Empty text clears the customer just as null would, and the order then stores null.
    await assign("");
    expect(await rowsOf(db, "orders")).toMatchObject([{ customer_id: null }]);
    // The phone came from the customer, while "Sra. Ana" and "Oficina" were already there and
    // stayed. The delivery keeps its customer_id even though the order has lost its own.
    expect(await rowsOf(db, "order_delivery_details")).toMatchObject([
      { customer_id: customerId, customer_name: "Sra. Ana", phone: "555", address: "Oficina" },
    ]);
  });

  it("keeps one redemption of a promotion, and credits the sale to the customer's last campaign for it", async () => {
    const db = await createTestRestaurant();
    // Both the phone and the sms consent are needed. Without either, the launches below would be
    // refused for having no recipients.
    const customerId = await createCustomer(db, {
      ...MANAGER,
      name: "Ana",
      phone: "555",
      marketingConsent: { sms: true },
    });
    const promotionId = await savePromotion(db, PROMOTION);
    await launchEngagementCampaign(db, { ...CAMPAIGN, promotionId, name: "Earlier" });
    await launchEngagementCampaign(db, { ...CAMPAIGN, promotionId, name: "Last" });
    // Launched last but without the promotion, so crediting simply the newest campaign would pick
    // this one and fail the test.
    await launchEngagementCampaign(db, { ...CAMPAIGN, name: "Unrelated" });
    const { orderId } = await takeOrder(db, { customerId }, "item_tacos");
    // A cashier may record a redemption, unlike the configuration calls above, which need a
    // manager.
    const redeem = (discountAmount: number, fields = {}) =>
      recordPromotionRedemption(db, {
        authorizedByUserId: "user_cashier",
        orderId,
        promotionId,
        discountAmount,
        ...fields,
      });

    await expectRefusal(db, () => redeem(1, { promotionId: "none" }), "La promocion no existe.");
    await expectAllOrNothing(db, () => redeem(1000));
    const [first] = await rowsOf(db, "promotion_redemptions");
    // Redeeming again for the same order and promotion updates the first row: the id stays and the
    // discount goes from 1000 to 1500.
    await redeem(1500);
    expect(await rowsOf(db, "promotion_redemptions")).toMatchObject([
      { id: first?.id, discount_amount: 1500 },
    ]);
    // Keeps the campaigns with at least one redemption, so a credit given to "Earlier" or
    // "Unrelated" would appear as an extra entry.
    const credited = (await loadEngagementState(db))?.campaigns.filter(
      (each) => each.attribution.redeemedCount > 0,
    );
    // The recipient is now redeemed, which loadCampaigns also counts as sent and delivered, hence
    // 1 for both. The sale is credited once at 10000, although the redemption was recorded twice.
    expect(credited).toMatchObject([
      {
        name: "Last",
        promotionName: "Martes",
        attribution: { sentCount: 1, deliveredCount: 1, attributedSales: 10000 },
      },
    ]);
  });
});
