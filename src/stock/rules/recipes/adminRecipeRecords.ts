interface RecipeFields {
  /** Null for a recipe that serves every branch. */
  branchId: string | null;
  name: string;
  /** What one full batch yields. */
  yieldQuantity: number;
  yieldUnitCode: string;
  /** Made ahead in batches: a sale consumes the recipe, not its ingredients. */
  isStocked: boolean;
  notes: string;
  active: boolean;
}

/** An article's quantity in one full batch, not in a portion. */
export interface RecipeLineInput {
  ingredientId: string;
  quantity: number;
  unit_code: string;
}

export interface AdminRecipeInput extends RecipeFields {
  lines: RecipeLineInput[];
}

export interface AdminRecipe extends RecipeFields {
  id: string;
  organizationId: string;
  stockQuantity: number;
  minStockQuantity: number;
  lineCount: number;
  linkedMenuItemCount: number;
  createdAt: string;
  updatedAt: string;
}

interface AdminRecipeLine extends RecipeLineInput {
  id: string;
  sortOrder: number;
  notes: string;
  ingredientName: string;
}

export interface AdminRecipeDetail {
  recipe: AdminRecipe;
  lines: AdminRecipeLine[];
  expansion: { totalCostCents: number } | null;
  expansionError: string | null;
}

/** A dish consumes either an article or a recipe on each line; the other id is null. */
export interface MenuItemLineInput {
  ingredientId: string | null;
  recipeId: string | null;
  quantity: number;
  unit_code: string;
}

export interface AdminMenuItemLine extends MenuItemLineInput {
  id: string;
  label: string;
  sortOrder: number;
}

export interface AdminMenuItemLinesInput {
  menuItemId: string;
  /** The complete new list: it replaces every line of the dish. */
  lines: MenuItemLineInput[];
}

export interface AdminRecipeConsumptionResult {
  ordersProcessed: number;
  movementsCreated: number;
  ordersSkipped: number;
  errors: { orderId: string; reason: string }[];
}

export interface AdminProductionBatchInput {
  recipeId: string;
  /** The branch whose kitchen made it. */
  branchId: string;
  batchCount: number;
  /** What really came out, in the recipe's yield unit. */
  actualQuantity: number;
  notes: string;
}

export interface AdminProductionBatch extends AdminProductionBatchInput {
  id: string;
  organizationId: string;
  recipeName: string;
  expectedQuantity: number;
  /** Actual minus expected: negative is a loss. */
  varianceQuantity: number;
  variancePercent: number | null;
  unitCode: string;
  batchCostCents: number;
  unitCostCents: number;
  /** Article lines that had no cost. */
  missingCostCount: number;
  status: "recorded" | "voided";
  producedByUserId: string | null;
  occurredAt: string;
  createdAt: string;
}
