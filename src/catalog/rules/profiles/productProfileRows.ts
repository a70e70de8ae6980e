import type { Stored } from "#src/store/rules/storedRow.ts";
import type {
  ProductComboGroup,
  ProductComboOption,
  ProductModifierGroup,
  ProductModifierOption,
  ProductProfileItem,
  RecipeLine,
} from "./productProfile.ts";

/** A menu item from the workspace or from its table, where the flags are 1 or 0. */
export type ProfiledMenuItem = Pick<
  ProductProfileItem,
  "id" | "organizationId" | "branchId" | "categoryId" | "name" | "price" | "station"
> & {
  kitchenName?: string | null;
  customerName?: string | null;
  publicName?: string | null;
  showOnSalesTicket?: boolean | number | null;
  requiresPreparation?: boolean | number | null;
  preparationAreaId?: string | null;
  preparationAreaName?: string | null;
  defaultCourse?: string | null;
  prepTimeMinutes?: number | null;
  active: boolean | number;
};

export type DetailsRow = Pick<
  ProductProfileItem,
  "description" | "internalNotes" | "barcode" | "estimatedCost"
> & {
  menuItemId: string;
  taxRateBps: number;
};

/** `ownerId` is the product or the modifier; `allergens` is a JSON list of names. */
export type RecipeRow = Omit<RecipeLine, "lineCost" | "allergens"> & { ownerId: string; allergens: string };

/** `sources` is joined by commas. */
export type AllergenRow = { id: string; menuItemId: string; name: string; sources: string };

export type ModifierGroupRow = Stored<Omit<ProductModifierGroup, "options" | "scope">>;

export type ModifierRow = Stored<Omit<ProductModifierOption, "ingredients">>;

export type ComboGroupRow = Stored<Omit<ProductComboGroup, "options">>;

export type ComboOptionRow = Stored<ProductComboOption>;

/** The rows of one product or of many: each product picks its own. */
export type ProductProfileRows = {
  details: readonly DetailsRow[];
  recipes: readonly RecipeRow[];
  allergens: readonly AllergenRow[];
  modifierGroups: readonly ModifierGroupRow[];
  modifiers: readonly ModifierRow[];
  modifierRecipes: readonly RecipeRow[];
  comboGroups: readonly ComboGroupRow[];
  comboOptions: readonly ComboOptionRow[];
};
