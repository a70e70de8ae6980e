/*
 * Records the production of a stocked recipe. The recipe's lines are expanded and priced first,
 * then the batch is stored, and last the movements are written under the batch's id. Whatever can
 * be refused is refused before the first change to the state.
 */
import { roundedAverage, roundHalfUp } from "#src/lib/numbers.ts";
import { normalizeQuantity } from "#src/stock/rules/inventoryRules.ts";
import type {
  AdminProductionBatch,
  AdminProductionBatchInput,
} from "#src/stock/rules/recipes/adminRecipeRecords.ts";
import { badRequest } from "../http/errors.ts";
import type { Organization } from "../organization/organization.ts";
import { addStock, takeStock } from "./movements.ts";
import { batchUsage, costOf } from "./recipeUsage.ts";
import { newRecord, requireRecipe, stock } from "./stockState.ts";

/** The articles leave; the recipe enters with what it promises and is corrected to what came out. */
export function produceBatch(
  organization: Organization,
  input: AdminProductionBatchInput,
  producedByUserId: string,
): AdminProductionBatch {
  const recipe = requireRecipe(organization, input.recipeId);
  if (!recipe.isStocked) throw badRequest("Esta receta no se produce por lote.");
  // Throws if an article is gone or a unit does not convert, while the stock is still untouched.
  const usages = batchUsage(organization, recipe, input.batchCount);
  // A yield of 10 made 3 times promises 30; if 28 came out, the variance is -2.
  const expectedQuantity = normalizeQuantity(recipe.yieldQuantity * input.batchCount);
  const varianceQuantity = normalizeQuantity(input.actualQuantity - expectedQuantity);
  const batchCostCents = roundHalfUp(costOf(usages));
  const record = newRecord(organization, "batch");
  // Order matters in these spreads: the computed members come last and win over members of the
  // same name in the input.
  const batch: AdminProductionBatch = {
    ...record,
    ...input,
    recipeName: recipe.name,
    expectedQuantity,
    varianceQuantity,
    variancePercent: roundedAverage(varianceQuantity * 100, expectedQuantity),
    unitCode: recipe.yieldUnitCode,
    batchCostCents,
    unitCostCents: roundedAverage(batchCostCents, input.actualQuantity),
    missingCostCount: usages.filter(({ unitCostCents }) => unitCostCents === 0).length,
    status: "recorded",
    producedByUserId,
    occurredAt: record.createdAt,
  };
  stock(organization).batches.push(batch);

  // Sharing the batch id as `sourceId` lets `reverseMovements` undo inputs, output and variance
  // together.
  const cause = { reason: `Lote de ${recipe.name}`, branchId: batch.branchId, sourceId: batch.id };
  // The unit cost rests on the actual quantity: 5600 cents over 28 units is 200 each, even when 30
  // were expected.
  const output = (quantity: number) => ({ item: recipe, quantity, unitCostCents: batch.unitCostCents });
  for (const usage of usages) takeStock(organization, usage, { ...cause, type: "production_input" });
  addStock(organization, output(expectedQuantity), { ...cause, type: "production_output" });
  // Output and variance add up to what came out, 30 - 2 = 28. An exact batch gets no variance
  // movement.
  if (varianceQuantity !== 0)
    addStock(organization, output(varianceQuantity), { ...cause, type: "production_variance" });
  return batch;
}
