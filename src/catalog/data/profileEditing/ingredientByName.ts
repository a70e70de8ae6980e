// No screen leads here.

import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { normalizeRestaurantUnit } from "#src/stock/rules/restaurantUnits.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { insertRow, upsertRows } from "#src/store/database/sql.ts";
import {
  parseDecimalQuantity,
  parseMoneyAmount,
  splitAllergenList,
} from "../../rules/profiles/lenientParsers.ts";
import { type IngredientForm, UNKNOWN_UNIT_MESSAGE } from "../../rules/profiles/profileForms.ts";
import { findOrCreateAllergen } from "./allergens.ts";
import { idOfName, type Owner } from "./profileRows.ts";

/**
 * Finds or creates the branch's ingredient of that name, which takes the form's unit and cost and
 * gains its allergens. Gives the columns of a recipe line that uses it.
 */
export async function takeIngredientByName(tx: LocalTransaction, owner: Owner, form: IngredientForm) {
  const name = form.name.trim();
  // Different spellings end as one unit, "Pieza" as "pz"; an unknown one is refused before
  // anything is written.
  const unit = normalizeRestaurantUnit(form.unit);
  if (!unit) throw new Error(UNKNOWN_UNIT_MESSAGE);
  // Amounts are kept in cents: "120" becomes 12000 and "0.15" becomes 15.
  const cost = parseMoneyAmount(form.unitCost);

  const known = await tx.getAllAsync<{ id: string; name: string }>(
    "SELECT id, name FROM ingredients WHERE branch_id = ?",
    owner.branch_id,
  );
  // The match ignores case, so " JAMÓN " finds the stored "Jamón".
  const id = idOfName(known, name) ?? createLocalId("ing");
  const now = nowIso();
  const ingredient = {
    ...owner,
    id,
    name,
    unit,
    default_cost: cost,
    active: true,
    created_at: now,
    updated_at: now,
  };
  // For a known ingredient the stored name and creation time stay, while unit and cost are
  // overwritten and it becomes active again. Recipe lines written earlier hold their own unit and
  // cost and do not change.
  await upsertRows(tx, "ingredients", [ingredient], { keep: ["organization_id", "name", "created_at"] });

  // Allergens are only ever added here; one missing from the form stays on the ingredient.
  for (const allergen of splitAllergenList(form.allergens ?? "")) {
    const allergenId = await findOrCreateAllergen(tx, owner.organization_id, allergen);
    await insertRow(tx, "ingredient_allergens", { ingredient_id: id, allergen_id: allergenId }, "ignore");
  }
  return { ingredient_id: id, quantity: parseDecimalQuantity(form.quantity), unit, unit_cost: cost };
}
