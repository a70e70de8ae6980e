import { localDateKey } from "#src/lib/dates.ts";
import { businessDateForInstant } from "#src/store/rules/businessDay.ts";
import type { CashAdminRegister, CashShift } from "./cashRecords.ts";
import { isShiftFromPreviousBusinessDay } from "./staleShift.ts";

export type CashAdminView = "list" | "detail";

export const CASH_TABS = [
  { id: "turno", label: "Turno" },
  { id: "in", label: "Ingresar $" },
  { id: "out", label: "Sacar $" },
  { id: "corte", label: "Corte" },
  { id: "día", label: "Día" },
  { id: "historial", label: "Historial" },
] as const;

export type CashTab = (typeof CASH_TABS)[number]["id"];

export function getCashAdminHeaderTitle(view: CashAdminView): string {
  return view === "detail" ? "Detalle de caja" : "Caja";
}

export function getCashAdminBackTarget(view: CashAdminView): CashAdminView | null {
  return view === "detail" ? "list" : null;
}

export function shouldShowCashCreateButton(view: CashAdminView): boolean {
  return view === "list";
}

export function getCashRegisterScopedShifts<Shift extends { cashRegisterId: string }>(
  shifts: readonly Shift[],
  registerId: string | null,
): Shift[] {
  return shifts.filter((shift) => shift.cashRegisterId === registerId);
}

export function getCashRegisterSwipeRowId(registerId: string): string {
  return `cash-register:${registerId}`;
}

export function getCashRegisterSwipeBusyId(action: "edit" | "delete", registerId: string): string {
  return `cash-register-${action}:${registerId}`;
}

function getAvailableRegistersForOpening<Register extends { isOpen: boolean }>(
  registers: readonly Register[],
): Register[] {
  return registers.filter((register) => !register.isOpen);
}

/** @public */
export function shouldShowCashOpenButton(registers: readonly { isOpen: boolean }[]): boolean {
  return getAvailableRegistersForOpening(registers).length > 0;
}

/** The first of the wanted branches that exists, else the first branch; "" when there is none. */
export function chooseCashBranchId(
  branches: readonly { id: string }[],
  wantedIds: readonly (string | null | undefined)[],
): string {
  return wantedIds.find((id) => branches.some((branch) => branch.id === id)) ?? branches[0]?.id ?? "";
}

export function hasStaleShift({ openShift }: CashAdminRegister, nowIso: string): boolean {
  return openShift !== null && isShiftFromPreviousBusinessDay(openShift.openedAt, nowIso);
}

/**
 * The register whose close is most urgent: one left open on an earlier day, else any open one. Of several it is that of
 * the given shift, whose cash is about to be counted.
 */
export function findRegisterToClose(
  registers: readonly CashAdminRegister[],
  nowIso: string,
  shiftId: string | null,
): CashAdminRegister | undefined {
  const open = registers.filter((register) => register.openShift);
  const stale = open.filter((register) => hasStaleShift(register, nowIso));
  const urgent = stale.length > 0 ? stale : open;
  return urgent.find(({ openShift }) => openShift?.id === shiftId) ?? urgent[0];
}

/**
 * The calendar date on which the last business day with a shift began, given the shifts newest first.
 * A day close gathers its shifts by that date, so the clock's own would find none after midnight.
 * The morning's corte of last night's shift opens today's at once, and it is still last night that can be closed.
 */
export function findDayJustWorked(
  shifts: readonly Pick<CashShift, "openedAt" | "closedAt">[],
  nowIso: string,
): string {
  const today = businessDateForInstant(nowIso);
  const closedToday = shifts.filter(({ closedAt }) => closedAt && businessDateForInstant(closedAt) === today);
  const [lastClosed] = closedToday.toSorted((a, b) => (b.closedAt ?? "").localeCompare(a.closedAt ?? ""));
  const lastDay = businessDateForInstant((lastClosed ?? shifts[0])?.openedAt ?? nowIso);
  const first = shifts.findLast((shift) => businessDateForInstant(shift.openedAt) === lastDay);
  return first ? localDateKey(first.openedAt) : lastDay;
}

/** Whether a night with a shift of this date has another one of a different date, as after a relief at midnight. */
export function sharesNight(date: string, shifts: readonly Pick<CashShift, "openedAt">[]): boolean {
  const openings = shifts.map(({ openedAt }) => ({
    date: localDateKey(openedAt),
    night: businessDateForInstant(openedAt),
  }));
  const nights = new Set(openings.filter((opening) => opening.date === date).map(({ night }) => night));
  return openings.some((opening) => opening.date !== date && nights.has(opening.night));
}
