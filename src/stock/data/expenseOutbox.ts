/*
 * Stores expenses in a local table until the server has them. An entry starts as pending, moves to
 * photo_pending when its photo is still to go, and ends as synced, or as failed until someone
 * retries or discards it. The steps between states are worked out by the queue rules, and the
 * functions here read rows for them and write the result back. Nothing here talks to the server: a
 * caller lists the due entries, sends them and marks each outcome.
 */
import { nowIso } from "#src/lib/dates.ts";
import { oneOfOr } from "#src/lib/readers.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { insertRow, selectValue, updateById } from "#src/store/database/sql.ts";
import { ADMIN_EXPENSE_STATUSES, type AdminExpenseInput } from "../rules/expenses/adminExpenseRecords.ts";
import {
  afterExpenseUploaded,
  afterFailure,
  afterPhotoUploaded,
  createClientExpenseId,
  EXPENSE_QUEUE_STATES,
  type ExpenseQueueEntry,
  type ExpenseQueueSummary,
  isValidClientExpenseId,
  selectDueEntries,
  summarizeQueue,
  type UploadFailure,
} from "../rules/expenses/expenseQueueRules.ts";

const TABLE = "admin_expense_outbox";

type Essentials = "branchId" | "category" | "amountCents" | "paymentMethod" | "occurredAt";

export type CapturedExpense = Pick<AdminExpenseInput, Essentials> &
  Partial<Omit<AdminExpenseInput, Essentials | "id">> & { organizationId: string; photoUri?: string };

/** Keeps an expense on the device until the server holds it. Answers the id that it has on both. */
export async function enqueueAdminExpense(
  db: LocalDatabase,
  expense: CapturedExpense,
  { nowMs = Date.now(), random = Math.random } = {},
): Promise<string> {
  // The id is made on the device and kept for good, which lets a repeated upload be recognised as
  // the same expense.
  const id = createClientExpenseId(nowMs, random);
  if (!isValidClientExpenseId(id)) throw new Error("El identificador generado para el gasto no es valido.");
  const capturedAt = new Date(nowMs).toISOString();
  // Optional fields get plain defaults, and an expense without a status is taken as posted. The
  // attempts, next attempt and last error aren't given, so they come from the table.
  await insertRow(db, TABLE, {
    id,
    organization_id: expense.organizationId,
    branch_id: expense.branchId,
    supplier_id: expense.supplierId ?? null,
    supplier_name_text: expense.supplierNameText ?? "",
    category: expense.category,
    amount_cents: expense.amountCents,
    tax_cents: expense.taxCents ?? 0,
    payment_method: expense.paymentMethod,
    occurred_at: expense.occurredAt,
    notes: expense.notes ?? "",
    status: expense.status ?? "posted",
    is_inventory_purchase: expense.isInventoryPurchase ?? false,
    photo_uri: expense.photoUri ?? "",
    state: "pending",
    created_at: capturedAt,
    updated_at: capturedAt,
  });
  return id;
}

export function listUnfinishedAdminExpenses(db: LocalDatabase, organizationId: string) {
  return listEntries(db, organizationId, "state <> 'synced'");
}

/**
 * The query leaves out failed and synced entries, and selectDueEntries then chooses by the time
 * given in now.
 */
export async function listDueAdminExpenses(db: LocalDatabase, organizationId: string, now = nowIso()) {
  return selectDueEntries(
    await listEntries(db, organizationId, "state IN ('pending', 'photo_pending')"),
    now,
  );
}

export async function summarizeAdminExpenseQueue(
  db: LocalDatabase,
  organizationId: string,
): Promise<ExpenseQueueSummary> {
  return summarizeQueue(await listUnfinishedAdminExpenses(db, organizationId));
}

/**
 * The photo is loaded for one entry at a time, since it can be large. An empty text means that
 * there is none.
 */
export async function loadExpensePhotoUri(db: LocalDatabase, id: string): Promise<string> {
  return (await selectValue<string>(db, `SELECT photo_uri FROM ${TABLE} WHERE id = ?`, id)) ?? "";
}

export function markExpenseUploaded(db: LocalDatabase, entry: ExpenseQueueEntry, now = nowIso()) {
  return storeProgress(db, afterExpenseUploaded(entry), now);
}

