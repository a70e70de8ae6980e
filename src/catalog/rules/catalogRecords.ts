import type { AdminCatalogStation } from "./catalogStations.ts";

interface BranchRecord {
  id: string;
  organizationId: string;
  branchId: string;
  active: boolean;
  sortOrder: number;
  updatedAt: string;
}

export interface AdminCatalogCategory extends BranchRecord {
  name: string;
  itemCount: number;
  createdAt: string;
}

export interface AdminCatalogProduct extends BranchRecord {
  station: AdminCatalogStation;
  categoryId: string;
  categoryName: string;
  name: string;
  publicName: string;
  priceCents: number;
  preparationAreaId: string | null;
  preparationAreaName: string | null;
  taxRateBps: number;
  estimatedCostCents: number;
  modifierGroupCount: number;
  ingredientCount: number;
  prepTimeMinutes: number;
  /** Shared by the products that are sizes of one dish. */
  variantGroupId: string | null;
  variantLabel: string;
  variantSortOrder: number;
  /** Empty when the product has no image. */
  imageUrl: string;
  imageAlt: string;
}

/** What a modifier group and a combo group have in common. */
export interface AdminCatalogOptionGroup extends BranchRecord {
  productId: string;
  name: string;
  minSelected: number;
  maxSelected: number;
  createdAt: string;
}

export interface AdminCatalogModifier extends BranchRecord {
  groupId: string;
  name: string;
  /** Negative when the option lowers the price. */
  priceDeltaCents: number;
  createdAt: string;
}

export interface AdminCatalogModifierGroup extends AdminCatalogOptionGroup {
  modifiers: AdminCatalogModifier[];
}

export interface AdminCatalogComboOption extends BranchRecord {
  groupId: string;
  menuItemId: string;
  menuItemName: string;
  includedQuantity: number;
  extraPriceCents: number;
  createdAt: string;
}

export interface AdminCatalogComboGroup extends AdminCatalogOptionGroup {
  options: AdminCatalogComboOption[];
}

export interface AdminCatalogAllergen {
  source: "manual" | "recipe";
  id: string;
  name: string;
}

/** An inventory article that the product consumes, per unit sold. */
export interface AdminCatalogIngredientLine {
  id: string;
  ingredientId: string;
  ingredientName: string;
  quantity: number;
  unit: string;
  unitCostCents: number;
  sortOrder: number;
}

export interface AdminCatalogBranchPrice {
  branchId: string;
  branchName: string;
  priceCents: number;
  active: boolean;
}

export interface AdminCatalogMedia {
  imageUrl: string;
  altText: string;
  objectKey: string;
  mimeType: string;
  fileBytes: number;
}

/** How the product reads on each channel. */
export interface AdminCatalogPreview {
  posTitle: string;
  publicTitle: string;
  customerDescription: string;
  priceCents: number;
  modifiersSummary: string;
  allergens: string[];
  imageUrl: string;
}

export interface AdminCatalogProductDetail {
  product: AdminCatalogProduct;
  modifierGroups: AdminCatalogModifierGroup[];
  comboGroups: AdminCatalogComboGroup[];
  ingredients: AdminCatalogIngredientLine[];
  allergens: AdminCatalogAllergen[];
  branchPrices: AdminCatalogBranchPrice[];
  media: AdminCatalogMedia;
  preview: AdminCatalogPreview;
}

export type CatalogStatusFilter = "active" | "inactive" | "all";

export interface AdminCatalogListParams {
  branchId?: string;
  categoryId?: string;
  status?: CatalogStatusFilter;
  search?: string;
  page?: number;
  pageSize?: number;
  sort?: string;
}

export interface MenuItemCost {
  menuItemId: string;
  branchId: string;
  name: string;
  categoryName: string | null;
  /** In cents, fractions of a cent included. */
  unitCost: number;
  priceCents: number;
  marginCents: number;
  /** Null when the product has no price. */
  marginBps: number | null;
  /** The recipe lines without a cost: above 0, `unitCost` is incomplete. */
  missingCostCount: number;
  belowMarginThreshold: boolean;
  costChanged: boolean;
  costChangedAt: string | null;
  computedAt: string | null;
}
