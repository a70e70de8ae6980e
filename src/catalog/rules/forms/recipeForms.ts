/*
 * Validates the recipe form and converts its ingredient rows and allergen ids between what is
 * edited and what is sent. A quantity is text while it is edited; the same parser reads recipe
 * yields and ingredient quantities, so both accept a decimal comma. Validation covers only the
 * recipe's own fields: ingredient rows are checked when they are converted, and that conversion
 * throws.
 */
import { formValidation, isBlank } from "#src/lib/formValidation.ts";
import type { AdminInventoryItem } from "#src/stock/rules/inventory/adminInventoryRecords.ts";
import { parseRecipeQuantity } from "../menuNumbers.ts";

const MIN_RECIPE_NAME_LENGTH = 2;
const MAX_RECIPE_NOTES_LENGTH = 2000;

export interface RecipeForm {
  name: string;
  yieldQuantity: string;
  yieldUnitCode: string;
  notes: string;
}

export function validateAdminRecipeForm(form: RecipeForm) {
  // The name is measured after trimming but the notes as typed, so spaces around the notes count
  // towards their limit.
  return formValidation({
    name: form.name.trim().length < MIN_RECIPE_NAME_LENGTH && "Captura el nombre de la receta.",
    yieldQuantity: parseRecipeQuantity(form.yieldQuantity) === null && "Captura un rendimiento valido.",
    yieldUnitCode: isBlank(form.yieldUnitCode) && "Selecciona una unidad.",
    notes:
      form.notes.length > MAX_RECIPE_NOTES_LENGTH &&
      `Las notas no pueden exceder ${MAX_RECIPE_NOTES_LENGTH} caracteres.`,
  });
}

/** An inventory article that a product consumes, as it is edited. */
export interface IngredientRow {
  ingredientId: string;
  ingredientName: string;
  /**
   * Kept as typed: "0,25" becomes 0.25 only in ingredientRowsToInput.
   */
  quantity: string;
  unit: string;
  /**
   * Taken from the article's default when the row is created, so a later change of that default
   * does not reach the row.
   */
  unitCostCents: number;
}

export function newIngredientRow(
  article: Pick<AdminInventoryItem, "id" | "name" | "unit_code" | "defaultCostCents">,
): IngredientRow {
  return {
    ingredientId: article.id,
    ingredientName: article.name,
    quantity: "1",
    unit: article.unit_code,
    unitCostCents: article.defaultCostCents,
  };
}

/**
 * The number is written with a decimal point, which the quantity parser also reads: 0.25 becomes
 * "0.25" and then 0.25 again.
 */
export function ingredientLineToRow(
  line: Omit<IngredientRow, "quantity"> & { quantity: number },
): IngredientRow {
  const { ingredientId, ingredientName, quantity, unit, unitCostCents } = line;
  return { ingredientId, ingredientName, quantity: String(quantity), unit, unitCostCents };
}

export function invalidQuantityMessage(articleName: string): string {
  return `Captura una cantidad valida para "${articleName}".`;
}

/** Throws the message to show for the first row whose quantity cannot be read. */
export function ingredientRowsToInput(rows: readonly IngredientRow[]) {
  // The position in the array becomes the sort order, from 0, so rows must be passed in the order
  // they are shown. One unreadable quantity stops the whole conversion, and no partial list is
  // returned.
  return {
    ingredients: rows.map((row, sortOrder) => {
      const quantity = parseRecipeQuantity(row.quantity);
      if (quantity === null) throw new Error(invalidQuantityMessage(row.ingredientName));
      return {
        ingredientId: row.ingredientId,
        quantity,
        unit: row.unit,
        unitCostCents: row.unitCostCents,
        sortOrder,
      };
    }),
  };
}

/**
 * The text can be read back by parseAdminCatalogAllergenIds, as long as no id contains a comma.
 */
export function allergensToText(allergens: readonly { id: string }[]): string {
  return allergens.map((allergen) => allergen.id).join(", ");
}

/** Ids separated by commas or line breaks, each once. */
export function parseAdminCatalogAllergenIds(text: string): string[] {
  // Trimming has to come before the set, or "a" and "a " would count as two ids. The set keeps the
  // order of first appearance.
  const ids = text.split(/[\r\n,]+/).map((id) => id.trim());
  return [...new Set(ids)].filter(Boolean);
}
