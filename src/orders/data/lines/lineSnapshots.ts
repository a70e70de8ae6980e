/*
 * Turns a product with its chosen modifiers and combo components into the rows of an order line.
 * The price and the names are worked out once and stored with the line, and the modifiers and
 * components are written as rows of their own that point back to it. A draft is inserted line
 * first, then its parts, all in the caller's transaction and with one shared time.
 */
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { wholeAmount } from "#src/lib/numbers.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { insertRow, insertRows } from "#src/store/database/sql.ts";
import { normalizeKitchenCourse } from "#src/store/rules/kitchenCourses.ts";
import { DEFAULT_PREP_MINUTES } from "#src/store/rules/orderVocabulary.ts";
import { calculateComboUnitPrice, type ResolvedComboComponent } from "../../rules/menu/comboRules.ts";
import { calculateConfiguredUnitPrice } from "../../rules/menu/modifierRules.ts";
import { mapNames, normalizeTaxRate } from "../../rules/posRowMappers.ts";
import type { BranchOwnedRow } from "../orderAudit.ts";
import type { MenuModifier, SellableItemRow } from "./menuChoices.ts";

/**
 * The quantity is that of the line and doesn't enter the unit price. Modifiers and components are
 * stored as given, so they must have been checked against the menu before.
 */
export type ConfiguredProduct = {
  item: SellableItemRow;
  quantity: number;
  modifiers: readonly MenuModifier[];
  components: readonly ResolvedComboComponent[];
};

/**
 * What a part needs to know of its line: its id, and the owner columns that are repeated on each
 * row.
 */
type LineKey = BranchOwnedRow & { id: string };

/** Modifiers may lower the price, but never below nothing. */
function unitPriceOf({ item, modifiers, components }: ConfiguredProduct): number {
  // The modifiers are applied first, and their result is the base price onto which the combo's
  // components are reckoned.
  const basePrice = calculateConfiguredUnitPrice({ basePrice: item.price, selections: modifiers });
  return wholeAmount(calculateComboUnitPrice({ basePrice, components }));
}

/** What a line copies from the menu, so that later changes to the menu never alter a bill. */
export function productColumns(product: ConfiguredProduct) {
  const { item } = product;
  const { name, kitchenName, customerName } = mapNames(item);
  // The flag is stored as a number. An item with 0 gets no preparation area, even if its menu row
  // names one.
  const isPrepared = item.requires_preparation !== 0;
  return {
    menu_item_id: item.id,
    name,
    kitchen_name: kitchenName,
    customer_name: customerName,
    quantity: product.quantity,
    unit_price: unitPriceOf(product),
    tax_rate_bps: normalizeTaxRate(item.tax_rate_bps),
    station: item.station,
    preparation_area_id: isPrepared ? item.preparation_area_id : null,
    preparation_area_name: isPrepared ? item.preparation_area_name : null,
  };
}

/**
 * A caller that must know the line's id beforehand, or derive it from something else, passes its
 * own; otherwise a new one is made. The order's totals are not recalculated here.
 */
export async function insertDraftLine(
  tx: LocalTransaction,
  orderId: string,
  product: ConfiguredProduct,
  notes: string | null,
  id = createLocalId("line"),
): Promise<void> {
  const { item } = product;
  const line = {
    id,
    organization_id: item.organization_id,
    branch_id: item.branch_id,
  };
  // Taken once for the line and all its parts. Since their times are equal, the loaders fall back
  // on the order of insertion, so modifiers and components are read back in the order of their
  // arrays.
  const createdAt = nowIso();
  await insertRow(tx, "order_lines", {
    ...line,
    ...productColumns(product),
    order_id: orderId,
    requires_preparation: item.requires_preparation !== 0,
    show_on_sales_ticket: item.show_on_sales_ticket !== 0,
    course: normalizeKitchenCourse(item.default_course),
    expected_prep_minutes: wholeUnits(item.prep_time_minutes, DEFAULT_PREP_MINUTES),
    status: "draft",
    notes,
    created_at: createdAt,
  });
  await insertLineModifiers(tx, line, product.modifiers, createdAt);
  await insertLineComponents(tx, line, product.components, createdAt);
}

/**
 * Only adds rows: modifiers that the line already has stay beside the new ones unless the caller
 * removes them first.
 */
export async function insertLineModifiers(
  tx: LocalTransaction,
  line: LineKey,
  modifiers: readonly MenuModifier[],
  createdAt: string,
): Promise<void> {
  const rows = modifiers.map((modifier) => ({
    id: createLocalId("olm"),
    ...columnsOfLinePart(line, createdAt),
    modifier_group_id: modifier.groupId,
    modifier_id: modifier.modifierId,
    group_name: modifier.groupName,
    name: modifier.name,
    price_delta: modifier.priceDelta,
  }));
  await insertRows(tx, "order_line_modifiers", rows);
}

async function insertLineComponents(
  tx: LocalTransaction,
  line: LineKey,
  components: readonly ResolvedComboComponent[],
  createdAt: string,
): Promise<void> {
  // Two of an option that includes 3 units are stored as quantity 6 and included_quantity 3. The
  // line's own quantity is not multiplied in: with 4 such combos on the line the row still says 6.
  const rows = components.map((component) => ({
    id: createLocalId("olc"),
    ...columnsOfLinePart(line, createdAt),
    combo_group_id: component.groupId,
    combo_option_id: component.optionId,
    menu_item_id: component.menuItemId,
    group_name: component.groupName,
    name: component.name,
    kitchen_name: component.kitchenName,
    customer_name: component.customerName,
    // All units of one combo, as the server's records bring them back.
    quantity: component.quantity * component.includedQuantity,
    included_quantity: component.includedQuantity,
    extra_price: component.extraPrice,
  }));
  await insertRows(tx, "order_line_combo_components", rows);
}

function columnsOfLinePart(line: LineKey, createdAt: string) {
  return {
    organization_id: line.organization_id,
    branch_id: line.branch_id,
    order_line_id: line.id,
    created_at: createdAt,
  };
}
