/*
 * Builds product profiles out of flat rows that hold many products together. For one product it
 * picks the rows that belong to it, nests recipe lines under modifier options and options under
 * their groups, and derives costs and counts from the finished lists. The lists therefore have to
 * be mapped before the product's own fields. Inactive groups and options are kept, and the rows
 * passed in are not changed.
 */
import { roundHalfUp, sumBy } from "#src/lib/numbers.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";
import { normalizeKitchenCourse } from "#src/store/rules/kitchenCourses.ts";
import { DEFAULT_PREP_MINUTES } from "#src/store/rules/orderVocabulary.ts";
import { withActiveFlag } from "#src/store/rules/storedRow.ts";
import { calculateProductMargin } from "../productMargin.ts";
import type {
  ProductAllergen,
  ProductComboGroup,
  ProductComboOption,
  ProductModifierGroup,
  ProductProfile,
  ProductProfileItem,
  RecipeLine,
} from "./productProfile.ts";
import type {
  AllergenRow,
  ComboOptionRow,
  DetailsRow,
  ProductProfileRows,
  ProfiledMenuItem,
  RecipeRow,
} from "./productProfileRows.ts";

type ProfileLists = Omit<ProductProfile, "item">;

export function mapProductProfile(item: ProfiledMenuItem, rows: ProductProfileRows): ProductProfile {
  const lists: ProfileLists = {
    ingredients: recipeOf(item.id, rows.recipes).map((line) => ({ ...line, menuItemId: item.id })),
    allergens: byName(rows.allergens.filter((row) => row.menuItemId === item.id)).map(mapAllergen),
    modifierGroups: modifierGroupsOf(item, rows),
    comboGroups: comboGroupsOf(item, rows),
  };
  // A product may have no details row; its texts are then empty and its tax rate and estimated
  // cost 0.
  const details = rows.details.find((row) => row.menuItemId === item.id);
  return {
    item: { ...mapMenuItem(item), ...mapDetails(details), ...costs(item, lists, details), ...counts(lists) },
    ...lists,
  };
}

export function mapProductProfileSummaries(
  items: readonly ProfiledMenuItem[],
  rows: ProductProfileRows,
): ProductProfileItem[] {
  // The full profile is built for each product even though its lists are dropped, because the
  // costs and counts come from them.
  return byName(items).map((item) => mapProductProfile(item, rows).item);
}

function mapMenuItem(item: ProfiledMenuItem) {
  const { id, organizationId, branchId, categoryId, name, price, station } = item;
  // Only a missing value counts as true; a 0 stays false, which "||" would turn into true.
  const requiresPreparation = Boolean(item.requiresPreparation ?? true);
  // The area is null when nothing is prepared, but an empty id when preparation is needed and no
  // area is set. The area's name falls back to "Cocina" when it is empty as well as when it is
  // missing.
  return {
    id,
    organizationId,
    branchId,
    categoryId,
    name,
    kitchenName: item.kitchenName ?? "",
    customerName: item.customerName ?? "",
    publicName: item.publicName ?? "",
    price,
    station,
    showOnSalesTicket: Boolean(item.showOnSalesTicket ?? true),
    requiresPreparation,
    preparationAreaId: requiresPreparation ? (item.preparationAreaId ?? "") : null,
    preparationAreaName: requiresPreparation ? item.preparationAreaName || "Cocina" : null,
    defaultCourse: normalizeKitchenCourse(item.defaultCourse),
    prepTimeMinutes: wholeUnits(item.prepTimeMinutes, DEFAULT_PREP_MINUTES),
    active: Boolean(item.active),
  };
}

function mapDetails(details: DetailsRow | undefined) {
  // The rate is rounded to a whole percentage, so 1600 gives 16 and 850 gives 9.
  return {
    description: details?.description ?? "",
    internalNotes: details?.internalNotes ?? "",
    barcode: details?.barcode ?? "",
    taxRate: roundHalfUp((details?.taxRateBps ?? 0) / 100),
  };
}

function costs({ price }: ProfiledMenuItem, { ingredients }: ProfileLists, details: DetailsRow | undefined) {
  const estimatedCost = details?.estimatedCost ?? 0;
  const recipeCost = sumBy(ingredients, (line) => line.lineCost);
  // The number of lines decides, not their cost: a recipe that costs 0 still replaces the
  // estimate. Ingredients of modifiers are not part of this cost.
  const effectiveCost = ingredients.length > 0 ? recipeCost : estimatedCost;
  return {
    estimatedCost,
    recipeCost,
    effectiveCost,
    ...calculateProductMargin({ price, cost: effectiveCost }),
  };
}

