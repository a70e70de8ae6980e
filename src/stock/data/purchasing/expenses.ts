// No screen leads here.

import { type OptionalText, trimmed } from "#src/customers/rules/inputText.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { requiredText } from "#src/lib/text.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { insertRow } from "#src/store/database/sql.ts";
import { normalizeMoney } from "../../rules/inventoryRules.ts";

interface ExpenseInput {
  organizationId: string;
  branchId: string;
  supplierId?: string | null;
  category: string;
  /** Cents, or a typed text of pesos; so is the tax. */
  amount: number | string;
  taxAmount?: number | string;
  paymentMethod: string;
  description?: OptionalText;
  receiptUri?: OptionalText;
  /**
   * When left out, null or empty, the moment of recording is used.
   */
  spentAt?: string | null;
  createdByUserId?: string | null;
}

/**
 * All checks come before the single insert, so a refused expense leaves no row. The category is
 * checked first and is the one reported when the amount is wrong too.
 */
export async function recordExpense(db: LocalDatabase, input: ExpenseInput): Promise<string> {
  const category = requiredText(input.category, "Captura la categoría del gasto.");
  const amount = normalizeMoney(input.amount);
  // Tested after normalizing, so the rule applies to the cents that will be stored: "350.50" is
  // 35050.
  if (amount <= 0) throw new Error("El gasto debe ser mayor a cero.");
  // A tax left out counts as 0, which is allowed, unlike an amount of 0.
  const taxAmount = normalizeMoney(input.taxAmount ?? 0);
  if (taxAmount < 0) throw new Error("El impuesto no puede ser negativo.");

  const id = createLocalId("expense");
  const now = nowIso();
  // Empty supplier and user ids are stored as null, so an empty string never stands for a
  // reference.
  await insertRow(db, "expenses", {
    id,
    organization_id: input.organizationId,
    branch_id: input.branchId,
    supplier_id: input.supplierId || null,
    category,
    amount,
    tax_amount: taxAmount,
    payment_method: input.paymentMethod,
    description: trimmed(input.description),
    receipt_uri: trimmed(input.receiptUri),
    spent_at: input.spentAt || now,
    created_by_user_id: input.createdByUserId || null,
    created_at: now,
    sync_status: "pending",
  });
  return id;
}
