// No screen leads here.

import { INVENTORY_MOVEMENT_TYPES } from "#src/stock/rules/inventoryRules.ts";
import {
  type ColumnReaders,
  flag,
  int,
  num,
  oneOf,
  optionalText,
  orUpdatedAt,
  required,
  requiredText,
  requiredTrimmed,
  synced,
  text,
} from "../../rules/restore/columnReaders.ts";
import { BRANCH_ROW_COLUMNS, ORGANIZATION_ROW_COLUMNS, type RowShape } from "./restoreRow.ts";
import { INVENTORY_MOVEMENT } from "./stockAndStaff.ts";

/**
 * Both kinds of recipe line share these readers: menuItemIngredient and modifierIngredient below
 * spread them and add one required id, menu_item_id or modifier_id, for what the line belongs to.
 * A reader changed here changes both tables, so a column that only one of them has belongs in that
 * shape instead. The branch columns are spread first because the later of two equal keys wins in
 * an object literal: a reader named after the spread replaces the branch's reader for that column,
 * and the same holds for the two shapes that spread this constant in turn.
 */
const RECIPE_LINE_COLUMNS: ColumnReaders = {
  ...BRANCH_ROW_COLUMNS,
  ingredient_id: requiredText,
  quantity: num(0),
  unit: text(),
  unit_cost: num(0),
  sort_order: int(1),
  created_at: orUpdatedAt,
};

/** The rows that reach a device only in a workspace snapshot, or are read otherwise there. */
export const SNAPSHOT_SHAPES = {
  ingredient: {
    table: "ingredients",
    columns: {
      ...BRANCH_ROW_COLUMNS,
      name: requiredTrimmed,
      unit: requiredTrimmed,
      default_cost: num(0),
      stock_quantity: num(0),
      min_stock_quantity: num(0),
      track_stock: flag(true),
      active: flag(true),
      created_at: orUpdatedAt,
      updated_at: orUpdatedAt,
    },
  },
  allergen: {
    table: "allergens",
    columns: { ...ORGANIZATION_ROW_COLUMNS, name: requiredTrimmed, created_at: orUpdatedAt },
  },
  ingredientAllergen: {
    table: "ingredient_allergens",
    columns: { ingredient_id: requiredText, allergen_id: requiredText },
  },
  menuItemIngredient: {
    table: "menu_item_ingredients",
    columns: { ...RECIPE_LINE_COLUMNS, menu_item_id: requiredText },
  },
  modifierIngredient: {
    table: "modifier_ingredients",
    columns: { ...RECIPE_LINE_COLUMNS, modifier_id: requiredText },
  },
  menuItemAllergen: {
    table: "menu_item_allergens",
    columns: { menu_item_id: requiredText, allergen_id: requiredText, source: required(text("manual")) },
  },
  inventoryMovement: {
    table: INVENTORY_MOVEMENT.table,
    columns: {
      ...INVENTORY_MOVEMENT.columns,
      type: oneOf(INVENTORY_MOVEMENT_TYPES),
      // A snapshot holds no orders to refer to; a movement that has its order here keeps it.
      order_id: () => ({ whenNew: null }),
      // Takes no argument, as order_id does, so whatever the snapshot says of the order line is
      // ignored: a movement that arrives with a line id is read as null when it is new. Like the
      // other readers after the spread, it replaces one from INVENTORY_MOVEMENT, here
      // optionalText; type goes from any required text to one of the known movement types,
      // unit_cost from int to num, and created_at from the required moment of the event to
      // orUpdatedAt. All of them must stay below the spread, or the shared readers would win
      // again.
      order_line_id: () => ({ whenNew: null }),
      unit_cost: num(0),
      created_at: orUpdatedAt,
    },
  },
  supplier: {
    table: "suppliers",
    columns: {
      ...ORGANIZATION_ROW_COLUMNS,
      name: requiredTrimmed,
      contact_name: text(),
      phone: text(),
      email: text(),
      notes: text(),
      active: flag(true),
      created_at: orUpdatedAt,
      updated_at: orUpdatedAt,
      sync_status: synced,
    },
  },
  supplierPurchase: {
    table: "supplier_purchases",
    columns: {
      ...BRANCH_ROW_COLUMNS,
      status: oneOf(["draft", "posted", "cancelled"], "posted"),
      supplier_id: optionalText,
      total_amount: num(0),
      notes: text(),
      purchased_at: orUpdatedAt,
      created_at: orUpdatedAt,
      sync_status: synced,
    },
  },
  supplierPurchaseLine: {
    table: "supplier_purchase_lines",
    columns: {
      ...BRANCH_ROW_COLUMNS,
      purchase_id: requiredText,
      ingredient_id: requiredText,
      unit: requiredTrimmed,
      quantity: num(0),
      unit_cost: num(0),
      total_amount: num(0),
      created_at: orUpdatedAt,
    },
  },
  expense: {
    table: "expenses",
    columns: {
      ...BRANCH_ROW_COLUMNS,
      category: requiredTrimmed,
      payment_method: oneOf(["cash", "external_card", "integrated_card", "transfer"], "cash"),
      supplier_id: optionalText,
      amount: num(0),
      tax_amount: num(0),
      description: text(),
      receipt_uri: text(),
      spent_at: orUpdatedAt,
      created_by_user_id: optionalText,
      created_at: orUpdatedAt,
      sync_status: synced,
    },
  },
  deliveryDetail: {
    table: "order_delivery_details",
    key: "order_id",
    columns: {
      order_id: requiredText,
      organization_id: requiredText,
      branch_id: requiredText,
      customer_name: requiredTrimmed,
      address: requiredTrimmed,
      delivery_status: oneOf(
        ["preparing", "ready", "out_for_delivery", "delivered", "cancelled"],
        "preparing",
      ),
      customer_id: optionalText,
      driver_user_id: optionalText,
      phone: text(),
      notes: text(),
      promised_at: optionalText,
      delivered_at: optionalText,
      sync_status: synced,
    },
  },
} satisfies Record<string, RowShape>;