/**
 * Inactive groups and options count too, since the lists still contain them.
 */
function counts({ ingredients, allergens, modifierGroups, comboGroups }: ProfileLists) {
  return {
    ingredientCount: ingredients.length,
    allergenCount: allergens.length,
    modifierGroupCount: modifierGroups.length,
    modifierOptionCount: sumBy(modifierGroups, (group) => group.options.length),
    comboGroupCount: comboGroups.length,
    comboOptionCount: sumBy(comboGroups, (group) => group.options.length),
  };
}

/**
 * The owner is a product for its own recipe and a modifier option for that option's recipe. The
 * owner id is left out of the line, and the callers add it back as menuItemId or modifierId.
 */
function recipeOf(id: string, rows: readonly RecipeRow[]): RecipeLine[] {
  return bySortOrder(rows.filter((row) => row.ownerId === id)).map(({ ownerId: _, ...line }) => {
    // The column holds a JSON array of names. Text that is not valid JSON throws, and no profile
    // is returned.
    const allergens: string[] = JSON.parse(line.allergens);
    // Each line is rounded to a whole cent before the lines are added up, so the recipe's cost
    // equals the sum of the line costs shown. A quantity of 0.25 at 1,001 is 250.25 and counts as
    // 250.
    const lineCost = roundHalfUp(line.quantity * line.unitCost);
    return { ...line, lineCost, allergens: allergens.filter((name) => name !== "") };
  });
}

function mapAllergen(row: AllergenRow): ProductAllergen {
  // Sorting in place is harmless because split has just made this array: "recipe,manual" becomes
  // "manual" and "recipe", and both flags are true.
  const sources = row.sources.split(",").sort();
  return { ...row, sources, manual: sources.includes("manual"), recipe: sources.includes("recipe") };
}

function modifierGroupsOf(item: ProfiledMenuItem, rows: ProductProfileRows): ProductModifierGroup[] {
  // A group without a product belongs to its category and reaches every product in it. When a
  // product is named, the group's category is ignored.
  const groups = rows.modifierGroups.filter((group) =>
    group.menuItemId === null ? group.categoryId === item.categoryId : group.menuItemId === item.id,
  );
  return bySortOrder(groups).map((group) => ({
    ...withActiveFlag(group),
    scope: "product",
    options: optionsOf(group, rows.modifiers).map((option) => ({
      ...withActiveFlag(option),
      ingredients: recipeOf(option.id, rows.modifierRecipes).map((line) => ({
        ...line,
        modifierId: option.id,
      })),
    })),
  }));
}

function comboGroupsOf(item: ProfiledMenuItem, rows: ProductProfileRows): ProductComboGroup[] {
  // The group is matched by the combo that owns it; the menuItemId of an option is the product
  // offered inside that combo.
  return bySortOrder(rows.comboGroups.filter((group) => group.comboMenuItemId === item.id)).map((group) => ({
    ...withActiveFlag(group),
    options: optionsOf(group, rows.comboOptions).map(mapComboOption),
  }));
}

function mapComboOption(row: ComboOptionRow): ProductComboOption {
  // Blank names fall back in steps: the public name to the customer name, and that to the plain
  // name.
  const customerName = row.customerName.trim() || row.name;
  // The row is spread first so that the trimmed names and the boolean replace its raw values.
  return {
    ...withActiveFlag(row),
    soldOut: Boolean(row.soldOut),
    kitchenName: row.kitchenName.trim() || row.name,
    customerName,
    publicName: row.publicName.trim() || customerName,
  };
}

/**
 * Modifiers and combo options both point at their group through groupId, so one lookup serves
 * both.
 */
function optionsOf<Row extends { groupId: string; sortOrder: number }>(
  group: { id: string },
  rows: readonly Row[],
) {
  return bySortOrder(rows.filter((row) => row.groupId === group.id));
}

function bySortOrder<Row extends { sortOrder: number }>(rows: readonly Row[]): Row[] {
  // toSorted returns a copy, which leaves the shared rows as they were for the next product. Rows
  // with equal sort orders keep their incoming order.
  return rows.toSorted((a, b) => a.sortOrder - b.sortOrder);
}

function byName<Row extends { name: string }>(rows: readonly Row[]): Row[] {
  // Comparing by locale puts accented letters beside their plain ones, where a plain comparison
  // would put "Éclair" after "Taco".
  return rows.toSorted((a, b) => a.name.localeCompare(b.name, "es-MX"));
}
