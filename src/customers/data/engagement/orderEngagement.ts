/*
 * Connects an order with its customer and its promotions. For a charge it gathers the gift cards
 * and promotions usable at the order's branch, plus the organization's customers. Assigning a
 * customer also fills the gaps in the order's delivery contact. Recording a promotion stores one
 * redemption per order and promotion and, when the order has a customer, credits the sale to the
 * campaign message that reached him. The organization and branch are taken from the stored order,
 * not from the caller.
 */
import { requireAuditActor } from "#src/identity/data/audit.ts";
import type { Authorized } from "#src/identity/rules/authorization.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { wholeAmount } from "#src/lib/numbers.ts";
import { type CustomerContact, requireActiveCustomer } from "#src/orders/data/openOrder.ts";
import { findOrderRow, loadOrderRow } from "#src/orders/data/orderRows.ts";
import { updateOrder } from "#src/orders/data/orderState.ts";
import type { OrderRow } from "#src/orders/rules/orderRecords.ts";
import type { LocalDatabase, LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { upsertRows } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import type { ChargeEngagementOptions } from "../../rules/engagement/engagementRecords.ts";
import { loadCustomerChoices, loadGiftCards, loadPromotions } from "./engagementLists.ts";
import { requirePromotion } from "./promotions.ts";

type Redemption = Authorized & { orderId: string; promotionId: string; discountAmount: number };

/** What the charge screen offers for an order, in four queries. A missing order is offered nothing. */
export async function loadChargeEngagementOptions(
  db: SqlHandle,
  orderId: string,
): Promise<ChargeEngagementOptions> {
  const order = await findOrderRow(db, orderId);
  if (!order) return { customers: [], giftCards: [], promotions: [], selectedCustomerId: null };
  // The order's own branch decides what is usable, so cards and promotions tied to another branch
  // are not offered.
  const scope = { organizationId: order.organization_id, usableAt: order.branch_id };
  // The three reads do not depend on each other, only on the order's scope, so they are started
  // together.
  const [giftCards, promotions, customers] = await Promise.all([
    loadGiftCards(db, scope),
    loadPromotions(db, scope),
    loadCustomerChoices(db, scope.organizationId),
  ]);
  return { customers, giftCards, promotions, selectedCustomerId: order.customer_id };
}

/** An empty or null customer clears the order's; a delivery keeps whom it was going to. */
export function assignCustomerToOrder(
  db: LocalDatabase,
  { orderId, customerId }: { orderId: string; customerId?: string | null },
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const order = await loadOrderRow(tx, orderId);
    // The customer is checked against the order's organization before anything is written. An
    // empty string skips the check and becomes null.
    const customer = customerId ? await requireActiveCustomer(tx, customerId, order.organization_id) : null;
    await updateOrder(tx, orderId, { customer_id: customer?.id ?? null });
    if (customer) await completeDeliveryContact(tx, orderId, customer);
  });
}

/**
 * Fills only the blanks: NULLIF turns an empty text into null and COALESCE then takes the
 * customer's value. A delivery with the name "Recepcion" and an empty phone keeps the name and
 * gets the customer's phone. The customer's id is replaced in any case. An order without delivery
 * details matches no row, and nothing changes.
 */
async function completeDeliveryContact(tx: LocalTransaction, orderId: string, customer: CustomerContact) {
  await tx.runAsync(
    `UPDATE order_delivery_details SET customer_id = ?, customer_name = COALESCE(NULLIF(customer_name, ''), ?),
       phone = COALESCE(NULLIF(phone, ''), ?), address = COALESCE(NULLIF(address, ''), ?), sync_status = 'pending'
     WHERE order_id = ?`,
    [customer.id, customer.name, customer.phone, customer.address, orderId],
  );
}

/** Records a promotion that was applied as an order discount, which is where it was authorized. */
export function recordPromotionRedemption(db: LocalDatabase, input: Redemption): Promise<void> {
  // Opens a transaction for a caller that has none; code already inside one calls the other
  // function, so the redemption is kept or undone with the rest of its work.
  return withLocalTransaction(db, (tx) => recordPromotionRedemptionInTransaction(tx, input));
}

/** An order keeps one redemption of each promotion, with the amount last recorded. */
export async function recordPromotionRedemptionInTransaction(
  tx: LocalTransaction,
  input: Redemption,
): Promise<void> {
  const actor = await requireAuditActor(tx, input.authorizedByUserId);
  const order = await loadOrderRow(tx, input.orderId);
  // Called only for its error: a promotion that does not exist stops the recording before the
  // first write.
  await requirePromotion(tx, input.promotionId);

  const now = nowIso();
  const redemption = {
    id: createLocalId("promo_red"),
    organization_id: order.organization_id,
    branch_id: order.branch_id,
    promotion_id: input.promotionId,
    order_id: order.id,
    discount_amount: wholeAmount(input.discountAmount),
    created_by_user_id: actor.userId,
    created_at: now,
    sync_status: "pending",
  };
  // Matches on promotion and order instead of the id. Recording 50 and later 80 leaves one row
  // with the first id and the amount 80; the user and the creation time are also those of the
  // second recording, since only the id is kept.
  await upsertRows(tx, "promotion_redemptions", [redemption], {
    key: ["promotion_id", "order_id"],
    keep: ["id"],
  });
  // An order without a customer has no message to credit.
  if (order.customer_id) await attributeSaleToCampaign(tx, order, input.promotionId, now);
}

/** Credits the sale to the last message about this promotion that was sent to the order's customer. */
async function attributeSaleToCampaign(
  tx: LocalTransaction,
  order: OrderRow,
  promotionId: string,
  now: string,
) {
  // Takes one message, the latest by sending time, or by creation time when none was noted, with
  // the higher rowid settling a tie. Of two sent on Monday and Friday, Friday's gets the sale.
  // 'redeemed' is in the list so that recording again updates the same message instead of
  // crediting an older one. The amount is the order's total, not the discount. Without a match the
  // subquery is null and no row changes.
  await tx.runAsync(
    `UPDATE engagement_campaign_recipients SET status = 'redeemed', redeemed_at = ?, redeemed_order_id = ?,
       attributed_sale_amount = ?, updated_at = ?, sync_status = 'pending'
     WHERE id = (
       SELECT r.id FROM engagement_campaign_recipients r JOIN engagement_campaigns c ON c.id = r.campaign_id
       WHERE r.customer_id = ? AND c.promotion_id = ? AND r.status IN ('sent', 'delivered', 'redeemed')
       ORDER BY COALESCE(r.sent_at, r.created_at) DESC, r.rowid DESC LIMIT 1
     )`,
    [now, order.id, wholeAmount(order.total), now, order.customer_id, promotionId],
  );
}
