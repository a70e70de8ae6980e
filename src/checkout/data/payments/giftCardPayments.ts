/*
 * Finds gift cards that can be charged and moves their balance when a payment is taken or
 * annulled. Redeeming works from a card row such as the lookup returns, while restoring finds the
 * card through the redemption movement that carries the payment's id. Both end in moveBalance,
 * which writes the card and a movement row in the caller's transaction, so the balance and its
 * history change together.
 */
import { bareGiftCardCode, type GiftCardRow } from "#src/customers/rules/engagement/giftCards.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow, updateById } from "#src/store/database/sql.ts";

interface GiftCardMovement {
  organizationId: string;
  branchId: string;
  orderId: string;
  paymentId: string;
  amount: number;
  actorUserId: string;
  createdAt: string;
}

const CARDS = "SELECT id, organization_id, branch_id, code, current_balance, status FROM gift_cards";

/** By id, else by code. A card expires only through its status: its date is not looked at. */
export async function requireRedeemableGiftCard(
  db: SqlHandle,
  input: {
    organizationId: string;
    branchId: string;
    giftCardId?: string | null;
    giftCardCode?: string | null;
  },
): Promise<GiftCardRow> {
  const code = bareGiftCardCode(input.giftCardCode ?? "");
  // A given id wins even when a code is given too. With neither, null is bound, and comparing a
  // column to NULL with = matches no row, so the lookup ends in the first error below.
  const card = await db.getFirstAsync<GiftCardRow>(
    `${CARDS} WHERE organization_id = ? AND ${input.giftCardId ? "id" : "code"} = ?`,
    [input.organizationId, input.giftCardId || code || null],
  );
  if (!card) throw new Error("Selecciona una gift card valida.");
  if (card.status !== "active") throw new Error("La gift card no esta activa.");
  // A card without a branch can be used in any branch of its organization.
  if (card.branch_id && card.branch_id !== input.branchId) {
    throw new Error("La gift card pertenece a otra sucursal.");
  }
  if (card.current_balance <= 0) throw new Error("La gift card no tiene saldo disponible.");
  return card;
}

export function redeemGiftCard(
  tx: LocalTransaction,
  { giftCard, ...movement }: GiftCardMovement & { giftCard: GiftCardRow },
): Promise<void> {
  // Spending 3000 of 3000 leaves 0 and marks the card redeemed; spending 3000 of 5000 leaves 2000
  // and keeps it active.
  const balance = Math.max(0, giftCard.current_balance - movement.amount);
  const card = { id: giftCard.id, balance, status: balance === 0 ? "redeemed" : "active" };
  return moveBalance(tx, card, { ...movement, type: "redemption", reason: "Cobro con gift card" });
}

/** Gives an annulled payment back to its card: money that a guest has back must be spendable, whatever the card was. */
export async function restoreGiftCardRedemption(
  tx: LocalTransaction,
  movement: GiftCardMovement & { reason: string },
): Promise<void> {
  const card = await tx.getFirstAsync<GiftCardRow>(
    `${CARDS} WHERE id = (
       SELECT gift_card_id FROM gift_card_movements WHERE payment_id = ? AND type = 'redemption'
       ORDER BY created_at DESC LIMIT 1
     )`,
    movement.paymentId,
  );
  // A payment without a redemption movement has no card to credit.
  if (!card) return;
  // A redeemed card at 0 that gets 3000 back is active again with 3000. The original redemption
  // row stays, and the return is added as a separate adjust movement.
  const balance = Math.max(0, card.current_balance + movement.amount);
  await moveBalance(tx, { id: card.id, balance, status: "active" }, { ...movement, type: "adjust" });
}

async function moveBalance(
  tx: LocalTransaction,
  card: { id: string; balance: number; status: string },
  movement: GiftCardMovement & { type: "redemption" | "adjust"; reason: string },
): Promise<void> {
  await updateById(tx, "gift_cards", card.id, {
    current_balance: card.balance,
    status: card.status,
    sync_status: "pending",
  });
  await insertRow(tx, "gift_card_movements", {
    id: createLocalId("gift_mov"),
    organization_id: movement.organizationId,
    branch_id: movement.branchId,
    gift_card_id: card.id,
    order_id: movement.orderId,
    payment_id: movement.paymentId,
    type: movement.type,
    amount: movement.amount,
    balance_after: card.balance,
    reason: movement.reason,
    created_by_user_id: movement.actorUserId,
    created_at: movement.createdAt,
    sync_status: "pending",
  });
}
