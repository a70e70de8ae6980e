/*
 * Builds the appliers for menu categories, modifier groups and modifiers from shared column
 * readers. Categories stand alone, while the other two check for a stored parent before they write
 * a row.
 */
import { jsonNumber, offIfFalse } from "../../rules/restore/backOfficeColumns.ts";
import { type ColumnReaders, optionalText, requiredText, text } from "../../rules/restore/columnReaders.ts";
import {
  deleteRow,
  holdsRow,
  identifiedPayload,
  type RecordApplier,
  type RowShape,
  restoreRow,
  rowApplier,
} from "./restoreRow.ts";

const NAMED_COLUMNS: ColumnReaders = {
  id: requiredText,
  organization_id: text(),
  branch_id: requiredText,
  name: requiredText,
  sort_order: jsonNumber(0),
};

const OPTION_COLUMNS: ColumnReaders = {
  ...NAMED_COLUMNS,
  active: offIfFalse,
  created_at: (_, instants) => instants.occurredAt,
  updated_at: (_, instants) => instants.occurredAt,
};

const MODIFIER_GROUP: RowShape = {
  table: "modifier_groups",
  columns: {
    ...OPTION_COLUMNS,
    menu_item_id: requiredText,
    category_id: optionalText,
    min_selected: jsonNumber(0),
    max_selected: jsonNumber(1),
  },
};

const MODIFIER: RowShape = {
  table: "modifiers",
  columns: { ...OPTION_COLUMNS, modifier_group_id: requiredText, price_delta: jsonNumber(0) },
};

export const restoreMenuCategoryRecord = rowApplier(
  { table: "menu_categories", columns: NAMED_COLUMNS },
  identifiedPayload,
);
/**
 * The parents form a chain: a modifier needs its group, and a group needs its menu item. If all
 * three arrive in reverse order, the first two are skipped and only the item can be stored.
 */
export const restoreModifierGroupRecord = childApplier(MODIFIER_GROUP, "menu_items", "menuItemId");
export const restoreModifierRecord = childApplier(MODIFIER, "modifier_groups", "modifierGroupId");

/** A record whose parent has not arrived is skipped, so that it is applied when it comes again. */
function childApplier(shape: RowShape, parentTable: string, parentField: string): RecordApplier {
  return async (tx, record) => {
    const child = identifiedPayload(record);
    // Removal comes before the parent check, so a child can still be deleted when its parent is
    // already gone from this device.
    if (child.deleted === true) return deleteRow(tx, shape.table, child.id);
    if (!(await holdsRow(tx, parentTable, child[parentField]))) return "skipped";
    return restoreRow(tx, shape, child, record);
  };
}
