import { MINUTE_MS } from "#src/lib/dates.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { createAdminExpense, uploadAdminExpenseReceipt } from "../api/adminExpensesClient.ts";
import type { AdminExpenseInput } from "../rules/expenses/adminExpenseRecords.ts";
import type { ExpenseQueueEntry, UploadFailure } from "../rules/expenses/expenseQueueRules.ts";
import { receiptFileOf } from "../rules/expenses/receiptFile.ts";
import {
  discardAdminExpense,
  listDueAdminExpenses,
  loadExpensePhotoUri,
  markAttemptFailed,
  markExpenseUploaded,
  markPhotoUploaded,
  purgeSyncedAdminExpenses,
} from "./expenseOutbox.ts";

const KEEP_SYNCED_MS = 10 * MINUTE_MS;

interface FlushOptions extends AdminApiOptions {
  organizationId: string;
  now?: () => Date;
}

export interface ExpenseFlushResult {
  attempted: number;
  expensesUploaded: number;
  photosUploaded: number;
  failed: number;
  offline: boolean;
}

/**
 * Moves each due entry one step: its expense, or else its photo. A failed upload is stored on its
 * entry and never thrown. The caller runs one pass at a time.
 */
export async function flushAdminExpenseQueue(
  db: LocalDatabase,
  { organizationId, now = () => new Date(), ...api }: FlushOptions,
): Promise<ExpenseFlushResult> {
  const result = { attempted: 0, expensesUploaded: 0, photosUploaded: 0, failed: 0, offline: false };

  async function advance(entry: ExpenseQueueEntry): Promise<void> {
    if (entry.state === "pending") {
      await createAdminExpense(expenseOf(entry), api);
      await markExpenseUploaded(db, entry, now().toISOString());
      result.expensesUploaded += 1;
    } else {
      const file = receiptFileOf(entry.id, await loadExpensePhotoUri(db, entry.id));
      await uploadAdminExpenseReceipt(entry.id, file, api);
      await markPhotoUploaded(db, entry, now().toISOString());
      result.photosUploaded += 1;
    }
  }

  async function recordFailure(entry: ExpenseQueueEntry, error: unknown): Promise<void> {
    // Trying again would start over, and so bring back a draft that somebody deleted. Nothing else can be
    // deleted: whatever else is gone was lost by the server, and this copy may be the last.
    const isUploadedDraft = entry.state === "photo_pending" && entry.status === "draft";
    if (isUploadedDraft && saysExpenseIsGone(error)) return discardAdminExpense(db, entry.id);
    const failure = failureOf(error);
    const { state } = await markAttemptFailed(db, entry, { ...failure, nowMs: now().getTime() });
    if (state === "failed") result.failed += 1;
    result.offline = failure.status === null;
  }

  for (const entry of await listDueAdminExpenses(db, organizationId, now().toISOString())) {
    result.attempted += 1;
    await advance(entry).catch((error) => recordFailure(entry, error));
    // The later entries would fare no better, and keep their turn.
    if (result.offline) break;
  }
  await purgeSyncedAdminExpenses(db, new Date(now().getTime() - KEEP_SYNCED_MS).toISOString());
  return result;
}

function expenseOf(entry: ExpenseQueueEntry): AdminExpenseInput {
  return {
    id: entry.id,
    branchId: entry.branchId,
    supplierId: entry.supplierId,
    supplierNameText: entry.supplierNameText,
    category: entry.category,
    amountCents: entry.amountCents,
    taxCents: entry.taxCents,
    paymentMethod: entry.paymentMethod,
    occurredAt: entry.occurredAt,
    notes: entry.notes,
    status: entry.status,
    isInventoryPurchase: entry.isInventoryPurchase,
  };
}

/** A gateway's 404 carries no code. */
function saysExpenseIsGone(error: unknown): boolean {
  return error instanceof BackendApiError && error.status === 404 && error.code !== null;
}

function failureOf(error: unknown): UploadFailure {
  return {
    status: error instanceof BackendApiError ? error.status : null,
    message: errorMessage(error, "") || "No se pudo subir el gasto.",
  };
}
