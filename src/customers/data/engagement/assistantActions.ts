// No screen leads here.

import type { Authorized } from "#src/identity/rules/authorization.ts";
import { DAY_MS, nowIso } from "#src/lib/dates.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { updateById } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { contactCampaignOf, raisedStockMinimum } from "../../rules/engagement/assistantPlans.ts";
import type { BusinessAssistantAction } from "../../rules/engagement/businessAssistant.ts";
import { type OptionalText, trimmed } from "../../rules/inputText.ts";
import { type Outcome, recordDecision, type Suggestion } from "./assistantDecisions.ts";
import { loadLowMarginProducts, loadLowStockIngredients } from "./assistantEvidence.ts";
import { launchCampaign } from "./campaigns.ts";
import { auditEngagement, requireConfigurer, resolveAuditBranchId } from "./engagementAudit.ts";
import { writePromotion } from "./promotions.ts";

/**
 * Added to the start instant for the end of the promotion. The message in createWeekPromotion
 * states the 7 days as fixed text, so the two have to change together.
 */
const WEEK_MS = 7 * DAY_MS;

type ActionInput = Authorized & { organizationId: string; action: BusinessAssistantAction };

/**
 * What an action hands back. recordDecision reads the Outcome part by named fields, so the message
 * reaches the caller but not the audit metadata.
 */
type Effect = Outcome & { message: string };

/**
 * The entity named here is what the action touched, such as the new promotion or the ingredient,
 * not the suggestion itself.
 */
interface AssistantActionResult {
  actionType: BusinessAssistantAction["type"];
  entityType: string;
  entityId: string;
  message: string;
}

/** The effect and the record of the decision commit together, so a retry never repeats the effect. */
export function executeBusinessAssistantAction(
  db: LocalDatabase,
  input: ActionInput,
): Promise<AssistantActionResult> {
  return withLocalTransaction(db, async (tx) => {
    // Authorization comes first and inside the transaction, so a refusal stops the work before
    // anything is written. The actor it returns signs the audit events that follow.
    const suggestion = { ...input, actor: await requireConfigurer(tx, input) };
    // The effect has to run before the record, because its outcome supplies the target id and the
    // details that recordDecision stores. If it throws, no decision is recorded and the suggestion
    // stays open.
    const effect = await carryOut(tx, suggestion);
    await recordDecision(tx, suggestion, "executed", effect);
    const { entityType, entityId, message } = effect;
    return { actionType: input.action.type, entityType, entityId, message };
  });
}

export function dismissBusinessAssistantAction(
  db: LocalDatabase,
  input: ActionInput & { reason?: OptionalText },
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const suggestion = { ...input, actor: await requireConfigurer(tx, input) };
    // Nothing else changes on a dismissal, so the suggestion stands as its own target. The || also
    // catches a reason that is empty after trimming, which ?? would let through.
    await recordDecision(tx, suggestion, "dismissed", {
      entityType: "assistant_action",
      entityId: input.action.id,
      reason: trimmed(input.reason) || "Sugerencia descartada desde el asistente",
    });
  });
}

/**
 * Each branch returns the same Effect shape, so the caller can record and report the outcome
 * without knowing which action ran.
 */
function carryOut(tx: LocalTransaction, suggestion: Suggestion): Promise<Effect> {
  switch (suggestion.action.type) {
    case "create_promotion":
      return createWeekPromotion(tx, suggestion);
    case "adjust_stock_minimum":
      return raiseMostUrgentMinimum(tx, suggestion);
    case "review_price":
      return reviewLowestMargin(tx, suggestion);
    case "contact_customer":
      return contactCustomers(tx, suggestion);
    default:
      // Thrown synchronously, as this function is not async, but the caller runs it inside an
      // async callback, so it still ends as a rejected promise.
      throw new Error("La acción del asistente no esta soportada.");
  }
}

