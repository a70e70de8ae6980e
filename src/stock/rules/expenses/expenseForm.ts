/*
 * Turns an expense into editable text and back into values to save. A form starts in
 * `newExpenseForm` or `expenseToForm`, is checked by `validateAdminExpenseForm`, and only then
 * goes through `expenseFormToValues`, which throws on an amount it can't read. Validation and
 * conversion share `readPesos`, so both accept the same amounts.
 */
import { isCalendarDate } from "#src/lib/dates.ts";
import { formValidation, isBlank, isLongerThan } from "#src/lib/formValidation.ts";
import { centsToDecimalText } from "#src/lib/money.ts";
import { formDateOf, formDateToInstant } from "../formDates.ts";
import { INVALID_AMOUNT_MESSAGE, readPlainNumber, roundCents } from "../typedNumbers.ts";
import {
  type AdminExpense,
  type AdminExpensePaymentMethod,
  type AdminExpenseStatus,
  type AdminExpenseValues,
  isAdminExpenseStatus,
  knownPaymentMethod,
} from "./adminExpenseRecords.ts";
import { defaultInventoryPurchase } from "./adminExpenseRules.ts";

export const EXPENSE_LIMITS = { category: 80, notes: 1000, supplierNameText: 180 };

/**
 * Matches a comma with exactly three digits after it, as in "1,500" or "1,234.5". "12,50" and
 * "1,2345" don't match, so their comma stays a decimal mark.
 */
const THOUSANDS_COMMA = /,\d{3}(?!\d)/;

export interface AdminExpenseForm {
  /** Empty for the whole organization. */
  branchId: string;
  supplierId: string;
  category: string;
  amount: string;
  tax: string;
  paymentMethod: AdminExpensePaymentMethod;
  occurredAt: string;
  notes: string;
  status: AdminExpenseStatus;
  /** Null for as long as the category decides whether it is an inventory purchase. */
  inventoryOverride: boolean | null;
  photoUri: string;
  supplierNameText: string;
}

/**
 * Tax starts at "0" but the amount starts empty, so the user has to type an amount before the form
 * is valid.
 */
export function newExpenseForm(branchId: string): AdminExpenseForm {
  return {
    branchId,
    supplierId: "",
    category: "",
    amount: "",
    tax: "0",
    paymentMethod: "cash",
    occurredAt: formDateOf(),
    notes: "",
    status: "posted",
    inventoryOverride: null,
    photoUri: "",
    supplierNameText: "",
  };
}

/**
 * The stored purchase flag becomes an override, so changing the category during an edit no longer
 * changes it. A payment method unknown here turns into "other", and that is what a later save
 * holds.
 */
export function expenseToForm(expense: AdminExpense): AdminExpenseForm {
  return {
    branchId: expense.branchId ?? "",
    supplierId: expense.supplierId ?? "",
    category: expense.category,
    amount: centsToDecimalText(expense.amountCents),
    tax: centsToDecimalText(expense.taxCents),
    paymentMethod: knownPaymentMethod(expense.paymentMethod),
    occurredAt: formDateOf(expense.occurredAt),
    notes: expense.notes,
    status: expense.status,
    inventoryOverride: expense.isInventoryPurchase,
    photoUri: "",
    supplierNameText: expense.supplierNameText,
  };
}

export function isInventoryPurchase(form: AdminExpenseForm): boolean {
  // `??` keeps an explicit false; with `||` a "no" from the user would fall back to the category's
  // suggestion.
  return form.inventoryOverride ?? defaultInventoryPurchase(form.category).isInventoryPurchase;
}

/**
 * A check that gives false leaves no message. Tax and date may be blank, but an amount may not.
 */
export function validateAdminExpenseForm(form: AdminExpenseForm) {
  const { category, notes } = EXPENSE_LIMITS;
  return formValidation({
    category: isBlank(form.category)
      ? "Captura la categoría del gasto."
      : isLongerThan(form.category, category) && `La categoría no puede exceder ${category} caracteres.`,
    amount: !isPayable(readPesos(form.amount)) && INVALID_AMOUNT_MESSAGE,
    tax: !isBlank(form.tax) && taxError(readPesos(form.tax)),
    paymentMethod: isBlank(form.paymentMethod) && "Selecciona un método de pago.",
    status: !isAdminExpenseStatus(form.status) && "Selecciona un estado valido.",
    notes: isLongerThan(form.notes, notes) && `Las notas no pueden exceder ${notes} caracteres.`,
    occurredAt:
      !isBlank(form.occurredAt) &&
      !isCalendarDate(form.occurredAt.trim()) &&
      "Captura la fecha como AAAA-MM-DD.",
  });
}

/**
 * The override, the photo and the typed supplier name are not among these values, so a caller that
 * needs them must take them from the form.
 */
export function expenseFormToValues(form: AdminExpenseForm): AdminExpenseValues {
  return {
    branchId: form.branchId || null,
    supplierId: form.supplierId || null,
    category: form.category.trim(),
    amountCents: moneyToCents(form.amount),
    taxCents: isBlank(form.tax) ? 0 : moneyToCents(form.tax),
    paymentMethod: form.paymentMethod,
    occurredAt: formDateToInstant(form.occurredAt),
    notes: form.notes.trim(),
    status: form.status,
  };
}

/** Looser than the parser of costs: it takes any number of decimals and has no ceiling. */
export function moneyToCents(text: string): number {
  // "12.345" is read as 12.345 pesos, becomes 1234.5 cents and is rounded to 1235.
  const pesos = readPesos(text);
  if (!isPayable(pesos)) throw new Error(INVALID_AMOUNT_MESSAGE);
  return roundCents(pesos * 100);
}

/** A comma is a decimal mark, except where it could group thousands: "1,500" must never become $1.50. */
function readPesos(text: string): number | null {
  // Only the first comma is replaced, so "1.234,5" turns into "1.234.5", which is not a number and
  // is refused.
  const pesos = THOUSANDS_COMMA.test(text) ? null : readPlainNumber(text.replace(",", "."));
  // The product is tested because a finite number of pesos can still overflow once it is turned
  // into cents.
  return pesos !== null && Number.isFinite(pesos * 100) ? pesos : null;
}

/**
 * Zero counts as payable, and null stands for text that couldn't be read.
 */
function isPayable(pesos: number | null): pesos is number {
  return pesos !== null && pesos >= 0;
}

function taxError(pesos: number | null): string | false {
  if (pesos === null) return "Captura un impuesto valido.";
  return pesos < 0 && "El impuesto no puede ser negativo.";
}
