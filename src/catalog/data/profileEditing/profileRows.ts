// No screen leads here.

import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { selectValue } from "#src/store/database/sql.ts";

// The menu reaches a device from the server, so nothing written from this folder is marked for sync.

/** The columns that a new row takes from its parent. */
export type Owner = { organization_id: string; branch_id: string };

const MISSING_ROW_MESSAGES = {
  menu_items: "El producto no existe.",
  modifier_groups: "El grupo de modificadores no existe.",
  modifiers: "El modificador no existe.",
  menu_item_ingredients: "El ingrediente de receta no existe.",
  modifier_ingredients: "El ingrediente del modificador no existe.",
};

const PARENT_COLUMNS = {
  modifier_groups: "menu_item_id",
  modifiers: "modifier_group_id",
  menu_item_ingredients: "menu_item_id",
  modifier_ingredients: "modifier_id",
};

export async function requireOwner(
  db: SqlHandle,
  table: keyof typeof MISSING_ROW_MESSAGES,
  id: string,
): Promise<Owner> {
  const owner = await db.getFirstAsync<Owner>(
    `SELECT organization_id, branch_id FROM ${table} WHERE id = ?`,
    id,
  );
  if (!owner) throw new Error(MISSING_ROW_MESSAGES[table]);
  return owner;
}

/** The columns that place a new row under its parent, after all its siblings. */
export async function placeLast(db: SqlHandle, table: keyof typeof PARENT_COLUMNS, parentId: string) {
  const parent = PARENT_COLUMNS[table];
  const last = await selectValue<number>(
    db,
    `SELECT MAX(sort_order) FROM ${table} WHERE ${parent} = ?`,
    parentId,
  );
  return { [parent]: parentId, sort_order: (last ?? 0) + 1 };
}

/** Compared here because SQLite folds only ASCII, and would tell "JAMÓN" from "jamón". */
export function idOfName(rows: readonly { id: string; name: string }[], name: string): string | undefined {
  return rows.find((row) => row.name.toLowerCase() === name.toLowerCase())?.id;
}
