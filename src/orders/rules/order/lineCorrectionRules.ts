/*
 * Decides whether an order line may be corrected in place, and describes the correction once made.
 * The decision runs in two steps: payments and status first say whether the line may be touched at
 * all, then the old and new product are compared to choose between editing the line and cancelling
 * it to capture another. The functions are pure: they take plain values and return a verdict with
 * its reason in Spanish, leaving the caller to act on it.
 */
import type { OrderLineStatus } from "#src/store/rules/orderVocabulary.ts";

/** As the menu has it now. */
type Product = { menuItemId: string; variantGroupId: string | null; preparationAreaId: string | null };

type ProductChange = { from: Product; to: Product; status: OrderLineStatus };

/**
 * A missing paidAmount counts as nothing paid.
 */
type LineState = { status: OrderLineStatus; orderPaid: boolean; paidAmount?: number };

type LineDescription = { productName: string; quantity: number; modifierNames: readonly string[] };

type LineChangeKind = "same_product" | "sibling_variant" | "unrelated_product";

export type LineCorrectability =
  { allowed: false; reason: string } | { allowed: true; requiresAuthorization: boolean };

/**
 * An edit never carries the kind "unrelated_product", so code that handles an edit has just two
 * kinds to deal with.
 */
export type LineCorrectionDecision =
  | { action: "blocked" | "cancel_and_recapture"; reason: string }
  | {
      action: "edit";
      kind: Exclude<LineChangeKind, "unrelated_product">;
      requiresAuthorization: boolean;
      requiresKitchenReprint: boolean;
    };

export type LineCorrectionOptions = {
  lineId: string;
  orderId: string;
  menuItemId: string;
  productName: string;
  quantity: number;
  status: OrderLineStatus;
  orderPaid: boolean;
  /** Empty when the line may be corrected. */
  blockedReason: string;
  requiresAuthorization: boolean;
  variants: { menuItemId: string; label: string; price: number; current: boolean }[];
  modifierGroups: {
    id: string;
    name: string;
    minSelected: number;
    maxSelected: number;
    options: { id: string; name: string; priceDelta: number; selected: boolean }[];
  }[];
};

export type LineCorrectionResult = {
  revision: number;
  /** Empty when nothing changed. */
  summary: string;
  requiresKitchenReprint: boolean;
};

/**
 * The same menu item passes whatever its status. Another item passes only as a sibling from the
 * same variant group, and after sending only if its preparation area is unchanged.
 */
function clasificarCambioDeLinea({ from, to, status }: ProductChange): LineChangeKind {
  if (from.menuItemId === to.menuItemId) return "same_product";
  // The owner types the group's name at each size.
  const [group, otherGroup] = [from, to].map(({ variantGroupId }) => variantGroupId?.toLowerCase());
  // Two products without a group both give undefined here. Without the first test they would
  // compare equal and any two such products would pass for sizes of one dish.
  const areSiblings = group !== undefined && group === otherGroup;
  // Once sent, a size made in another area would need a ticket of its own there.
  const keepsTicket = status === "draft" || from.preparationAreaId === to.preparationAreaId;
  return areSiblings && keepsTicket ? "sibling_variant" : "unrelated_product";
}

/**
 * The checks run from the widest obstacle to the narrowest, and the first that applies gives the
 * reason: a cancelled line on a paid order reports the payment, not the cancellation.
 */
export function puedeCorregirseLaLinea({ status, orderPaid, paidAmount = 0 }: LineState): LineCorrectability {
  if (orderPaid) return { allowed: false, reason: "La orden ya se cobro. Usa una devolucion o un ajuste." };
  if (paidAmount > 0) return { allowed: false, reason: "Esta linea ya tiene pagos aplicados." };
  if (status === "cancelled")
    return { allowed: false, reason: "La linea esta cancelada. Captura una nueva." };
  // A draft can be corrected freely; any other status that gets this far needs authorization.
  return { allowed: true, requiresAuthorization: status !== "draft" };
}

/**
 * Whether the line may be touched is settled before the products are compared, so a paid line is
 * blocked even when the change would be a mere change of size.
 */
export function decidirCorreccionDeLinea(change: LineState & ProductChange): LineCorrectionDecision {
  const correctability = puedeCorregirseLaLinea(change);
  if (!correctability.allowed) return { action: "blocked", reason: correctability.reason };
  const kind = clasificarCambioDeLinea(change);
  if (kind === "unrelated_product") {
    return {
      action: "cancel_and_recapture",
      reason: "Es otro platillo. Cancela la linea y captura el nuevo.",
    };
  }
  return {
    action: "edit",
    kind,
    requiresAuthorization: correctability.requiresAuthorization,
    requiresKitchenReprint: change.status !== "draft",
  };
}

/**
 * Modifiers are compared by name, so reordering them is no change. Going from 1 to 2 units and
 * adding Queso gives "cantidad 1 -> 2 | + Queso"; with no difference the label is empty and
 * hasChanges is false.
 */
export function describirCorreccion({ before, after }: { before: LineDescription; after: LineDescription }): {
  label: string;
  hasChanges: boolean;
} {
  const added = after.modifierNames.filter((name) => !before.modifierNames.includes(name));
  const removed = before.modifierNames.filter((name) => !after.modifierNames.includes(name));
  const parts: string[] = [];
  if (before.productName !== after.productName) parts.push(`${before.productName} -> ${after.productName}`);
  if (before.quantity !== after.quantity) parts.push(`cantidad ${before.quantity} -> ${after.quantity}`);
  if (added.length > 0) parts.push(`+ ${added.join(", ")}`);
  if (removed.length > 0) parts.push(`- ${removed.join(", ")}`);
  return { label: parts.join(" | "), hasChanges: parts.length > 0 };
}
