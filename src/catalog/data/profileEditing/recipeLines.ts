// No screen leads here.

import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { LocalDatabase, LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow, selectValue, updateById } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import {
  assertValid,
  type IngredientForm,
  validateIngredientForm,
} from "../../rules/profiles/profileForms.ts";
import { rebuildRecipeAllergens } from "./allergens.ts";
import { takeIngredientByName } from "./ingredientByName.ts";
import { placeLast, requireOwner } from "./profileRows.ts";

/**
 * `table` receives the lines, and `parentTable` is where a new line's organization and branch are
 * read. `as const` keeps both names literal, because `requireOwner` and `placeLast` accept only
 * the tables they know.
 */
const PRODUCT_RECIPE = {
  table: "menu_item_ingredients",
  parentTable: "menu_items",
  idPrefix: "recipe",
} as const;
const MODIFIER_RECIPE = {
  table: "modifier_ingredients",
  parentTable: "modifiers",
  idPrefix: "modrecipe",
} as const;

type Recipe = typeof PRODUCT_RECIPE | typeof MODIFIER_RECIPE;

/** Gives the new line's id. */
export function addProductIngredient(
  db: LocalDatabase,
  menuItemId: string,
  form: IngredientForm,
): Promise<string> {
  // The rebuild comes after the insert and on the same transaction, so it works from a recipe that
  // already holds the new line.
  return writeLine(db, form, async (tx) => {
    const lineId = await insertLine(tx, PRODUCT_RECIPE, menuItemId, form);
    await rebuildRecipeAllergens(tx, menuItemId);
    return lineId;
  });
}

export function updateProductIngredient(
  db: LocalDatabase,
  lineId: string,
  form: IngredientForm,
): Promise<void> {
  return writeLine(db, form, (tx) =>
    changeProductLine(tx, lineId, () => updateLine(tx, PRODUCT_RECIPE, lineId, form)),
  );
}

export function removeProductIngredient(db: LocalDatabase, lineId: string): Promise<void> {
  // A removal has no form to validate, so it opens the transaction itself instead of going through
  // `writeLine`.
  return withLocalTransaction(db, (tx) =>
    changeProductLine(tx, lineId, () =>
      tx.runAsync("DELETE FROM menu_item_ingredients WHERE id = ?", lineId),
    ),
  );
}

/** Gives the new line's id. */
export function addModifierIngredient(
  db: LocalDatabase,
  modifierId: string,
  form: IngredientForm,
): Promise<string> {
  // The parent here is a modifier, not a product, so no product id is at hand and no allergen
  // rebuild follows.
  return writeLine(db, form, (tx) => insertLine(tx, MODIFIER_RECIPE, modifierId, form));
}

export function updateModifierIngredient(
  db: LocalDatabase,
  lineId: string,
  form: IngredientForm,
): Promise<void> {
  return writeLine(db, form, (tx) => updateLine(tx, MODIFIER_RECIPE, lineId, form));
}

export async function removeModifierIngredient(db: SqlHandle, lineId: string): Promise<void> {
  // A single statement needs no transaction of its own, and a plain handle is enough. An id that
  // matches no line deletes nothing and raises no error.
  await db.runAsync("DELETE FROM modifier_ingredients WHERE id = ?", lineId);
}

async function writeLine<Result>(
  db: LocalDatabase,
  form: IngredientForm,
  write: (tx: LocalTransaction) => Promise<Result>,
) {
  // The form is checked before the transaction starts, so a refused form never reaches the
  // database.
  assertValid(validateIngredientForm(form), "Ingrediente invalido.");
  return withLocalTransaction(db, write);
}

async function insertLine(
  tx: LocalTransaction,
  recipe: Recipe,
  parentId: string,
  form: IngredientForm,
): Promise<string> {
  // Throws the parent's own message when `parentId` matches no row, before anything is written.
  const owner = await requireOwner(tx, recipe.parentTable, parentId);
  const id = createLocalId(recipe.idPrefix);
  // The place is the highest `sort_order` among the siblings plus one: after lines at 1, 2 and 5
  // the new one gets 6, and the first line of a recipe gets 1.
  await insertRow(tx, recipe.table, {
    id,
    ...owner,
    ...(await placeLast(tx, recipe.table, parentId)),
    ...(await takeIngredientByName(tx, owner, form)),
    created_at: nowIso(),
  });
  return id;
}

async function updateLine(
  tx: LocalTransaction,
  { table }: Recipe,
  lineId: string,
  form: IngredientForm,
): Promise<void> {
  // The line already carries its organization and branch, so they are read from `table`, not from
  // the parent. A missing line throws here. `placeLast` is not called again, so an edit does not
  // send the line to the end.
  const owner = await requireOwner(tx, table, lineId);
  await updateById(tx, table, lineId, await takeIngredientByName(tx, owner, form));
}

/** The product's allergens follow every change to one of its lines. */
async function changeProductLine(
  tx: LocalTransaction,
  lineId: string,
  change: () => Promise<unknown>,
): Promise<void> {
  // This must be read before `change` runs: after a delete, no row is left to tell which product
  // the line belonged to.
  const menuItemId = await selectValue<string>(
    tx,
    "SELECT menu_item_id FROM menu_item_ingredients WHERE id = ?",
    lineId,
  );
  await change();
  // Without a line there is no product to rebuild. A removal then ends quietly, while an update
  // has already thrown in `requireOwner`.
  if (menuItemId !== null) await rebuildRecipeAllergens(tx, menuItemId);
}
