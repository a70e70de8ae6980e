// No screen leads here.

import { normalizeEmail, type OptionalText, trimmed } from "#src/customers/rules/inputText.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { requiredText } from "#src/lib/text.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { insertRow, updateById } from "#src/store/database/sql.ts";

interface SupplierFields {
  name: string;
  contactName?: OptionalText;
  phone?: OptionalText;
  email?: OptionalText;
  notes?: OptionalText;
}

/**
 * Returns the new id. A blank name throws while the columns are built, before anything is written.
 */
export async function createSupplier(
  db: LocalDatabase,
  input: SupplierFields & { organizationId: string },
): Promise<string> {
  const id = createLocalId("supplier");
  const columns = supplierColumns(input);
  // created_at copies updated_at, so a new supplier carries one and the same instant in both.
  await insertRow(db, "suppliers", {
    id,
    organization_id: input.organizationId,
    ...columns,
    active: true,
    created_at: columns.updated_at,
  });
  return id;
}

/** An id that names no supplier changes nothing. */
export async function updateSupplier(
  db: LocalDatabase,
  supplierId: string,
  input: SupplierFields & { active: boolean },
): Promise<void> {
  // The same checks as on creation apply, so a supplier cannot be renamed to a blank. The
  // organization and created_at are not among the columns and stay as they were.
  await updateById(db, "suppliers", supplierId, { ...supplierColumns(input), active: input.active });
}

/**
 * Gives the columns that both writes share. Every call stamps a new updated_at and sets
 * sync_status to "pending", so an edit marks the supplier as pending again.
 */
function supplierColumns(input: SupplierFields) {
  return {
    name: requiredText(input.name, "Captura el proveedor."),
    contact_name: trimmed(input.contactName),
    phone: trimmed(input.phone),
    email: normalizeEmail(input.email),
    notes: trimmed(input.notes),
    updated_at: nowIso(),
    sync_status: "pending",
  };
}
