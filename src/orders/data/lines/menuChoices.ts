/*
 * Reads what the menu offers for a product and checks a choice against it. Groups and options are
 * loaded by separate queries, joined in memory and passed through the profile rules that decide
 * which groups are offered. A choice of modifiers or combo options is resolved against that offer
 * and validated, and an invalid one throws, so callers get back only choices that passed. The
 * queries return active rows alone, and the flag that the rules expect is added afterwards.
 */
import { offeredGroups, offeredModifierGroups } from "#src/catalog/rules/profiles/productProfile.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { IN_LIST, sqlList } from "#src/store/database/sql.ts";
import {
  type ComboOptionRule,
  type ComboSelection,
  type ResolvedComboComponent,
  resolveComboSelections,
} from "../../rules/menu/comboRules.ts";
import {
  assertValidSelection,
  type ModifierSelection,
  type SelectionGroupRule,
  validateModifierSelection,
} from "../../rules/menu/modifierRules.ts";

/** A product that is on sale, with all that a line copies from it. */
export type SellableItemRow = {
  id: string;
  organization_id: string;
  branch_id: string;
  category_id: string;
  name: string;
  kitchen_name: string;
  customer_name: string;
  price: number;
  /**
   * Null when the product has no row of details, or one without a rate; productColumns normalizes
   * it before it is stored.
   */
  tax_rate_bps: number | null;
  station: string;
  requires_preparation: number;
  show_on_sales_ticket: number;
  preparation_area_id: string | null;
  preparation_area_name: string | null;
  default_course: string;
  prep_time_minutes: number;
  variant_group_id: string | null;
  variant_label: string;
};

export type MenuModifier = ModifierSelection & { groupName: string; name: string };

/**
 * The two ids by which groups are found. Any row that has both will do, so the product of a
 * correction fits as well as a sellable item.
 */
type Product = Pick<SellableItemRow, "id" | "category_id">;

/**
 * A rule as the queries return it: they filter on the flag without selecting it, and asActive puts
 * it back.
 */
type Stored<Rule> = Omit<Rule, "active">;

/** Takes the product's id and its category's: a group applies to its product, or to a whole category. */
const ACTIVE_GROUP_OF_PRODUCT =
  "g.active = 1 AND (g.menu_item_id = ? OR (g.menu_item_id IS NULL AND g.category_id = ?))";

/**
 * Shared by modifier groups and combo groups, so both queries must name their table g.
 */
const GROUP_COLUMNS = "g.id, g.name, g.min_selected AS minSelected, g.max_selected AS maxSelected";

export async function requireSellableItem(db: SqlHandle, menuItemId: string): Promise<SellableItemRow> {
  const item = await findSellableItem(db, menuItemId);
  if (!item) throw new Error("El producto no existe o esta inactivo.");
  return item;
}

/**
 * The left joins keep a product that has no details or no preparation area, with null in those
 * columns. Inner joins would make it look as if it weren't on sale.
 */
export function findSellableItem(db: SqlHandle, menuItemId: string): Promise<SellableItemRow | null> {
  return db.getFirstAsync<SellableItemRow>(
    `SELECT item.id, item.organization_id, item.branch_id, item.category_id, item.name, item.kitchen_name,
       item.customer_name, item.price, details.tax_rate_bps, item.station, item.requires_preparation,
       item.show_on_sales_ticket, item.preparation_area_id, area.name AS preparation_area_name,
       item.default_course, item.prep_time_minutes, item.variant_group_id, item.variant_label
     FROM menu_items item
     LEFT JOIN menu_item_details details ON details.menu_item_id = item.id
     LEFT JOIN preparation_areas area ON area.id = item.preparation_area_id
     WHERE item.id = ? AND item.active = 1`,
    menuItemId,
  );
}

/** The product's groups as they are offered, each with its options in order. */
export async function loadOfferedModifierGroups(db: SqlHandle, product: Product) {
  // The order matters: ACTIVE_GROUP_OF_PRODUCT has the placeholder for the product first and the
  // one for the category second. Both queries below use the same pair.
  const params = [product.id, product.category_id];
  const groups = await db.getAllAsync<Stored<SelectionGroupRule>>(
    `SELECT ${GROUP_COLUMNS} FROM modifier_groups g
     WHERE ${ACTIVE_GROUP_OF_PRODUCT} ORDER BY g.sort_order, g.rowid`,
    params,
  );
  if (groups.length === 0) return [];
  // Repeats the condition on groups instead of passing their ids. The options of all groups come
  // in one sorted list, which withOptions splits without changing the order inside a group.
  const modifiers = await db.getAllAsync<MenuModifier>(
    `SELECT m.id AS modifierId, g.id AS groupId, g.name AS groupName, m.name, m.price_delta AS priceDelta
     FROM modifier_groups g JOIN modifiers m ON m.modifier_group_id = g.id
     WHERE ${ACTIVE_GROUP_OF_PRODUCT} AND m.active = 1 ORDER BY m.sort_order, m.name`,
    params,
  );
  return offeredModifierGroups(withOptions(groups, modifiers.map(asActive)));
}