async function createWeekPromotion(
  tx: LocalTransaction,
  { actor, organizationId }: Suggestion,
): Promise<Effect> {
  // This branch goes to the audit events only. The promotion is written without a branchId.
  const branchId = await resolveAuditBranchId(tx);
  const startsAt = nowIso();
  // The pattern's length is 10, so a start of 2026-05-04T09:30 gives "Promo asistente 2026-05-04".
  // Two promotions made on one date share the name and differ by id.
  const name = `Promo asistente ${startsAt.slice(0, "YYYY-MM-DD".length)}`;
  // Kept in one object so that the stored promotion and its audit metadata cannot disagree. The
  // 10% in the returned message is fixed text and does not follow this value.
  const terms = { type: "percent_order", value: 10, active: true } as const;
  const entityId = await writePromotion(tx, {
    organizationId,
    name,
    ...terms,
    startsAt,
    endsAt: new Date(Date.parse(startsAt) + WEEK_MS).toISOString(),
    requiresAuthorization: false,
  });
  const target = { branchId, entityType: "promotion", entityId };
  // The promotion gets its own event here, apart from the one recordDecision writes afterwards
  // about the suggestion.
  await auditEngagement(tx, actor, {
    organizationId,
    ...target,
    action: "engagement.promotion.saved",
    reason: "Promocion creada desde asistente",
    metadata: { ...terms, source: "assistant_action" },
  });
  return {
    ...target,
    reason: "Acción del asistente ejecutada",
    details: { promotionName: name, value: terms.value },
    message: "Promocion del 10% creada por 7 días.",
  };
}

async function raiseMostUrgentMinimum(tx: LocalTransaction, { organizationId }: Suggestion): Promise<Effect> {
  // The evidence is read again within the transaction instead of being taken from the suggestion,
  // so the ingredient is the one furthest below its minimum now. Stock 2 against 10 lacks 8 and
  // goes before stock 0 against 5.
  const [ingredient] = await loadLowStockIngredients(tx, organizationId);
  // Stock may have been refilled since the suggestion was shown. Throwing here comes before any
  // write.
  if (!ingredient) throw new Error("No hay ingredientes debajo del mínimo para ajustar.");
  const { id, branchId, name, stock, minimum } = ingredient;
  const nextMinimum = raisedStockMinimum(minimum);
  await updateById(tx, "ingredients", id, { min_stock_quantity: nextMinimum, updated_at: nowIso() });
  // The update overwrites the old minimum, so the details carry it into the audit event together
  // with the new one.
  return {
    branchId,
    entityType: "ingredient",
    entityId: id,
    reason: "Mínimo de inventario ajustado desde asistente",
    details: { ingredientName: name, previousMinimum: minimum, nextMinimum, stockQuantity: stock },
    message: `Mínimo de ${name} actualizado de ${minimum} a ${nextMinimum}.`,
  };
}

/**
 * The product itself is left as it is. The lasting result is the decision event, which holds the
 * price, cost and margin found at this moment.
 */
async function reviewLowestMargin(tx: LocalTransaction, { organizationId }: Suggestion): Promise<Effect> {
  const [product] = await loadLowMarginProducts(tx, organizationId);
  if (!product) throw new Error("No hay productos con margen bajo pendientes de revision.");
  const { id, branchId, name, price, unitCost, marginPercent } = product;
  return {
    branchId,
    entityType: "menu_item",
    entityId: id,
    reason: "Revision de precio registrada desde asistente",
    details: { productName: name, price, unitCost, marginPercent },
    message: `Revision de precio registrada para ${name}.`,
  };
}

async function contactCustomers(tx: LocalTransaction, suggestion: Suggestion): Promise<Effect> {
  const { actor, organizationId, action } = suggestion;
  const campaign = contactCampaignOf(action);
  // The form that takes a transaction is called because authorization is already done and the
  // campaign must commit together with the decision.
  const launched = await launchCampaign(tx, actor, { organizationId, ...campaign });
  const { name: campaignName, channel, segmentId } = campaign;
  const { campaignId, sentRecipients, skippedRecipients } = launched;
  // The outcome names no branch, so recordDecision has resolveAuditBranchId choose one without a
  // hint.
  return {
    entityType: "engagement_campaign",
    entityId: campaignId,
    reason: "Campana creada desde asistente",
    details: { campaignName, channel, segmentId, sentRecipients, skippedRecipients },
    message: `Campana enviada a ${sentRecipients} cliente(s). Omitidos: ${skippedRecipients}.`,
  };
}
