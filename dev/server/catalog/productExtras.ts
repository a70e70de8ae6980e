import type { AdminCatalogIngredientLine, AdminCatalogMedia } from "#src/catalog/rules/catalogRecords.ts";
import { DEFAULT_TAX_RATE_BPS } from "#src/store/rules/orderVocabulary.ts";
import type { Organization } from "../organization/organization.ts";
import { defineSection } from "../organization/sections.ts";

/** What the back office knows of a product beyond the row that devices get. */
export type ProductExtras = {
  description: string;
  taxRateBps: number;
  media: AdminCatalogMedia;
  allergenIds: string[];
  ingredients: AdminCatalogIngredientLine[];
  /** At the other branches. At its own, the product's row holds the price. */
  branchPrices: { branchId: string; priceCents: number; active: boolean }[];
  /** Off sale only because its category is. */
  heldByCategory: boolean;
  updatedAt: string;
};

export const NO_MEDIA: AdminCatalogMedia = {
  imageUrl: "",
  altText: "",
  objectKey: "",
  mimeType: "",
  fileBytes: 0,
};

export const catalog = defineSection("catalog", () => ({
  extrasByProduct: {} as Record<string, ProductExtras>,
  inactiveCategoryIds: [] as string[],
}));

export function productExtras(organization: Organization, menuItemId: string): ProductExtras {
  const { extrasByProduct } = catalog(organization);
  extrasByProduct[menuItemId] ??= {
    description: "",
    taxRateBps: DEFAULT_TAX_RATE_BPS,
    media: NO_MEDIA,
    allergenIds: [],
    ingredients: [],
    branchPrices: [],
    heldByCategory: false,
    updatedAt: organization.registeredAt,
  };
  return extrasByProduct[menuItemId];
}
