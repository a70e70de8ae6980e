/*
 * Creates and updates customers together with their marketing consents and tags, each save in one
 * transaction so that no customer is left with half a profile. Both paths build the customer's
 * columns and replace the profile with the same two helpers, passing on one timestamp, so that all
 * rows of a save agree. Rows are marked pending for the sync.
 */
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { requiredText } from "#src/lib/text.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { insertRows, selectValue, updateById, upsertRows } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import type { CustomerFields } from "../rules/customerRecords.ts";
import { normalizeEmail, normalizeTags, trimmed } from "../rules/inputText.ts";

type NewCustomer = CustomerFields & {
  /** Of a delivery's contact: another device may be making the same. */
  id?: string;
  organizationId: string;
};

type Owner = { customer_id: string; organization_id: string };

/** Phones and e-mails need not be unique: a second call makes a second customer. */
export function createCustomer(db: LocalDatabase, input: NewCustomer): Promise<string> {
  return withLocalTransaction(db, (tx) => createCustomerInTransaction(tx, input));
}

/**
 * For callers that already hold a transaction and want the customer saved along with their own
 * rows, or not at all.
 */
export async function createCustomerInTransaction(tx: LocalTransaction, input: NewCustomer): Promise<string> {
  const id = input.id ?? createLocalId("customer");
  const now = nowIso();
  const customer = {
    id,
    organization_id: input.organizationId,
    ...customerColumns(input, now),
    active: true,
    created_at: now,
  };
  // An upsert, because a given id may already have its row; a plain insert would then fail.
  await upsertRows(tx, "customers", [customer]);
  await replaceMarketingProfile(tx, { customer_id: id, organization_id: input.organizationId }, input, now);
  return id;
}

/** Replaces every field: what the input leaves out is emptied, consents and tags included. */
export function updateCustomer(
  db: LocalDatabase,
  customerId: string,
  input: CustomerFields & { active: boolean },
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    // The input names no organization, but the consent and tag rows need one, so it comes from the
    // stored customer. The same read shows whether the customer exists.
    const organizationId = await selectValue<string>(
      tx,
      "SELECT organization_id FROM customers WHERE id = ?",
      customerId,
    );
    if (organizationId === null) throw new Error("El cliente no existe.");

    const now = nowIso();
    await updateById(tx, "customers", customerId, { ...customerColumns(input, now), active: input.active });
    await replaceMarketingProfile(
      tx,
      { customer_id: customerId, organization_id: organizationId },
      input,
      now,
    );
  });
}

function customerColumns(input: CustomerFields, now: string) {
  // An empty branch is stored as null, which means a customer of every branch. A blank name
  // throws, and the transaction then undoes whatever came before.
  return {
    branch_id: input.branchId || null,
    name: requiredText(input.name, "Captura el nombre del cliente."),
    phone: trimmed(input.phone),
    email: normalizeEmail(input.email),
    address: trimmed(input.address),
    notes: trimmed(input.notes),
    birthday: trimmed(input.birthday),
    updated_at: now,
    sync_status: "pending",
  };
}

async function replaceMarketingProfile(
  tx: LocalTransaction,
  owner: Owner,
  input: CustomerFields,
  now: string,
) {
  // A channel that is not named counts as refused: { sms: true } stores false for e-mail and
  // WhatsApp.
  const { email = false, sms = false, whatsapp = false } = input.marketingConsent ?? {};
  const consents = {
    ...owner,
    email_opt_in: email,
    sms_opt_in: sms,
    whatsapp_opt_in: whatsapp,
    source: "admin",
    updated_at: now,
    sync_status: "pending",
  };
  // Keyed by customer, so that a later save overwrites the consents instead of adding a second
  // row.
  await upsertRows(tx, "customer_marketing_consents", [consents], { key: ["customer_id"] });

  const tags = normalizeTags(input.tags).map((tag) => ({
    id: createLocalId("cust_tag"),
    ...owner,
    tag,
    created_at: now,
    sync_status: "pending",
  }));
  // The old tags must go first: the new ones get fresh ids, so nothing would replace them. With an
  // empty list this simply clears the tags.
  await tx.runAsync("DELETE FROM customer_tags WHERE customer_id = ?", owner.customer_id);
  await insertRows(tx, "customer_tags", tags, "ignore");
}
