/*
 * Takes a manual stock movement from typed text to the input record. newMovementForm gives the
 * starting texts, describeOutcome previews the resulting stock, validateAdminInventoryMovementForm
 * finds what is wrong, and movementFormToInput converts the texts to a quantity and cents. Amounts
 * stay strings until that conversion, and the quantity is a signed difference, not a counted
 * total.
 */
import { formValidation, isBlank } from "#src/lib/formValidation.ts";
import { centsToDecimalText } from "#src/lib/money.ts";
import { formatQuantity } from "../stockTexts.ts";
import { moneyToCents, parseQuantity, readCents, readQuantity } from "../typedNumbers.ts";
import {
  ADMIN_INVENTORY_MANUAL_MOVEMENT_TYPES,
  type AdminInventoryItem,
  type AdminInventoryMovementInput,
  type ManualMovementType,
} from "./adminInventoryRecords.ts";

/**
 * The preview, the check and the conversion share this option, so a minus sign is accepted alike
 * in all three.
 */
const SIGNED = { allowNegative: true };

export interface AdminInventoryMovementForm {
  ingredientId: string;
  movementType: ManualMovementType;
  quantityDelta: string;
  unitCost: string;
  reason: string;
}

export function newMovementForm(
  movementType: ManualMovementType,
  item?: AdminInventoryItem,
): AdminInventoryMovementForm {
  // Waste starts at "-1" because quantityError refuses a positive waste.
  const isWaste = movementType === "waste";
  return {
    ingredientId: item?.id ?? "",
    movementType,
    quantityDelta: isWaste ? "-1" : "",
    unitCost: item ? centsToDecimalText(item.defaultCostCents) : "0",
    reason: isWaste ? "Merma" : "",
  };
}

/** What is there and what a typed difference makes of it: whoever types what was counted sees it doubled. */
export function describeOutcome(
  quantityDelta: string,
  { stockQuantity, unit_code }: Pick<AdminInventoryItem, "stockQuantity" | "unit_code">,
): string {
  // With 5 in stock, a difference of -2 announces 3 left. While the text gives no number, the
  // current stock is still shown, with a prompt.
  const difference = readQuantity(quantityDelta, SIGNED);
  const stock = `Hay ${formatQuantity(stockQuantity)} ${unit_code}`;
  if (difference === null) return `${stock}. Captura la diferencia.`;
  return `${stock}, quedarán ${formatQuantity(stockQuantity + difference)}.`;
}

export function validateAdminInventoryMovementForm(form: AdminInventoryMovementForm) {
  return formValidation({
    ingredientId: isBlank(form.ingredientId) && "Selecciona un artículo.",
    movementType:
      !ADMIN_INVENTORY_MANUAL_MOVEMENT_TYPES.includes(form.movementType) &&
      "Solo se capturan ajustes y mermas manualmente.",
    quantityDelta: quantityError(form),
    unitCost: readCents(form.unitCost) === null && "Captura un costo valido.",
  });
}

export function movementFormToInput(form: AdminInventoryMovementForm): AdminInventoryMovementInput {
  // A reason made only of spaces becomes undefined rather than an empty text.
  return {
    ingredientId: form.ingredientId,
    movementType: form.movementType,
    quantityDelta: parseQuantity(form.quantityDelta, SIGNED),
    unitCostCents: moneyToCents(form.unitCost),
    reason: form.reason.trim() || undefined,
  };
}

function quantityError({ quantityDelta, movementType }: AdminInventoryMovementForm): string | false {
  const quantity = readQuantity(quantityDelta, SIGNED);
  if (quantity === null) return "Captura una cantidad distinta de cero.";
  // The sign matters only for waste: 2 is refused there but passes as an adjustment.
  return movementType === "waste" && quantity > 0 && "La merma debe ser una cantidad negativa.";
}
