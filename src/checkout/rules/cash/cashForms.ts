import { formValidation, isBlank } from "#src/lib/formValidation.ts";
import { digitsOf } from "#src/lib/text.ts";

export const NEGATIVE_COUNT = "El efectivo contado no puede ser negativo.";
export const INVALID_CLOSE_DATE = "Fecha de cierre invalida.";
export const STALE_SHIFT_REASON_MIN = 3;

const COMMA_AT_THE_END = /^([^.]*),(\d{0,2})$/;

/**
 * What a cash field keeps of what was typed: digits, one point and two decimals. A comma stays while it may be a
 * decimal one, and goes with the third digit behind it.
 */
export function sanitizeCashInput(text: string): string {
  const [, whole, decimals] = COMMA_AT_THE_END.exec(text) ?? [];
  if (whole !== undefined) return `${digitsOf(whole)},${decimals}`;
  const [pesos = "", ...fractions] = text.replace(/[^\d.]/g, "").split(".");
  return fractions.length === 0 ? pesos : `${pesos}.${fractions.join("").slice(0, 2)}`;
}

/** Cents of a typed amount. A minus sign is dropped, so a form that refuses negatives must look for it. */
export function parseCashAmount(text: string): number {
  const [pesos = "", cents = ""] = sanitizeCashInput(text).split(/[.,]/);
  return Number(pesos) * 100 + Number(cents.padEnd(2, "0"));
}

export function validateOpenShiftForm(form: { cashRegisterId: string; openingAmount: string }) {
  return formValidation({
    cashRegisterId: isBlank(form.cashRegisterId) && "Selecciona una caja.",
    openingAmount: isBlank(form.openingAmount) && "Captura el saldo inicial.",
  });
}

export function validateCashRegisterForm(form: { branchId: string; name: string }) {
  return formValidation({
    branchId: isBlank(form.branchId) && "Selecciona una sucursal.",
    name: isBlank(form.name) && "Captura el nombre de la caja.",
  });
}

export function validateCloseShiftForm({ countedCash }: { countedCash: string }) {
  return formValidation({
    countedCash: isBlank(countedCash)
      ? "Captura el efectivo contado."
      : countedCash.includes("-") && NEGATIVE_COUNT,
  });
}

export function validateCashMovementForm({ amount }: { amount: string }) {
  return formValidation({ amount: parseCashAmount(amount) <= 0 && "Captura un importe mayor a cero." });
}

export function validateStaleShiftForm({ reason }: { reason: string }) {
  const tooShort = reason.trim().length < STALE_SHIFT_REASON_MIN;
  return formValidation({
    reason: tooShort && `Captura el motivo (mínimo ${STALE_SHIFT_REASON_MIN} caracteres).`,
  });
}
