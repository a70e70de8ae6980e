import { SHORT_MONTHS } from "#src/lib/dates.ts";
import { MXN } from "#src/lib/money.ts";
import { sumBy } from "#src/lib/numbers.ts";
import { businessDateForInstant } from "#src/store/rules/businessDay.ts";
import type { PaymentMethod } from "#src/store/rules/orderVocabulary.ts";

/** Cash put in or taken out by hand. */
export type CashAdjustmentType = "cash_in" | "cash_out";

type CashMovementType = "sale" | "refund" | CashAdjustmentType;

export interface CashMovementEntry {
  type: CashMovementType;
  method: PaymentMethod;
  /** Positive cents; a sale includes its tip. */
  amount: number;
  /** Only the breakdown by day needs it. */
  createdAt?: string;
}

interface DrawerFlow {
  cashSales: number;
  /** By hand, like the next one. */
  cashIn: number;
  cashOut: number;
}

/**
 * Sales are less what was given back, so those of several shifts add up. One that gave back more than it sold, for
 * payments that another took, has them below 0.
 */
export interface CashShiftSummary extends DrawerFlow {
  openingAmount: number;
  expectedCash: number;
  countedCash: number | null;
  /** Counted less expected; null until the cash is counted. */
  cashDifference: number | null;
  externalCardTotal: number;
  transferTotal: number;
  integratedCardTotal: number;
  /** Of every method. */
  grossSales: number;
}

export function calculateCashShiftSummary(shift: {
  openingAmount: number;
  movements: readonly CashMovementEntry[];
  countedCash?: number | null;
}): CashShiftSummary {
  const { openingAmount, movements, countedCash = null } = shift;
  const flow = drawerFlow(movements);
  const expectedCash = openingAmount + netCash(flow);
  return {
    openingAmount,
    ...flow,
    expectedCash,
    countedCash,
    cashDifference: countedCash === null ? null : countedCash - expectedCash,
    externalCardTotal: salesOf(paidBy(movements, "external_card")),
    transferTotal: salesOf(paidBy(movements, "transfer")),
    integratedCardTotal: salesOf(paidBy(movements, "integrated_card")),
    grossSales: salesOf(movements),
  };
}

/** For a screen or an export, which show no sales below 0. The drawer's cash is shown as it is. */
export function shownSales<Summary extends CashShiftSummary>(summary: Summary): Summary {
  return {
    ...summary,
    externalCardTotal: Math.max(0, summary.externalCardTotal),
    transferTotal: Math.max(0, summary.transferTotal),
    integratedCardTotal: Math.max(0, summary.integratedCardTotal),
    grossSales: Math.max(0, summary.grossSales),
  };
}

/** What has been counted of several drawers. Null where nobody has counted, which must not pass for a match. */
export function sumCounts(summaries: readonly CashShiftSummary[]): {
  countedCash: number | null;
  difference: number | null;
} {
  const counted = summaries.filter((summary) => summary.countedCash !== null);
  const allCounted = counted.length === summaries.length;
  const countedCash = sumBy(counted, (summary) => summary.countedCash ?? 0);
  const difference = sumBy(counted, (summary) => summary.cashDifference ?? 0);
  return {
    countedCash: allCounted || counted.length > 0 ? countedCash : null,
    difference: allCounted || difference !== 0 ? difference : null,
  };
}

interface CountableShift {
  status: "open" | "closed";
  openedAt: string;
  summary: CashShiftSummary;
}

/**
 * What should be in the drawers and what was counted there, with the differences of every corte. The cash of last
 * night's corte lies in the shift opened since, and would count twice.
 */
export function sumDrawers(shifts: readonly CountableShift[]) {
  const dates = shifts.map(({ openedAt }) => businessDateForInstant(openedAt));
  const lastDate = dates.toSorted().at(-1);
  const current = shifts.filter(({ status }, index) => status === "open" || dates[index] === lastDate);
  const summaries = current.map(({ summary }) => summary);
  return {
    expectedCash: sumBy(summaries, (summary) => summary.expectedCash),
    countedCash: sumCounts(summaries).countedCash,
    difference: sumCounts(shifts.map(({ summary }) => summary)).difference,
  };
}

/** An amount that a count gives. */
export function countedText(cents: number | null): string {
  return cents === null ? "Sin contar" : MXN(cents);
}

export interface CashDayBreakdownRow extends DrawerFlow {
  businessDate: string;
  label: string;
  /** What the day added to the drawer, without the opening float. */
  subtotal: number;
}

/** A shift's cash by business day, oldest first. The opening day and today are listed even when empty. */
export function splitCashMovementsByBusinessDay(
  movements: readonly CashMovementEntry[],
  shift: { openedAtIso: string; nowIso: string; cutoffHour?: number | null },
): CashDayBreakdownRow[] {
  const dateOf = (instant: string | undefined) => businessDateForInstant(instant, shift.cutoffHour);
  const today = dateOf(shift.nowIso);
  const movementsByDate = Map.groupBy(movements, (movement) => dateOf(movement.createdAt));
  const dates = new Set([dateOf(shift.openedAtIso), today, ...movementsByDate.keys()]);
  return [...dates]
    .filter((businessDate) => businessDate !== "")
    .sort()
    .map((businessDate) => {
      const flow = drawerFlow(movementsByDate.get(businessDate) ?? []);
      const label = businessDate === today ? "Hoy" : dayAndMonth(businessDate);
      return { businessDate, label, ...flow, subtotal: netCash(flow) };
    });
}

function drawerFlow(movements: readonly CashMovementEntry[]): DrawerFlow {
  const cash = paidBy(movements, "cash");
  return {
    cashSales: salesOf(cash),
    cashIn: totalOf(cash, "cash_in"),
    cashOut: totalOf(cash, "cash_out"),
  };
}

function netCash(flow: DrawerFlow): number {
  return flow.cashSales + flow.cashIn - flow.cashOut;
}

function salesOf(movements: readonly CashMovementEntry[]): number {
  return totalOf(movements, "sale") - totalOf(movements, "refund");
}

function paidBy(movements: readonly CashMovementEntry[], method: PaymentMethod): CashMovementEntry[] {
  return movements.filter((movement) => movement.method === method);
}

function totalOf(movements: readonly CashMovementEntry[], type: CashMovementType): number {
  return sumBy(movements, (movement) => (movement.type === type ? movement.amount : 0));
}

function dayAndMonth(businessDate: string): string {
  const [, month, day] = businessDate.split("-");
  return `${Number(day)} ${SHORT_MONTHS[Number(month) - 1]}`;
}
