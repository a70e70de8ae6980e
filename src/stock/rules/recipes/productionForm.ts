/*
 * Turns the typed result of a production run into a preview and then into the input to record.
 * previewProduction tolerates unfinished text so it can run while someone types, whereas
 * productionFormToInput throws on the first thing missing. Both read the batch count and the
 * result with the same parsers, and describeBatch words the recorded batch afterwards.
 */
import { parseRecipeQuantity } from "#src/catalog/rules/menuNumbers.ts";
import { normalizeQuantity } from "../inventoryRules.ts";
import { readPlainNumber } from "../typedNumbers.ts";
import type { AdminProductionBatch, AdminProductionBatchInput, AdminRecipe } from "./adminRecipeRecords.ts";

export interface ProductionForm {
  batchCount: string;
  actualQuantity: string;
  notes: string;
}

type ProducedRecipe = Pick<AdminRecipe, "id" | "branchId" | "yieldQuantity" | "yieldUnitCode">;

/**
 * The result starts empty, so the form can't be converted until someone types what came out.
 */
export const NEW_PRODUCTION_FORM: ProductionForm = { batchCount: "1", actualQuantity: "", notes: "" };

/** What the recipe promises for the typed batches, and how the typed result compares. */
export function previewProduction(recipe: ProducedRecipe, form: ProductionForm) {
  // A yield of 5 and "2" batches promise 10. An unreadable count promises 0 instead of failing.
  const expected = normalizeQuantity(recipe.yieldQuantity * (parseRecipeQuantity(form.batchCount) ?? 0));
  const actual = readPlainNumber(form.actualQuantity);
  // Rounding makes the comparison with 0 in describeVariance dependable: 5.1 - 5 is not exactly
  // 0.1 in floating point, but becomes 0.1 here.
  const variance = actual === null ? null : normalizeQuantity(actual - expected);
  return { expected, isLoss: (variance ?? 0) < 0, verdict: describeVariance(variance, recipe.yieldUnitCode) };
}

function describeVariance(variance: number | null, unit: string): string {
  if (variance === null) return "Captura lo que salio para ver la merma.";
  if (variance === 0) return "Rindio exactamente lo esperado.";
  if (variance > 0) return `Salieron ${variance} ${unit} de mas.`;
  // Only negative variances get here, so the minus shows the loss as a positive amount: -0.5 reads
  // "Merma de 0.5 kg".
  return `Merma de ${-variance} ${unit}. Se registra como merma de produccion, aparte de la que capturas a mano.`;
}

/** Throws the sentence to show for the first thing that is missing. */
export function productionFormToInput(
  recipe: ProducedRecipe,
  form: ProductionForm,
  deviceBranchId: string | null | undefined,
): AdminProductionBatchInput {
  const batchCount = parseRecipeQuantity(form.batchCount);
  if (batchCount === null) throw new Error("Captura cuantas tandas se hicieron.");
  const actualQuantity = readPlainNumber(form.actualQuantity);
  // Zero is accepted, since a whole batch can be lost; only a missing, unreadable or negative
  // result is refused.
  if (actualQuantity === null || actualQuantity < 0)
    throw new Error("Captura cuanto salio de verdad. Puede ser cero.");
  // The recipe's own branch wins. The device's branch serves only recipes shared by all branches,
  // and with neither there is nowhere to record the batch.
  const branchId = recipe.branchId ?? deviceBranchId;
  if (!branchId) throw new Error("Elige una sucursal: la produccion se registra en la cocina donde se hizo.");
  return { recipeId: recipe.id, branchId, batchCount, actualQuantity, notes: form.notes.trim() };
}

export function describeBatch({ varianceQuantity, actualQuantity, unitCode }: AdminProductionBatch): string {
  return varianceQuantity < 0
    ? `Lote registrado. Merma de ${-varianceQuantity} ${unitCode}.`
    : `Lote registrado: ${actualQuantity} ${unitCode}.`;
}
