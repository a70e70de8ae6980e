import { invalidQuantityMessage, type RecipeForm } from "#src/catalog/rules/forms/recipeForms.ts";
import { parseRecipeQuantity } from "#src/catalog/rules/menuNumbers.ts";
import type { AdminInventoryItem } from "../inventory/adminInventoryRecords.ts";
import type { AdminRecipeDetail, AdminRecipeInput } from "./adminRecipeRecords.ts";

export interface RecipeDraftLine {
  /** Tells lines apart on screen, where an article may repeat; never sent. */
  key: string;
  refId: string;
  refName: string;
  quantity: string;
  unit_code: string;
}

/** A recipe while it is being edited. */
export interface RecipeDraft extends RecipeForm {
  /** Empty for every branch. */
  branchId: string;
  isStocked: boolean;
  active: boolean;
  lines: RecipeDraftLine[];
  /** Removing a line doesn't lower it, so no key is ever given twice. */
  linesAdded: number;
}

export const NEW_RECIPE_DRAFT: RecipeDraft = {
  name: "",
  yieldQuantity: "1",
  yieldUnitCode: "pcs",
  notes: "",
  branchId: "",
  isStocked: false,
  active: true,
  lines: [],
  linesAdded: 0,
};

export function recipeToDraft({ recipe, lines }: AdminRecipeDetail): RecipeDraft {
  return {
    name: recipe.name,
    yieldQuantity: String(recipe.yieldQuantity),
    yieldUnitCode: recipe.yieldUnitCode,
    notes: recipe.notes,
    branchId: recipe.branchId ?? "",
    isStocked: recipe.isStocked,
    active: recipe.active,
    lines: lines.map((line) => ({
      key: line.id,
      refId: line.ingredientId,
      refName: line.ingredientName,
      quantity: String(line.quantity),
      unit_code: line.unit_code,
    })),
    linesAdded: 0,
  };
}

export function withArticleLine(
  { lines, linesAdded }: RecipeDraft,
  { id, name, unit_code }: Pick<AdminInventoryItem, "id" | "name" | "unit_code">,
): Pick<RecipeDraft, "lines" | "linesAdded"> {
  const line = { key: `ing_${id}_${linesAdded}`, refId: id, refName: name, quantity: "1", unit_code };
  return { lines: [...lines, line], linesAdded: linesAdded + 1 };
}

/** What is wrong with the first line whose quantity cannot be read, if there is one. */
export function recipeLinesError({ lines }: RecipeDraft): string | null {
  const unreadable = lines.find(({ quantity }) => parseRecipeQuantity(quantity) === null);
  return unreadable ? invalidQuantityMessage(unreadable.refName) : null;
}

/** For a draft that has been validated. */
export function recipeDraftToInput(draft: RecipeDraft): AdminRecipeInput {
  return {
    branchId: draft.branchId || null,
    name: draft.name.trim(),
    yieldQuantity: parseRecipeQuantity(draft.yieldQuantity) ?? 0,
    yieldUnitCode: draft.yieldUnitCode,
    isStocked: draft.isStocked,
    notes: draft.notes.trim(),
    active: draft.active,
    lines: draft.lines.map(({ refId, quantity, unit_code }) => ({
      ingredientId: refId,
      quantity: parseRecipeQuantity(quantity) ?? 0,
      unit_code,
    })),
  };
}
