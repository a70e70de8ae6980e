// No screen leads here.

import { requireAuthorizedActor } from "#src/identity/data/audit.ts";
import type { AuditActor } from "#src/identity/rules/audit/auditEvent.ts";
import type { Authorized } from "#src/identity/rules/authorization.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { requiredText } from "#src/lib/text.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { insertRow, updateById } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import {
  createGiftCardCode,
  normalizeGiftCardCode,
  readCents,
} from "../../rules/engagement/engagementInput.ts";
import type { GiftCardRow } from "../../rules/engagement/giftCards.ts";
import { type OptionalText, trimmed, trimmedOrNull } from "../../rules/inputText.ts";
import { auditEngagement, resolveAuditBranchId } from "./engagementAudit.ts";

interface GiftCardInput extends Authorized {
  organizationId: string;
  /**
   * When blank or absent, the card is stored without a branch and so counts as usable at every
   * branch, while its audit event still goes under the oldest live one.
   */
  branchId?: string | null;
  customerId?: string | null;
  /** One is made up when none is given. */
  code?: OptionalText;
  amount: number | string;
  notes?: OptionalText;
  expiresAt?: OptionalText;
}

/**
 * The card, its first movement and the audit event are written in one transaction, so a failure in
 * any of them leaves no card behind. Answers the new card's id.
 */
export async function issueGiftCard(db: LocalDatabase, input: GiftCardInput): Promise<string> {
  // Read before the transaction opens, so a zero amount is turned down without touching the
  // database. The authorization check, the card and the movement then all use this same figure.
  const amount = readCents(input.amount);
  if (amount === 0) throw new Error("La gift card debe tener saldo mayor a cero.");

  return withLocalTransaction(db, async (tx) => {
    const action = "engagement.gift_card.issue";
    const actor = await requireAuthorizedActor(tx, input.authorizedByUserId, { action, amount });
    const branchId = await resolveAuditBranchId(tx, input.branchId);
    const card = await insertCard(tx, input, amount);
    await recordMovement(tx, card, actor, {
      type: "issue",
      balanceAfter: amount,
      reason: "Emision de gift card",
    });
    await auditEngagement(tx, actor, {
      ...cardEvent(card, branchId),
      action: "engagement.gift_card.issued",
      reason: trimmed(input.notes) || "Gift card emitida",
    });
    return card.id;
  });
}

/** Voiding a card that is already void changes nothing. */
export function voidGiftCard(
  db: LocalDatabase,
  input: Authorized & { giftCardId: string; reason: string },
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const action = "engagement.gift_card.void";
    const actor = await requireAuthorizedActor(tx, input.authorizedByUserId, { action });
    const reason = requiredText(input.reason, "Captura el motivo de anulacion.");
    // Needed for a card that has no branch of its own, but resolved for every card: without a live
    // branch this throws before anything is changed.
    const fallbackBranchId = await resolveAuditBranchId(tx);
    const card = await tx.getFirstAsync<GiftCardRow>(
      "SELECT * FROM gift_cards WHERE id = ?",
      input.giftCardId,
    );
    if (!card) throw new Error("La gift card no existe.");
    // Reached after the actor and the reason were checked, so a repeated call can still fail on
    // those. Going on instead would add a second movement, of amount 0, and a second event.
    if (card.status === "void") return;

    // The row stays, with its initial balance untouched, so the movements and events that point to
    // it keep their card.
    await updateById(tx, "gift_cards", card.id, {
      current_balance: 0,
      status: "void",
      sync_status: "pending",
    });
    // `card` is still the row as read before the update. Both the movement and the event take
    // their amount from its balance, so reading the card again here would record 0 instead of what
    // was voided.
    await recordMovement(tx, card, actor, { type: "void", balanceAfter: 0, reason });
    await auditEngagement(tx, actor, {
      ...cardEvent(card, card.branch_id ?? fallbackBranchId),
      action: "engagement.gift_card.voided",
      reason,
    });
  });
}

/**
 * Returns the row as written, so the movement and the event can be made from it without another
 * query.
 */
async function insertCard(tx: LocalTransaction, input: GiftCardInput, amount: number): Promise<GiftCardRow> {
  // The code is normalized before the lookup, so the form that is compared is the form that is
  // stored. An empty code counts as none and gets a generated one.
  const code = normalizeGiftCardCode(input.code || createGiftCardCode());
  // Codes are unique within an organization, so two organizations may use the same one. The status
  // is not tested: a void card keeps its code taken.
  const isTaken = await tx.getFirstAsync("SELECT 1 FROM gift_cards WHERE organization_id = ? AND code = ?", [
    input.organizationId,
    code,
  ]);
  // A generated code goes through the same test, and a clash throws instead of trying another.
  if (isTaken) throw new Error("Ya existe una gift card con ese código.");

  // Both balances start at the amount. Only the current one changes when the card is voided, so
  // the initial one goes on telling what was issued.
  const card = {
    id: createLocalId("gift"),
    organization_id: input.organizationId,
    branch_id: trimmedOrNull(input.branchId),
    customer_id: input.customerId || null,
    code,
    initial_balance: amount,
    current_balance: amount,
    status: "active",
    notes: trimmed(input.notes),
    issued_at: nowIso(),
    expires_at: trimmedOrNull(input.expiresAt),
    sync_status: "pending",
  };
  await insertRow(tx, "gift_cards", card);
  return card;
}

/** Issuing and voiding each move the card's whole balance. */
async function recordMovement(
  tx: LocalTransaction,
  card: GiftCardRow,
  actor: AuditActor,
  movement: { type: "issue" | "void"; balanceAfter: number; reason: string },
): Promise<void> {
  // The amount is the balance on the row handed in, and it is positive in both directions; the
  // type tells which way it went. Issuing 500 records amount 500 and balance 500. Voiding that
  // card with 320 left records amount 320 and balance 0.
  await insertRow(tx, "gift_card_movements", {
    id: createLocalId("gift_mov"),
    organization_id: card.organization_id,
    branch_id: card.branch_id,
    gift_card_id: card.id,
    type: movement.type,
    amount: card.current_balance,
    balance_after: movement.balanceAfter,
    reason: movement.reason,
    created_by_user_id: actor.userId,
    created_at: nowIso(),
    sync_status: "pending",
  });
}

/**
 * The part that both events share; the caller adds the action and the reason. The branch is passed
 * apart because the card's own may be null, which an event cannot have. The amount comes from the
 * row, so a void has to hand in the row from before its update.
 */
function cardEvent(card: GiftCardRow, branchId: string) {
  return {
    organizationId: card.organization_id,
    branchId,
    entityType: "gift_card",
    entityId: card.id,
    metadata: { amount: card.current_balance, code: card.code },
  };
}
