import type { WorkspaceMenuItem } from "#src/store/rules/workspace.ts";
import type { ProductMargin } from "../productMargin.ts";

/** All that this device knows of a product. Its lists hold inactive entries too; money is in cents. */
export type ProductProfile = {
  item: ProductProfileItem;
  ingredients: ProductRecipeLine[];
  allergens: ProductAllergen[];
  modifierGroups: ProductModifierGroup[];
  comboGroups: ProductComboGroup[];
};

export type ProductProfileItem = Omit<WorkspaceMenuItem, "sortOrder"> & ProductMargin & ProductFacts;

type ProductFacts = {
  description: string;
  internalNotes: string;
  barcode: string;
  estimatedCost: number;
  recipeCost: number;
  /** The recipe's cost when there is a recipe, else the estimate. */
  effectiveCost: number;
  /** A whole percentage. */
  taxRate: number;
  ingredientCount: number;
  allergenCount: number;
  modifierGroupCount: number;
  modifierOptionCount: number;
  comboGroupCount: number;
  comboOptionCount: number;
};

export type RecipeLine = {
  id: string;
  ingredientId: string;
  name: string;
  quantity: number;
  unit: string;
  unitCost: number;
  lineCost: number;
  sortOrder: number;
  allergens: string[];
};

type ProductRecipeLine = RecipeLine & { menuItemId: string };

export type ProductAllergen = {
  id: string;
  menuItemId: string;
  name: string;
  sources: string[];
  manual: boolean;
  recipe: boolean;
};

type ChoiceGroup<Option> = {
  id: string;
  name: string;
  minSelected: number;
  maxSelected: number;
  active: boolean;
  sortOrder: number;
  options: Option[];
};

export type ProductModifierOption = {
  id: string;
  groupId: string;
  name: string;
  priceDelta: number;
  active: boolean;
  sortOrder: number;
  ingredients: (RecipeLine & { modifierId: string })[];
};

export type ProductModifierGroup = ChoiceGroup<ProductModifierOption> & {
  menuItemId: string | null;
  categoryId: string | null;
  scope: "product";
};

export type ProductComboOption = {
  id: string;
  groupId: string;
  menuItemId: string;
  name: string;
  kitchenName: string;
  customerName: string;
  publicName: string;
  includedQuantity: number;
  extraPrice: number;
  active: boolean;
  /** Not active only because its product is paused. */
  soldOut: boolean;
  sortOrder: number;
};

export type ProductComboGroup = ChoiceGroup<ProductComboOption> & { comboMenuItemId: string };

type OfferableGroup = { active: boolean; minSelected: number; options: { active: boolean }[] };

/** The active groups that have something to choose, each with its active options. */
export function offeredGroups<Group extends OfferableGroup>(groups: readonly Group[]): Group[] {
  return groups.flatMap((group) => {
    const options = group.options.filter((option) => option.active);
    return group.active && options.length > 0 ? [{ ...group, options }] : [];
  });
}

/** An extra is picked once at most, so a group of them asks for no more than are on sale. */
export function offeredModifierGroups<Group extends OfferableGroup>(groups: readonly Group[]): Group[] {
  return offeredGroups(groups).map((group) => ({
    ...group,
    minSelected: Math.min(group.minSelected, group.options.length),
  }));
}

/** The parts that a combo should have and is sold without, as all their dishes have run out. */
export function soldOutParts({ comboGroups }: ProductProfile): ProductComboGroup[] {
  return comboGroups.filter(
    ({ active, minSelected, options }) =>
      active &&
      minSelected > 0 &&
      options.some((option) => option.soldOut) &&
      !options.some((option) => option.active),
  );
}

/** Whether adding the product opens the picker of modifiers and combo options, which also tells what has run out. */
export function offersChoices(profile: ProductProfile | null): boolean {
  if (!profile) return false;
  const offered = offeredGroups([...profile.modifierGroups, ...profile.comboGroups]);
  return offered.length > 0 || soldOutParts(profile).length > 0;
}
