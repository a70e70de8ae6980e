/*
 * Loads the rows behind product profiles from the local database and hands them to the mappers,
 * for one product or for many. A quick existence query spares plain products the full load when
 * only choices matter. Both the single and the summary loader share loadProfileRows, which reads
 * parents before children because each child query is bound to the parents' ids. Those queries
 * take whole lists of ids, so the number of statements does not grow with the number of products.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { IN_LIST, sqlList } from "#src/store/database/sql.ts";
import {
  offersChoices,
  type ProductProfile,
  type ProductProfileItem,
} from "../rules/profiles/productProfile.ts";
import { mapProductProfile, mapProductProfileSummaries } from "../rules/profiles/productProfileMappers.ts";
import type {
  ComboGroupRow,
  ModifierGroupRow,
  ModifierRow,
  ProductProfileRows,
  ProfiledMenuItem,
} from "../rules/profiles/productProfileRows.ts";

/**
 * Any query that uses these columns must give menu_items the alias "item".
 */
const NAME_COLUMNS = `item.name, item.kitchen_name AS kitchenName, item.customer_name AS customerName,
  item.public_name AS publicName`;

const GROUP_COLUMNS =
  "id, name, min_selected AS minSelected, max_selected AS maxSelected, active, sort_order AS sortOrder";

/**
 * The left join keeps a product that has no preparation area; its area name is then null.
 */
const MENU_ITEM = `
  SELECT item.id, item.organization_id AS organizationId, item.branch_id AS branchId,
    item.category_id AS categoryId, ${NAME_COLUMNS}, item.price, item.station,
    item.show_on_sales_ticket AS showOnSalesTicket, item.requires_preparation AS requiresPreparation,
    item.preparation_area_id AS preparationAreaId, area.name AS preparationAreaName,
    item.default_course AS defaultCourse, item.prep_time_minutes AS prepTimeMinutes, item.active
  FROM menu_items item LEFT JOIN preparation_areas area ON area.id = item.preparation_area_id
  WHERE item.id = ?`;

const DETAILS = `
  SELECT menu_item_id AS menuItemId, description, internal_notes AS internalNotes, barcode,
    estimated_cost AS estimatedCost, tax_rate_bps AS taxRateBps
  FROM menu_item_details WHERE menu_item_id ${IN_LIST}`;

/**
 * Gives one row per product and allergen, with the sources joined by commas, such as
 * "manual,recipe". Their order is not fixed by the query.
 */
const ALLERGENS = `
  SELECT allergen.id, link.menu_item_id AS menuItemId, allergen.name,
    group_concat(DISTINCT link.source) AS sources
  FROM menu_item_allergens link JOIN allergens allergen ON allergen.id = link.allergen_id
  WHERE link.menu_item_id ${IN_LIST} GROUP BY link.menu_item_id, allergen.id`;

/**
 * A category's group counts only when it names no product; a group tied to a product never spreads
 * to the rest of the category. The two lists are bound in order, product ids first and category
 * ids second. Sorting by rowid gives the rows a stable order, which the OR alone would not.
 */
const MODIFIER_GROUPS = `
  SELECT ${GROUP_COLUMNS}, menu_item_id AS menuItemId, category_id AS categoryId FROM modifier_groups
  WHERE menu_item_id ${IN_LIST} OR (menu_item_id IS NULL AND category_id ${IN_LIST}) ORDER BY rowid`;

const MODIFIERS = `
  SELECT id, modifier_group_id AS groupId, name, price_delta AS priceDelta, active, sort_order AS sortOrder
  FROM modifiers WHERE modifier_group_id ${IN_LIST}`;

const COMBO_GROUPS = `
  SELECT ${GROUP_COLUMNS}, combo_menu_item_id AS comboMenuItemId
  FROM menu_combo_groups WHERE combo_menu_item_id ${IN_LIST}`;

/**
 * An option is active only if both it and its product are. With the option on and the product off
 * it is sold out; with the option itself off, it is neither.
 */
const COMBO_OPTIONS = `
  SELECT o.id, o.combo_group_id AS groupId, o.menu_item_id AS menuItemId, ${NAME_COLUMNS},
    o.included_quantity AS includedQuantity, o.extra_price AS extraPrice,
    o.active AND item.active AS active, o.active AND NOT item.active AS soldOut, o.sort_order AS sortOrder
  FROM menu_combo_options o JOIN menu_items item ON item.id = o.menu_item_id
  WHERE o.combo_group_id ${IN_LIST}`;

/**
 * Uses the same product-or-category rule as MODIFIER_GROUPS, and the two must change together, or
 * products with choices would be taken for plain ones. It ignores the active flags, so a hit means
 * only that the profile is worth loading.
 */
