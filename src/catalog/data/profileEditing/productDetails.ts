// No screen leads here.

import { nowIso } from "#src/lib/dates.ts";
import { roundHalfUp } from "#src/lib/numbers.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { updateById, upsertRows } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { parseInteger, parseMoneyAmount, parsePercent } from "../../rules/profiles/lenientParsers.ts";
import {
  assertValid,
  normalizeProductCourse,
  type ProductProfileForm,
  validateProductProfileForm,
} from "../../rules/profiles/profileForms.ts";
import { requireOwner } from "./profileRows.ts";

export async function saveProductProfile(
  db: LocalDatabase,
  menuItemId: string,
  form: ProductProfileForm,
): Promise<void> {
  // The whole form is checked before the transaction opens, so the parsing below works on values
  // already accepted.
  assertValid(validateProductProfileForm(form), "Datos de producto invalidos.");
  await withLocalTransaction(db, async (tx) => {
    const owner = await requireOwner(tx, "menu_items", menuItemId);
    // Names, course and preparation time live on the product's own row; the other fields go to a
    // separate details row. "7 min" is stored as 7.
    await updateById(tx, "menu_items", menuItemId, {
      kitchen_name: form.kitchenName.trim(),
      customer_name: form.customerName.trim(),
      public_name: form.publicName.trim(),
      default_course: normalizeProductCourse(form.defaultCourse),
      prep_time_minutes: parseInteger(form.prepTimeMinutes),
    });
    // The tax percentage becomes whole basis points: 16 gives 1600, and 16.125 gives 1612.5,
    // rounded up to 1613. The estimated cost becomes cents, "$25" giving 2500.
    const details = {
      ...owner,
      menu_item_id: menuItemId,
      description: form.description.trim(),
      internal_notes: form.internalNotes.trim(),
      barcode: form.barcode.trim(),
      estimated_cost: parseMoneyAmount(form.estimatedCost),
      tax_rate_bps: roundHalfUp(parsePercent(form.taxRate) * 100),
      updated_at: nowIso(),
    };
    // There is one details row per product, so a second save replaces the values of the first.
    await upsertRows(tx, "menu_item_details", [details], { key: ["menu_item_id"] });
  });
}
