/*
 * Readers for recipes, their lines, production batches and the result of consuming sales. They
 * share one strict text reader for ids, names and units, and use defaults for notes and for
 * amounts the server may leave out. Smaller readers are nested in larger ones, so a bad line fails
 * the detail that holds it.
 */
import * as read from "#src/lib/readers.ts";
import type {
  AdminMenuItemLine,
  AdminProductionBatch,
  AdminRecipe,
  AdminRecipeConsumptionResult,
  AdminRecipeDetail,
} from "../rules/recipes/adminRecipeRecords.ts";

/**
 * Stricter than plain text: a recipe whose name is "" fails with "El backend devolvio name
 * invalido."
 */
const text = read.nonEmptyText;

/**
 * The flags go by truthiness, so a missing active reads as false and doesn't fail the recipe.
 */
export const recipe: read.Reader<AdminRecipe> = read.record({
  id: text,
  organizationId: text,
  branchId: read.textOrNull,
  name: text,
  yieldQuantity: read.number,
  yieldUnitCode: text,
  isStocked: Boolean,
  stockQuantity: read.numberOrZero,
  minStockQuantity: read.numberOrZero,
  notes: read.textOrEmpty,
  active: Boolean,
  lineCount: read.number,
  linkedMenuItemCount: read.number,
  createdAt: text,
  updatedAt: text,
});

/**
 * Without meta.total the count falls back to the items received: an empty reply gives 0, while a
 * total of 250 stands even when no items came.
 */
export const recipeList = read.map(
  read.record({
    items: read.list(recipe),
    meta: read.optional(read.record({ total: read.numberOrNull }), null),
  }),
  ({ items, meta }) => ({ items, total: meta?.total ?? items.length }),
);

const recipeLine = read.record({
  id: text,
  quantity: read.number,
  unit_code: text,
  sortOrder: read.number,
  notes: read.textOrEmpty,
  ingredientId: text,
  ingredientName: text,
});

const expansion = read.record({ totalCostCents: read.number });

export const recipeDetail: read.Reader<AdminRecipeDetail> = read.record({
  recipe,
  lines: read.list(recipeLine),
  // A missing expansion becomes null, and expansionError can then carry a text about it.
  expansion: (value: unknown) => (value ? expansion(value) : null),
  expansionError: read.textOrNull,
});

export const menuItemLine: read.Reader<AdminMenuItemLine> = read.record({
  id: text,
  ingredientId: read.textOrNull,
  recipeId: read.textOrNull,
  label: read.textOrEmpty,
  quantity: read.number,
  unit_code: text,
  sortOrder: read.number,
});

export const replacedLines = read.record({ menuItemId: text, lineCount: read.number });

export const consumptionResult: read.Reader<AdminRecipeConsumptionResult> = read.record({
  ordersProcessed: read.number,
  movementsCreated: read.number,
  ordersSkipped: read.number,
  errors: read.list(read.record({ orderId: text, reason: text })),
});

/**
 * A status other than "voided" reads as "recorded". variancePercent keeps null, so an unknown
 * percentage isn't shown as 0.
 */
export const productionBatch: read.Reader<AdminProductionBatch> = read.record({
  id: text,
  organizationId: text,
  branchId: text,
  recipeId: text,
  recipeName: text,
  batchCount: read.number,
  expectedQuantity: read.number,
  actualQuantity: read.numberOrZero,
  varianceQuantity: read.numberOrZero,
  variancePercent: read.numberOrNull,
  unitCode: text,
  batchCostCents: read.numberOrZero,
  unitCostCents: read.numberOrZero,
  missingCostCount: read.numberOrZero,
  status: read.oneOfOr(["voided"], "recorded"),
  notes: read.textOrEmpty,
  producedByUserId: read.textOrNull,
  occurredAt: text,
  createdAt: text,
});