const HAS_ANY_GROUP = `
  SELECT 1 FROM menu_items item WHERE item.id = ? AND (
    EXISTS (SELECT 1 FROM modifier_groups
            WHERE menu_item_id = item.id OR (menu_item_id IS NULL AND category_id = item.category_id))
    OR EXISTS (SELECT 1 FROM menu_combo_groups WHERE combo_menu_item_id = item.id))`;

/**
 * recipeQuery is declared further down; being a function declaration it is hoisted, so it can
 * already be called while the module loads.
 */
const PRODUCT_RECIPES = recipeQuery("menu_item_ingredients", "menu_item_id");

const MODIFIER_RECIPES = recipeQuery("modifier_ingredients", "modifier_id");

/** The profile of a product that has choices to make. Asked at every tap: a plain one costs one statement. */
export async function loadConfigurableProfile(
  db: SqlHandle,
  menuItemId: string,
): Promise<ProductProfile | null> {
  // An unknown product id gives no row either, so it also ends here with null.
  if (!(await db.getFirstAsync(HAS_ANY_GROUP, menuItemId))) return null;
  const profile = await loadProductProfile(db, menuItemId);
  // The groups found may all be switched off or have nothing active to pick, which only the loaded
  // profile can tell.
  return offersChoices(profile) ? profile : null;
}

/** At most nine statements, each by key. */
export async function loadProductProfile(db: SqlHandle, menuItemId: string): Promise<ProductProfile | null> {
  const item = await db.getFirstAsync<ProfiledMenuItem>(MENU_ITEM, menuItemId);
  // For an unknown product the null is passed on and none of the other queries run.
  return item && mapProductProfile(item, await loadProfileRows(db, [item]));
}

/** The item part of each product's profile, by name. */
export async function loadProductProfileSummaries(
  db: SqlHandle,
  items: readonly ProfiledMenuItem[],
): Promise<ProductProfileItem[]> {
  return items.length === 0 ? [] : mapProductProfileSummaries(items, await loadProfileRows(db, items));
}

async function loadProfileRows(
  db: SqlHandle,
  items: readonly ProfiledMenuItem[],
): Promise<ProductProfileRows> {
  // Each sqlList fills one placeholder, in the order in which they stand in the query.
  const modifierGroups = await db.getAllAsync<ModifierGroupRow>(MODIFIER_GROUPS, [
    sqlList(items.map((item) => item.id)),
    sqlList(items.map((item) => item.categoryId)),
  ]);
  const modifiers = await selectChildren<ModifierRow>(db, MODIFIERS, modifierGroups);
  const comboGroups = await selectChildren<ComboGroupRow>(db, COMBO_GROUPS, items);
  // The modifiers' recipes need the modifiers' ids and the combo options need the combo groups'
  // ids, which is why those parents are loaded before this object is built.
  return {
    details: await selectChildren(db, DETAILS, items),
    recipes: await selectChildren(db, PRODUCT_RECIPES, items),
    allergens: await selectChildren(db, ALLERGENS, items),
    modifierGroups,
    modifiers,
    modifierRecipes: await selectChildren(db, MODIFIER_RECIPES, modifiers),
    comboGroups,
    comboOptions: await selectChildren(db, COMBO_OPTIONS, comboGroups),
  };
}

async function selectChildren<Row>(
  db: SqlHandle,
  sql: string,
  parents: readonly { id: string }[],
): Promise<Row[]> {
  // Without parents there is nothing to find, so the statement is skipped. A product with no
  // groups at all thus takes six statements instead of nine.
  return parents.length === 0 ? [] : db.getAllAsync<Row>(sql, sqlList(parents.map((parent) => parent.id)));
}

/**
 * The table and column names are written straight into the SQL, so pass only fixed names from this
 * module; ids stay bound. Allergen names come as a JSON array because a name may itself hold a
 * comma, as in "Soya, derivados", and an ingredient without any gives an empty array.
 */
function recipeQuery(table: string, ownerColumn: string): string {
  return `
    SELECT line.id, line.${ownerColumn} AS ownerId, line.ingredient_id AS ingredientId, ingredient.name,
      line.quantity, line.unit, line.unit_cost AS unitCost, line.sort_order AS sortOrder,
      (SELECT json_group_array(allergen.name)
       FROM ingredient_allergens link JOIN allergens allergen ON allergen.id = link.allergen_id
       WHERE link.ingredient_id = line.ingredient_id) AS allergens
    FROM ${table} line JOIN ingredients ingredient ON ingredient.id = line.ingredient_id
    WHERE line.${ownerColumn} ${IN_LIST}`;
}
