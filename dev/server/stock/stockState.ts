/*
 * Defines what an organization stores about its stock, with the lookups and sort orders the stock
 * code shares. `stock` hands out the live section, so pushing to its arrays or changing a found
 * record changes the state directly. That state is saved as JSON, so the section must hold plain
 * objects and arrays.
 */
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { AdminExpense } from "#src/stock/rules/expenses/adminExpenseRecords.ts";
import type {
  AdminInventoryItem,
  AdminInventoryMovement,
} from "#src/stock/rules/inventory/adminInventoryRecords.ts";
import type {
  AdminProductionBatch,
  AdminRecipe,
  MenuItemLineInput,
  RecipeLineInput,
} from "#src/stock/rules/recipes/adminRecipeRecords.ts";
import type {
  AdminSupplier,
  AdminSupplierPurchase,
} from "#src/stock/rules/suppliers/adminSupplierRecords.ts";
import { requireById } from "../http/errors.ts";
import type { Organization } from "../organization/organization.ts";
import { defineSection } from "../organization/sections.ts";

/**
 * The omitted members are not stored, so code that builds the full record has to supply them.
 */
export type Article = Omit<AdminInventoryItem, "lowStock" | "recipeCount">;
/**
 * Recipes carry their own lines, so no separate lookup is needed to expand a batch.
 */
export type Recipe = Omit<AdminRecipe, "lineCount" | "linkedMenuItemCount"> & { lines: RecipeLineInput[] };
/**
 * Keeps the supplier's id but not the name.
 */
export type Purchase = Omit<AdminSupplierPurchase, "supplierName">;
export type Expense = Omit<AdminExpense, "supplierName">;

/** `sourceId` names the purchase, batch or order that caused it. */
export type Movement = AdminInventoryMovement & { sourceId: string | null };

/**
 * The function supplies the empty starting value. `consumedOrderIds` is an array because a Set
 * would turn into an empty object in JSON.
 */
export const stock = defineSection("stock", () => ({
  articles: [] as Article[],
  movements: [] as Movement[],
  suppliers: [] as AdminSupplier[],
  purchases: [] as Purchase[],
  expenses: [] as Expense[],
  recipes: [] as Recipe[],
  /** What one portion of each dish consumes, by menu item. */
  dishLines: {} as Record<string, MenuItemLineInput[]>,
  batches: [] as AdminProductionBatch[],
  consumedOrderIds: [] as string[],
}));

/** The members that every new record starts with. */
export function newRecord(organization: Organization, kind: string) {
  // Read once, so that a new record has equal creation and update times.
  const now = nowIso();
  return { id: createLocalId(kind), organizationId: organization.id, createdAt: now, updatedAt: now };
}

/**
 * Throws for an unknown id instead of returning undefined, so callers can use the result at once.
 * What comes back is meant to be changed in place, as `addStock` does.
 */
export function requireArticle(organization: Organization, id: string): Article {
  return requireById(stock(organization).articles, id, "El artículo no existe.");
}

export function requireRecipe(organization: Organization, id: string): Recipe {
  return requireById(stock(organization).recipes, id, "La receta no existe.");
}

export function requireSupplier(organization: Organization, id: string): AdminSupplier {
  return requireById(stock(organization).suppliers, id, "El proveedor no existe.");
}

export function linesOfDish(organization: Organization, menuItemId: string): MenuItemLineInput[] {
  // A dish without an entry gets a fresh empty array that is not stored, so pushing to it would
  // save nothing.
  return stock(organization).dishLines[menuItemId] ?? [];
}

/**
 * Uses Spanish order, in which ñ is a letter of its own after n.
 */
export function byName(a: { name: string }, b: { name: string }): number {
  return a.name.localeCompare(b.name, "es");
}

/** Of two that happened at the same instant, the later one recorded comes first. */
export function newestFirst<Item extends { occurredAt: string }>(items: readonly Item[]): Item[] {
  // `toReversed` copies, so the stored array keeps its order. The sort is stable, so A then B at
  // the same instant come out as B, A.
  return items.toReversed().sort((a, b) => b.occurredAt.localeCompare(a.occurredAt));
}
