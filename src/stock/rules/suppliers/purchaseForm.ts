/*
 * Takes a supplier purchase from an empty form, through changes of article and branch, to the
 * input that is sent. Numbers stay as typed text until the end. Validation reads them with
 * functions that return null, while purchaseFormToInput uses ones that throw, so validation has to
 * pass first. Nothing here changes a form or a line in place.
 */
import { formValidation, isBlank, isLongerThan } from "#src/lib/formValidation.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { centsToDecimalText } from "#src/lib/money.ts";
import { sumBy } from "#src/lib/numbers.ts";
import { formDateOf, formDateToInstant } from "../formDates.ts";
import type { AdminInventoryItem } from "../inventory/adminInventoryRecords.ts";
import {
  MAX_CENTS,
  moneyToCents,
  parseQuantity,
  readCents,
  readQuantity,
  roundCents,
} from "../typedNumbers.ts";
import type { AdminSupplier, AdminSupplierPurchaseInput } from "./adminSupplierRecords.ts";
import { getSupplierPurchaseBranchId } from "./adminSupplierRules.ts";

export const MAX_PURCHASE_LINES = 100;
export const MAX_INVOICE_LENGTH = 80;

export interface SupplierPurchaseFormLine {
  /** Tells lines apart on screen; never sent. */
  key: string;
  ingredientId: string;
  quantity: string;
  unitCost: string;
}

export interface SupplierPurchaseForm {
  branchId: string;
  supplierId: string;
  invoiceNumber: string;
  occurredAt: string;
  items: SupplierPurchaseFormLine[];
}

export function newPurchaseLine(): SupplierPurchaseFormLine {
  return { key: createLocalId("line"), ingredientId: "", quantity: "", unitCost: "" };
}

/**
 * A supplier with its own branch overrides the one given. Without a supplier, supplierId stays
 * blank and validation refuses the form until one is chosen.
 */
export function newPurchaseForm(branchId: string, supplier: AdminSupplier | undefined): SupplierPurchaseForm {
  return {
    branchId: getSupplierPurchaseBranchId(branchId, supplier?.branchId ?? null),
    supplierId: supplier?.id ?? "",
    invoiceNumber: "",
    occurredAt: formDateOf(),
    items: [newPurchaseLine()],
  };
}

/**
 * A line with its article chosen, at its usual cost. Where `keepsTypedCost`, a cost that was typed stays, but
 * never the one that came with an article tapped before.
 */
export function withArticle(
  line: SupplierPurchaseFormLine,
  ingredientId: string,
  articles: readonly Pick<AdminInventoryItem, "id" | "defaultCostCents">[],
  keepsTypedCost: boolean,
): SupplierPurchaseFormLine {
  // An id that isn't among the articles counts as a cost of 0 cents.
  const usualCost = (id: string) =>
    centsToDecimalText(articles.find((article) => article.id === id)?.defaultCostCents ?? 0);
  // Compared with the old article's cost, so it must use the line as it was. If beef costs 180500
  // cents, "1805.00" counts as prefilled and gives way to beer's "19.50", while "1790" counts as
  // typed.
  const isTyped = line.unitCost !== "" && line.unitCost !== usualCost(line.ingredientId);
  return {
    ...line,
    ingredientId,
    unitCost: keepsTypedCost && isTyped ? line.unitCost : usualCost(ingredientId),
  };
}

/** Lines whose article the branch doesn't stock lose the article and its cost, but keep their quantity. */
export function clearIncompatiblePurchaseItems(
  lines: readonly SupplierPurchaseFormLine[],
  articles: readonly Pick<AdminInventoryItem, "id" | "branchId">[],
  branchId: string,
): SupplierPurchaseFormLine[] {
  const offered = new Set(articles.filter((article) => article.branchId === branchId).map(({ id }) => id));
  // A line without an article passes unchanged, so a cost typed ahead of the choice survives.
  return lines.map((line) =>
    line.ingredientId === "" || offered.has(line.ingredientId)
      ? line
      : { ...line, ingredientId: "", unitCost: "" },
  );
}

/** What changes in a form when its branch does. */
export function atBranch(
  form: SupplierPurchaseForm,
  branchId: string,
  articles: readonly AdminInventoryItem[],
) {
  // Returns just these two fields; supplier, invoice and date are left out because they don't
  // change.
  return { branchId, items: clearIncompatiblePurchaseItems(form.items, articles, branchId) };
}

export function validateSupplierPurchaseForm(form: SupplierPurchaseForm) {
  return formValidation({
    branchId: isBlank(form.branchId) && "Selecciona una sucursal.",
    supplierId: isBlank(form.supplierId) && "Selecciona un proveedor.",
    invoiceNumber:
      isLongerThan(form.invoiceNumber, MAX_INVOICE_LENGTH) &&
      `La factura admite hasta ${MAX_INVOICE_LENGTH} caracteres.`,
    items: !areValidLines(form.items) && "Agrega al menos una partida valida.",
  });
}

/**
 * Throws on an unreadable quantity or cost. The date isn't part of validation: a blank one becomes
 * undefined and an unreadable one goes on as typed. The screen key of each line is dropped.
 */
export function purchaseFormToInput(form: SupplierPurchaseForm): AdminSupplierPurchaseInput {
  return {
    branchId: form.branchId,
    supplierId: form.supplierId,
    invoiceNumber: form.invoiceNumber.trim(),
    occurredAt: formDateToInstant(form.occurredAt),
    items: form.items.map((line) => ({
      ingredientId: line.ingredientId,
      quantity: parseQuantity(line.quantity),
      unitCostCents: moneyToCents(line.unitCost),
    })),
  };
}

function areValidLines(lines: readonly SupplierPurchaseFormLine[]): boolean {
  // The empty list needs its own check, because the size comparison below would accept it as 0
  // equal to 0.
  if (lines.length === 0 || lines.length > MAX_PURCHASE_LINES) return false;
  // Blank ids drop out and repeated ones collapse, so one comparison catches both: two lines of
  // "a" give a size of 1 against a length of 2.
  const articles = new Set(lines.map((line) => line.ingredientId.trim()).filter(Boolean));
  return articles.size === lines.length && sumBy(lines, lineTotal) <= MAX_CENTS;
}

/** An unreadable line has no total that could fit. */
function lineTotal(line: SupplierPurchaseFormLine): number {
  const quantity = readQuantity(line.quantity);
  const unitCost = readCents(line.unitCost);
  // Infinity pushes the sum past MAX_CENTS, so a single unreadable line fails the form. Rounding
  // is per line: 1.5 at 1001 cents is 1501.5 and counts as 1502.
  return quantity === null || unitCost === null ? Number.POSITIVE_INFINITY : roundCents(quantity * unitCost);
}
