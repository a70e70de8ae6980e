/*
 * Creates, edits and disables promotions, and looks them up for code that needs an existing one.
 * Saving and disabling first check that the actor may configure, then write the promotion and its
 * audit event in the same transaction. The write itself stands apart from the permission check and
 * the audit, so that code inside another transaction can store a promotion too. A promotion is
 * switched off rather than deleted, which keeps it available to the redemptions that name it.
 */
import type { Authorized } from "#src/identity/rules/authorization.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { requiredText } from "#src/lib/text.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { updateById, upsertRows } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { readCents, readPositiveNumber } from "../../rules/engagement/engagementInput.ts";
import type { PromotionRules } from "../../rules/engagement/promotions.ts";
import { type OptionalText, trimmed, trimmedOrNull } from "../../rules/inputText.ts";
import { auditEngagement, requireConfigurer, resolveAuditBranchId } from "./engagementAudit.ts";

interface PromotionFields extends PromotionRules {
  /** Absent for a new promotion. */
  id?: string | null;
  organizationId: string;
  /**
   * When blank or absent it is stored as null, and the promotion is then usable at every branch.
   */
  branchId?: string | null;
  name: string;
  requiresAuthorization: boolean;
}

/**
 * The value may still be typed text here; `savePromotion` turns it into a number before the write.
 */
type PromotionInput = Authorized & Omit<PromotionFields, "value"> & { value: number | string };

export function savePromotion(db: LocalDatabase, input: PromotionInput): Promise<string> {
  return withLocalTransaction(db, async (tx) => {
    const actor = await requireConfigurer(tx, input);
    const branchId = await resolveAuditBranchId(tx, input.branchId);
    const { organizationId, type, active } = input;
    // The type decides how the value is read: a percentage as a plain number, anything else as an
    // amount in cents. The fallback of 0 makes an unusable percentage fail the next test instead
    // of being stored.
    const value = type === "percent_order" ? readPositiveNumber(input.value, 0) : readCents(input.value);
    if (value === 0) throw new Error("La promocion debe tener valor mayor a cero.");

    // `value` comes after the spread so that the number replaces the text that was typed.
    const id = await writePromotion(tx, { ...input, value });
    await auditEngagement(tx, actor, {
      organizationId,
      branchId,
      action: "engagement.promotion.saved",
      entityType: "promotion",
      entityId: id,
      reason: "Promocion guardada",
      metadata: { type, value, active },
    });
    return id;
  });
}

/**
 * Checks only the name. Permission, the limits of the value and the audit event are left to the
 * caller, who must do them in the same transaction.
 */
export async function writePromotion(tx: LocalTransaction, promotion: PromotionFields): Promise<string> {
  const now = nowIso();
  const row = {
    id: promotion.id || createLocalId("promo"),
    organization_id: promotion.organizationId,
    branch_id: trimmedOrNull(promotion.branchId),
    name: requiredText(promotion.name, "Captura el nombre de la promocion."),
    type: promotion.type,
    value: promotion.value,
    starts_at: trimmedOrNull(promotion.startsAt),
    ends_at: trimmedOrNull(promotion.endsAt),
    active: promotion.active,
    requires_authorization: promotion.requiresAuthorization,
    created_at: now,
    updated_at: now,
    sync_status: "pending",
  };
  // An edit keeps the organization and the creation time and replaces everything else. Fields left
  // out are therefore cleared, not preserved: saving a promotion without `endsAt` removes the end
  // date it had.
  await upsertRows(tx, "promotions", [row], { keep: ["organization_id", "created_at"] });
  return row.id;
}

export function disablePromotion(
  db: LocalDatabase,
  input: Authorized & { promotionId: string; reason?: OptionalText },
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const actor = await requireConfigurer(tx, input);
    // Resolved even when the promotion has its own branch, so disabling needs at least one live
    // branch.
    const fallbackBranchId = await resolveAuditBranchId(tx);
    const promotion = await requirePromotion(tx, input.promotionId);
    await updateById(tx, "promotions", promotion.id, {
      active: false,
      updated_at: nowIso(),
      sync_status: "pending",
    });
    // The organization and the branch come from the stored promotion, since the caller gives only
    // its id. The name goes into the metadata so that the event stays readable after a later
    // rename.
    await auditEngagement(tx, actor, {
      organizationId: promotion.organization_id,
      branchId: promotion.branch_id ?? fallbackBranchId,
      action: "engagement.promotion.disabled",
      entityType: "promotion",
      entityId: promotion.id,
      reason: trimmed(input.reason) || "Promocion desactivada",
      metadata: { name: promotion.name },
    });
  });
}

/**
 * Throws when the id is unknown, so callers can use the result without a null test. It looks at
 * existence alone: a disabled promotion or one past its dates is returned as well.
 */
export async function requirePromotion(tx: LocalTransaction, promotionId: string) {
  const promotion = await tx.getFirstAsync<{
    id: string;
    organization_id: string;
    branch_id: string | null;
    name: string;
  }>("SELECT id, organization_id, branch_id, name FROM promotions WHERE id = ?", promotionId);
  if (!promotion) throw new Error("La promocion no existe.");
  return promotion;
}