/** The chosen modifiers in the order given, once they are known to be a valid choice for the product. */
export async function requireValidModifiers(
  db: SqlHandle,
  product: Product,
  modifierIds: readonly string[],
): Promise<MenuModifier[]> {
  // Selections are looked up among the offered options only, and then the groups' rules are
  // applied to them. An unknown id therefore fails before the number of choices is checked.
  const groups = await loadOfferedModifierGroups(db, product);
  const selections = resolveSelectedModifiers(
    groups.flatMap((group) => group.options),
    modifierIds,
  );
  assertValidSelection(validateModifierSelection({ groups, selections }));
  return selections;
}

function resolveSelectedModifiers(
  offered: readonly MenuModifier[],
  modifierIds: readonly string[],
): MenuModifier[] {
  // Empty ids are dropped and repeated ones count once, at their first place: "b", "", "a", "b"
  // becomes "b", "a".
  const ids = [...new Set(modifierIds)].filter((id) => id !== "");
  return ids.map((id) => {
    // An id that is inactive, belongs to another product or sits in a group that isn't offered is
    // not found, and the whole choice is refused rather than that one id skipped.
    const modifier = offered.find(({ modifierId }) => modifierId === id);
    if (!modifier) throw new Error("Uno o mas modificadores no existen o no pertenecen al producto.");
    return modifier;
  });
}

/**
 * The combo's counterpart of requireValidModifiers. Here the rule resolves and checks in one step,
 * and its components may be used only after assertValidSelection has let the choice pass.
 */
export async function requireValidComboComponents(
  db: SqlHandle,
  menuItemId: string,
  selections: readonly ComboSelection[],
): Promise<ResolvedComboComponent[]> {
  const groups = await db.getAllAsync<Stored<SelectionGroupRule>>(
    `SELECT ${GROUP_COLUMNS} FROM menu_combo_groups g
     WHERE g.combo_menu_item_id = ? AND g.active = 1 ORDER BY g.sort_order, g.rowid`,
    menuItemId,
  );
  const options = await loadComboOptions(db, groups);
  const offered = offeredGroups(withOptions(groups, options));
  const choice = resolveComboSelections({ groups: offered, options, selections });
  assertValidSelection(choice);
  return choice.components;
}

async function loadComboOptions(
  db: SqlHandle,
  groups: readonly { id: string }[],
): Promise<ComboOptionRule[]> {
  if (groups.length === 0) return [];
  // An option takes its names from the product it stands for and disappears when that product is
  // inactive, even if the option itself is active.
  const options = await db.getAllAsync<Stored<ComboOptionRule>>(
    `SELECT o.id, g.id AS groupId, g.name AS groupName, item.id AS menuItemId, item.name,
       item.kitchen_name AS kitchenName, item.customer_name AS customerName,
       o.included_quantity AS includedQuantity, o.extra_price AS extraPrice
     FROM menu_combo_options o
     JOIN menu_combo_groups g ON g.id = o.combo_group_id
     JOIN menu_items item ON item.id = o.menu_item_id
     WHERE o.combo_group_id ${IN_LIST} AND o.active = 1 AND item.active = 1
     ORDER BY o.sort_order, o.rowid`,
    sqlList(groups.map((group) => group.id)),
  );
  return options.map(asActive);
}

/** For the picker's own rules, so that no choice is required which it doesn't offer. */
function withOptions<Option extends { groupId: string; active: boolean }>(
  groups: readonly Stored<SelectionGroupRule>[],
  options: readonly Option[],
) {
  // A group for which no option was found gets an empty list instead of being dropped here, so the
  // rules for offered groups still see it.
  const optionsOf = Map.groupBy(options, (option) => option.groupId);
  return groups.map((group) => ({ ...asActive(group), options: optionsOf.get(group.id) ?? [] }));
}

/**
 * Returns a copy and checks nothing, so it may be used only on rows whose query has already asked
 * for active = 1.
 */
function asActive<Row>(row: Row): Row & { active: true } {
  return { ...row, active: true };
}
