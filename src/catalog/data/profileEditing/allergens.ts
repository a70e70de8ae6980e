// No screen leads here.

import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { LocalDatabase, LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { normalizeAllergenName } from "../../rules/profiles/lenientParsers.ts";
import { idOfName, requireOwner } from "./profileRows.ts";

/** Gives the allergen's id. */
export function addProductAllergen(db: LocalDatabase, menuItemId: string, name: string): Promise<string> {
  // A newly created allergen and its link to the product are stored together or not at all.
  return withLocalTransaction(db, (tx) => linkByHand(tx, menuItemId, name));
}

/** Gives the new allergen's id. */
export function updateProductAllergen(
  db: LocalDatabase,
  menuItemId: string,
  oldAllergenId: string,
  name: string,
): Promise<string> {
  // One transaction covers both steps, so when the new name is blank or the product is missing,
  // the old link comes back. Giving the same name again removes the link, makes it anew and
  // returns the same id.
  return withLocalTransaction(db, async (tx) => {
    await removeProductAllergen(tx, menuItemId, oldAllergenId);
    return linkByHand(tx, menuItemId, name);
  });
}

/** An allergen that also comes with the recipe stays on the product through that link. */
export async function removeProductAllergen(
  db: SqlHandle,
  menuItemId: string,
  allergenId: string,
): Promise<void> {
  await db.runAsync(
    "DELETE FROM menu_item_allergens WHERE menu_item_id = ? AND allergen_id = ? AND source = 'manual'",
    [menuItemId, allergenId],
  );
}

/**
 * Call this after the recipe lines have changed and inside the same transaction, because it works
 * from the lines as they are stored at that moment. Links made by hand are left alone.
 */
export async function rebuildRecipeAllergens(tx: LocalTransaction, menuItemId: string): Promise<void> {
  await tx.runAsync(
    "DELETE FROM menu_item_allergens WHERE menu_item_id = ? AND source = 'recipe'",
    menuItemId,
  );
  // Two ingredients of one recipe may share an allergen; DISTINCT keeps that from inserting the
  // same link twice.
  await tx.runAsync(
    `INSERT INTO menu_item_allergens (menu_item_id, allergen_id, source)
     SELECT DISTINCT menu_item_id, allergen_id, 'recipe'
     FROM menu_item_ingredients JOIN ingredient_allergens USING (ingredient_id)
     WHERE menu_item_id = ?`,
    menuItemId,
  );
}

/** `name` is already normalised. */
export async function findOrCreateAllergen(
  tx: LocalTransaction,
  organizationId: string,
  name: string,
): Promise<string> {
  // All of the organization's allergens are fetched because idOfName does the comparing, not SQL.
  const known = await tx.getAllAsync<{ id: string; name: string }>(
    "SELECT id, name FROM allergens WHERE organization_id = ?",
    organizationId,
  );
  const knownId = idOfName(known, name);
  if (knownId !== undefined) return knownId;
  const id = createLocalId("allergen");
  await insertRow(tx, "allergens", { id, organization_id: organizationId, name, created_at: nowIso() });
  return id;
}

async function linkByHand(tx: LocalTransaction, menuItemId: string, typedName: string): Promise<string> {
  // "SOYA" becomes "Soya" and "lácteos" becomes "Lacteos", so different spellings lead to one
  // allergen.
  const name = normalizeAllergenName(typedName);
  if (name === "") throw new Error("Captura el alergeno.");
  // Checked before the allergen is looked up, since the organization it belongs to comes from the
  // product's row.
  const owner = await requireOwner(tx, "menu_items", menuItemId);
  const allergenId = await findOrCreateAllergen(tx, owner.organization_id, name);
  // Adding an allergen already set by hand changes nothing and still gives its id.
  await insertRow(
    tx,
    "menu_item_allergens",
    { menu_item_id: menuItemId, allergen_id: allergenId, source: "manual" },
    "ignore",
  );
  return allergenId;
}
