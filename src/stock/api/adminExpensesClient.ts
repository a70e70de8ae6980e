/*
 * Talks to the admin API about expenses. Each function builds a path and a method, and the shared
 * request helper sends it and passes the reply through a reader, so callers get checked records
 * instead of raw JSON. Creating, changing and attaching a receipt all answer with the expense,
 * read by the same reader as the list. Deleting is the exception, as it returns nothing.
 */
import * as read from "#src/lib/readers.ts";
import { type AdminApiOptions, requestAdminApi } from "#src/store/api/adminApi.ts";
import { adminPage, readAdminApi } from "#src/store/api/adminReplies.ts";
import { gatherPages } from "#src/store/api/gatherPages.ts";
import { recordPath } from "#src/store/api/http.ts";
import {
  ADMIN_EXPENSE_STATUSES,
  type AdminExpense,
  type AdminExpenseInput,
  type AdminExpenseStatus,
  type AdminExpenseValues,
} from "../rules/expenses/adminExpenseRecords.ts";
import { type ReceiptFile, receiptBlob } from "../rules/expenses/receiptFile.ts";
import { type ListRequest, listPath } from "./stockRequests.ts";
import { supplierReader } from "./supplierReaders.ts";

const EXPENSES = "/v1/admin/gastos";

/**
 * Amounts are in cents. An unknown status is refused with the given message, whereas an unexpected
 * breakdown status falls back to "not_applicable".
 */
const expense: read.Reader<AdminExpense> = read.record({
  id: read.text,
  organizationId: read.text,
  branchId: read.nullable(read.text),
  supplierId: read.nullable(read.text),
  supplierName: read.nullable(read.text),
  category: read.text,
  amountCents: read.number,
  taxCents: read.number,
  paymentMethod: read.text,
  occurredAt: read.text,
  notes: read.text,
  status: read.oneOf(ADMIN_EXPENSE_STATUSES, "El backend devolvio un estado de gasto invalido."),
  isInventoryPurchase: read.isTrue,
  breakdownStatus: read.oneOfOr(["pending", "settled"], "not_applicable"),
  receiptPhotoUrl: read.textOrNull,
  supplierNameText: read.textOrEmpty,
  createdAt: read.text,
  updatedAt: read.text,
});

/**
 * The path is set after the spread, so nothing in the options can replace it; the other requests
 * here do the same.
 */
export function listAdminExpenses({ params, ...options }: ListRequest = {}) {
  return readAdminApi(adminPage(expense), { ...options, path: listPath(EXPENSES, params) });
}

/** Every active supplier. */
export function listAdminExpenseSuppliers(options?: AdminApiOptions) {
  // Asks for 200 suppliers at a time and leaves it to the gathering helper to call for further
  // pages.
  return gatherPages("proveedores", (page) => {
    const path = listPath("/v1/admin/proveedores", { status: "active", page, pageSize: 200 });
    return readAdminApi(adminPage(supplierReader()), { ...options, path });
  });
}

/** Safe to repeat: the server takes an id that it already holds as the same expense. */
export function createAdminExpense(body: AdminExpenseInput, options?: AdminApiOptions) {
  return readAdminApi(expense, { ...options, path: EXPENSES, method: "POST", body });
}

export async function uploadAdminExpenseReceipt(id: string, file: ReceiptFile, options?: AdminApiOptions) {
  const body = new FormData();
  // The file name is passed separately, because a plain Blob has none and FormData would send
  // "blob" instead.
  body.append("file", receiptBlob(file), file.name);
  return readAdminApi(expense, {
    ...options,
    path: recordPath(EXPENSES, id, "nota"),
    method: "POST",
    body,
  });
}

/**
 * A partial update: only the fields present in the body are sent, so a caller that wants to clear
 * one must send it explicitly.
 */
export function updateAdminExpense(id: string, body: Partial<AdminExpenseValues>, options?: AdminApiOptions) {
  return readAdminApi(expense, { ...options, path: recordPath(EXPENSES, id), method: "PATCH", body });
}

/**
 * Goes through the general update, so a status change sends a body with that single field.
 */
export function setAdminExpenseStatus(id: string, status: AdminExpenseStatus, options?: AdminApiOptions) {
  return updateAdminExpense(id, { status }, options);
}

/**
 * Uses the bare request, with no reader, since the reply isn't used. A failed request still
 * rejects.
 */
export async function deleteAdminExpense(id: string, options?: AdminApiOptions): Promise<void> {
  await requestAdminApi({ ...options, path: recordPath(EXPENSES, id), method: "DELETE" });
}