export function markPhotoUploaded(db: LocalDatabase, entry: ExpenseQueueEntry, now = nowIso()) {
  return storeProgress(db, afterPhotoUploaded(entry), now);
}

/**
 * The same moment serves for the next attempt and for updated_at, so a wait of two minutes is
 * counted from the time stored with it.
 */
export function markAttemptFailed(
  db: LocalDatabase,
  entry: ExpenseQueueEntry,
  { nowMs = Date.now(), ...failure }: UploadFailure & { nowMs?: number },
) {
  return storeProgress(db, afterFailure(entry, { ...failure, nowMs }), new Date(nowMs).toISOString());
}

/** It starts over even when only its photo had failed: sending the expense again does no harm. */
export async function retryFailedAdminExpense(db: LocalDatabase, id: string, now = nowIso()): Promise<void> {
  // The state is checked within the update itself, so an entry that is pending, waiting for its
  // photo or synced stays as it is. Clearing next_attempt_at makes the entry due at once.
  await db.runAsync(
    `UPDATE ${TABLE}
     SET state = 'pending', attempts = 0, next_attempt_at = '', last_error = '', updated_at = ?
     WHERE id = ? AND state = 'failed'`,
    now,
    id,
  );
}

export async function discardAdminExpense(db: LocalDatabase, id: string): Promise<void> {
  // Deletes the entry in whatever state it is, along with its photo. What the server already holds
  // isn't touched.
  await db.runAsync(`DELETE FROM ${TABLE} WHERE id = ?`, id);
}

export async function purgeSyncedAdminExpenses(db: LocalDatabase, before: string): Promise<void> {
  // Times are compared as text, so before must have the same ISO form as updated_at. A row updated
  // exactly at that time is kept.
  await db.runAsync(`DELETE FROM ${TABLE} WHERE state = 'synced' AND updated_at < ?`, before);
}

/**
 * SQLite has no booleans, so these two come back as 0 or 1 and are converted after the query.
 */
type EntryRow = Omit<ExpenseQueueEntry, "isInventoryPurchase" | "hasPhoto"> & {
  isInventoryPurchase: number;
  hasPhoto: number;
};

/**
 * The condition becomes part of the SQL text, so it must be a fixed string from this module and
 * never a value from outside. Values belong in parameters.
 */
async function listEntries(
  db: LocalDatabase,
  organizationId: string,
  condition: string,
): Promise<ExpenseQueueEntry[]> {
  // The photo's length is measured in place of reading its data, which keeps the list small.
  // Entries captured in the same millisecond fall back on rowid, so they go up in the order they
  // were captured.
  const rows = await db.getAllAsync<EntryRow>(
    `SELECT id, organization_id AS organizationId, branch_id AS branchId, supplier_id AS supplierId,
       supplier_name_text AS supplierNameText, category, amount_cents AS amountCents, tax_cents AS taxCents,
       payment_method AS paymentMethod, occurred_at AS occurredAt, notes, status,
       is_inventory_purchase AS isInventoryPurchase, octet_length(photo_uri) > 0 AS hasPhoto, state, attempts,
       next_attempt_at AS nextAttemptAt, last_error AS lastError, created_at AS createdAt, updated_at AS updatedAt
     FROM ${TABLE}
     WHERE organization_id = ? AND ${condition}
     ORDER BY created_at, rowid`,
    organizationId,
  );
  return rows.map((row) => ({
    ...row,
    status: oneOfOr(ADMIN_EXPENSE_STATUSES, "posted")(row.status),
    state: oneOfOr(EXPENSE_QUEUE_STATES, "pending")(row.state),
    isInventoryPurchase: row.isInventoryPurchase === 1,
    hasPhoto: row.hasPhoto === 1,
  }));
}

async function storeProgress(
  db: LocalDatabase,
  entry: ExpenseQueueEntry,
  updatedAt: string,
): Promise<ExpenseQueueEntry> {
  // Just the progress is written. The captured amounts, texts and photo stay as they were.
  await updateById(db, TABLE, entry.id, {
    state: entry.state,
    attempts: entry.attempts,
    next_attempt_at: entry.nextAttemptAt,
    last_error: entry.lastError,
    updated_at: updatedAt,
  });
  // The caller gets the entry with its new time and can carry on without reading the row again.
  return { ...entry, updatedAt };
}
