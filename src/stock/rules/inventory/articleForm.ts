/*
 * Moves an inventory article between its record and a form of plain text, and checks that text in
 * between. `validateAdminInventoryItemForm` serves a new article, which `itemFormToInput` then
 * converts; an edit pairs `validateItemEdit` with `itemFormToChanges`, which leaves the stock out.
 * Validation has to come first, because the conversion doesn't repeat its checks on names, units
 * or the yield.
 */
import { formValidation, isBlank, isLongerThan } from "#src/lib/formValidation.ts";
import { centsToDecimalText } from "#src/lib/money.ts";
import { moneyToCents, parseQuantity, readCents, readPlainNumber, readQuantity } from "../typedNumbers.ts";
import type { AdminInventoryItem, AdminInventoryItemInput } from "./adminInventoryRecords.ts";

export const MAX_ARTICLE_NAME_LENGTH = 160;
const MAX_YIELD_FACTOR = 100_000;
/**
 * Passed both when checking and when converting, so that a quantity of zero is treated alike in
 * the two.
 */
const ZERO_ALLOWED = { allowZero: true };

export interface AdminInventoryItemForm {
  branchId: string;
  name: string;
  unitCode: string;
  /** Empty when it is the use unit. */
  purchaseUnitCode: string;
  /** Empty for 1. */
  yieldFactor: string;
  defaultCost: string;
  stockQuantity: string;
  minStockQuantity: string;
  trackStock: boolean;
  active: boolean;
}

/**
 * The figures left empty here are reported as missing by validation, except for the yield, which
 * then counts as 1.
 */
export function emptyItemForm(branchId: string, unitCode = "kg"): AdminInventoryItemForm {
  return {
    branchId,
    name: "",
    unitCode,
    purchaseUnitCode: "",
    yieldFactor: "",
    defaultCost: "",
    stockQuantity: "",
    minStockQuantity: "",
    trackStock: true,
    active: true,
  };
}

/** An empty form whose figures start at zero, so that a name is all it needs. */
export function zeroedItemForm(branchId: string, unitCode: string): AdminInventoryItemForm {
  return {
    ...emptyItemForm(branchId, unitCode),
    defaultCost: "0",
    stockQuantity: "0",
    minStockQuantity: "0",
  };
}

/**
 * A yield of 1 is shown as an empty field, which `yieldFactorOf` reads back as 1. The stock may
 * come out negative, such as "-2", which is why edits have their own validation.
 */
export function itemToForm(item: AdminInventoryItem): AdminInventoryItemForm {
  return {
    branchId: item.branchId,
    name: item.name,
    unitCode: item.unit_code,
    purchaseUnitCode: item.purchase_unit_code ?? "",
    yieldFactor: item.yieldFactor === 1 ? "" : String(item.yieldFactor),
    defaultCost: centsToDecimalText(item.defaultCostCents),
    stockQuantity: String(item.stockQuantity),
    minStockQuantity: String(item.minStockQuantity),
    trackStock: item.trackStock,
    active: item.active,
  };
}

export function validateAdminInventoryItemForm(form: AdminInventoryItemForm) {
  // Both codes are trimmed, so " kg" repeats "kg". A blank purchase unit is never a repeat, even
  // while the use unit is blank too.
  const repeatsUnit =
    !isBlank(form.purchaseUnitCode) && form.purchaseUnitCode.trim() === form.unitCode.trim();
  return formValidation({
    branchId: isBlank(form.branchId) && "Selecciona una sucursal.",
    name: isBlank(form.name)
      ? "Captura el nombre del artículo."
      : isLongerThan(form.name, MAX_ARTICLE_NAME_LENGTH) &&
        `El nombre admite hasta ${MAX_ARTICLE_NAME_LENGTH} caracteres.`,
    unitCode: isBlank(form.unitCode) && "Selecciona una unidad.",
    yieldFactor: yieldFactorError(yieldFactorOf(form)),
    purchaseUnitCode: repeatsUnit && "Es la misma unidad de uso: dejala vacia.",
    defaultCost: readCents(form.defaultCost) === null && "Captura un costo valido.",
    stockQuantity:
      readQuantity(form.stockQuantity, ZERO_ALLOWED) === null && "Captura una existencia valida.",
    minStockQuantity:
      readQuantity(form.minStockQuantity, ZERO_ALLOWED) === null && "Captura un mínimo valido.",
  });
}

/** An edit neither changes nor sends the stock, so a negative one must not keep it from being saved. */
export function validateItemEdit(form: AdminInventoryItemForm) {
  // The zero stands in only for the check; the caller's form keeps its own stock, and the other
  // fields are checked as usual.
  return validateAdminInventoryItemForm({ ...form, stockQuantity: "0" });
}

export function itemFormToChanges(
  form: AdminInventoryItemForm,
): Omit<AdminInventoryItemInput, "stockQuantity"> {
  // A blank purchase unit becomes null, the record's way of saying that the article is bought as
  // it is used.
  return {
    branchId: form.branchId,
    name: form.name.trim(),
    unit_code: form.unitCode.trim(),
    purchase_unit_code: form.purchaseUnitCode.trim() || null,
    yieldFactor: yieldFactorOf(form),
    defaultCostCents: moneyToCents(form.defaultCost),
    minStockQuantity: parseQuantity(form.minStockQuantity, ZERO_ALLOWED),
    trackStock: form.trackStock,
    active: form.active,
  };
}

export function itemFormToInput(form: AdminInventoryItemForm): AdminInventoryItemInput {
  // Adds the stock to the fields of an edit, so a change to how those are converted applies to new
  // articles as well.
  return { ...itemFormToChanges(form), stockQuantity: parseQuantity(form.stockQuantity, ZERO_ALLOWED) };
}

function yieldFactorOf({ yieldFactor }: AdminInventoryItemForm): number {
  // Unreadable text becomes 0 rather than an error, and `yieldFactorError` then refuses it. "1,5"
  // ends there, because a yield takes no decimal comma, so the message speaks of a value above
  // zero.
  return isBlank(yieldFactor) ? 1 : (readPlainNumber(yieldFactor) ?? 0);
}

function yieldFactorError(factor: number): string | false {
  if (factor <= 0) return "El rendimiento debe ser mayor que cero.";
  // The limit itself is allowed: 100000 passes and 100000.5 doesn't.
  return factor > MAX_YIELD_FACTOR && "El rendimiento es demasiado grande. Revisa las unidades.";
}
