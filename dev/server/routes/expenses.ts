/*
 * Records the expenses of an organization, from drafts to posted ones, with a photo of the receipt
 * if there is one. Creating and editing both validate through readExpense, and routes that name an
 * expense get it from requireExpense, which also checks its branch. The supplier's current name is
 * not stored with the expense; present looks it up for each reply.
 */
import { nowIso } from "#src/lib/dates.ts";
import {
  ADMIN_EXPENSE_PAYMENT_METHODS,
  ADMIN_EXPENSE_STATUSES,
  type AdminExpense,
} from "#src/stock/rules/expenses/adminExpenseRecords.ts";
import { canReachBranch, requireBranch, requireRole } from "../access/callers.ts";
import { badRequest, conflict, requireById } from "../http/errors.ts";
import { anyText, flag, type Json, oneOf, readBody, text, textOrNull } from "../http/input.ts";
import { matchesFilter, matchesSearch, pageOf } from "../http/lists.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import type { Organization } from "../organization/organization.ts";
import { BUYER_ROLES, branchOrNull, cents, instant, type StaffCaller } from "../stock/stockInput.ts";
import { type Expense, newestFirst, newRecord, requireSupplier, stock } from "../stock/stockState.ts";
import { readUploadedImage, storeMedia } from "./media.ts";

/**
 * The client makes up the id, from 8 to 120 characters: gasto-01 fits exactly, while gasto-1 is
 * one short.
 */
const CLIENT_ID = /^[A-Za-z0-9_.:-]{8,120}$/;
const MAX_RECEIPT_BYTES = 8 * 1024 * 1024;

export const expenseRoutes = createRoutes();

expenseRoutes.get("/v1/admin/gastos", (c) => {
  const { organization, user } = requireRole(c, BUYER_ROLES);
  // The search comes after present because the supplier's name exists only in the presented
  // expense. Ordering precedes paging, so that the first page holds the newest.
  const expenses = stock(organization)
    .expenses.filter(
      ({ branchId }) => canReachBranch(user, branchId) && matchesFilter(c, "branchId", branchId),
    )
    .filter(({ status }) => matchesFilter(c, "status", status))
    .map((expense) => present(organization, expense))
    .filter((expense) =>
      matchesSearch(c, expense.category, expense.supplierName, expense.supplierNameText, expense.notes),
    );
  return c.json(pageOf(c, newestFirst(expenses)));
});

expenseRoutes.post("/v1/admin/gastos", async (c) => {
  const caller = requireRole(c, BUYER_ROLES);
  const { organization } = caller;
  const body = await readBody(c);
  const id = text(body, "id");
  if (!CLIENT_ID.test(id)) throw badRequest("El identificador del gasto no es válido.");

  // A device that never saw the reply sends it again, and would take any refusal as final.
  const known = stock(organization).expenses.find((expense) => expense.id === id);
  // Answers 200 with the expense as stored, against 201 for a new one. The rest of the repeated
  // body is neither read nor applied, so a resend can't create a duplicate or alter the first.
  if (known) return c.json(present(organization, known));

  const isInventoryPurchase = flag(body, "isInventoryPurchase", false);
  // The order matters: the client's id is written after newRecord's fields and so replaces the one
  // generated there.
  const expense: Expense = {
    ...newRecord(organization, "expense"),
    ...readExpense(caller, body),
    id,
    supplierNameText: anyText(body, "supplierNameText", ""),
    isInventoryPurchase,
    breakdownStatus: isInventoryPurchase ? "pending" : "not_applicable",
    receiptPhotoUrl: null,
  };
  stock(organization).expenses.push(expense);
  return c.json(present(organization, expense), 201);
});

expenseRoutes.post("/v1/admin/gastos/:id/nota", async (c) => {
  const { caller, expense } = requireExpense(c);
  // The address is assigned only after the image has been read and stored, so a failed upload
  // keeps the previous receipt.
  expense.receiptPhotoUrl = await storeMedia(c, await readUploadedImage(c, "file", MAX_RECEIPT_BYTES));
  return c.json(present(caller.organization, expense));
});

expenseRoutes.patch("/v1/admin/gastos/:id", async (c) => {
  const { caller, expense } = requireExpense(c);
  // Only the fields that readExpense returns can change. The free-text supplier name and the
  // inventory flag stay as they were on creation.
  Object.assign(expense, readExpense(caller, await readBody(c), expense), { updatedAt: nowIso() });
  return c.json(present(caller.organization, expense));
});

expenseRoutes.delete("/v1/admin/gastos/:id", (c) => {
  const { caller, expense } = requireExpense(c);
  // An expense is posted unless the body says otherwise, so only one deliberately saved as a draft
  // can be deleted.
  if (expense.status !== "draft") throw conflict("Solo se pueden eliminar borradores.");
  const state = stock(caller.organization);
  // Puts a new array in the state instead of altering the old one, so the list has to be read from
  // the state again afterwards.
  state.expenses = state.expenses.filter((other) => other !== expense);
  return c.json({ ok: true });
});

function requireExpense(c: RouteContext) {
  const caller = requireRole(c, BUYER_ROLES);
  const expense = requireById(
    stock(caller.organization).expenses,
    c.req.param("id") ?? "",
    "El gasto no existe.",
  );
  // An expense without a branch belongs to none in particular, so there is nothing to check beyond
  // the role.
  if (expense.branchId) requireBranch(caller, expense.branchId);
  return { caller, expense };
}

/**
 * Without a stored expense, the tax defaults to 0, the date to now and the status to posted, but
 * category, amount and payment method get no default. With one, its values take the place of those
 * defaults.
 */
function readExpense(caller: StaffCaller, body: Json, stored?: Expense) {
  const supplierId = textOrNull(body, "supplierId", stored?.supplierId ?? null);
  return {
    branchId: branchOrNull(caller, body, stored?.branchId),
    supplierId: supplierId ? requireSupplier(caller.organization, supplierId).id : null,
    category: text(body, "category", stored?.category),
    amountCents: cents(body, "amountCents", stored?.amountCents),
    taxCents: cents(body, "taxCents", stored?.taxCents ?? 0),
    paymentMethod: oneOf<string>(body, "paymentMethod", ADMIN_EXPENSE_PAYMENT_METHODS, stored?.paymentMethod),
    occurredAt: instant(body, "occurredAt", stored?.occurredAt ?? nowIso()),
    notes: anyText(body, "notes", stored?.notes ?? ""),
    status: oneOf(body, "status", ADMIN_EXPENSE_STATUSES, stored?.status ?? "posted"),
  };
}

function present(organization: Organization, expense: Expense): AdminExpense {
  // Without a supplier the name is null. With one, requireSupplier has to find it, so a supplier
  // that expenses still refer to must stay in the stock state.
  const supplierName = expense.supplierId && requireSupplier(organization, expense.supplierId).name;
  return { ...expense, supplierName };
}
