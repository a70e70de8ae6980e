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
  cashIn: number;
  /** Withdrawals and cash refunds. */
  cashOut: number;
}

export interface SalesTotals {
  externalCardTotal: number;
  transferTotal: number;
  integratedCardTotal: number;
  /** Of every method. */
  grossSales: number;
}

export interface CashShiftSummary extends DrawerFlow, SalesTotals {
  openingAmount: number;
  expectedCash: number;
  countedCash: number | null;
  /** Counted less expected; null until the cash is counted. */
  cashDifference: number | null;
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
    ...salesTotals(movements, (sales) => Math.max(0, sales)),
  };
}

/**
 * What a shift gave back beyond its own sales, for payments that another shift took. Its summary stops at 0, so the sum
 * of several shifts must take this off.
 */
export function sumExcessRefunds(movements: readonly CashMovementEntry[]): SalesTotals {
  return salesTotals(movements, (sales) => Math.max(0, -sales));
}

/** Cash given back for annulled payments. A summary has it in `cashOut`, among what was taken out by hand. */
export function sumCashRefunds(movements: readonly CashMovementEntry[]): number {
  return totalOf(paidBy(movements, "cash"), "refund");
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
    cashSales: totalOf(cash, "sale"),
    cashIn: totalOf(cash, "cash_in"),
    cashOut: totalOf(cash, "cash_out") + sumCashRefunds(cash),
  };
}

function netCash(flow: DrawerFlow): number {
  return flow.cashSales + flow.cashIn - flow.cashOut;
}

/** Each total is made from the sales less their refunds. */
function salesTotals(
  movements: readonly CashMovementEntry[],
  totalFrom: (netSales: number) => number,
): SalesTotals {
  const total = (sold: readonly CashMovementEntry[]) =>
    totalFrom(totalOf(sold, "sale") - totalOf(sold, "refund"));
  return {
    externalCardTotal: total(paidBy(movements, "external_card")),
    transferTotal: total(paidBy(movements, "transfer")),
    integratedCardTotal: total(paidBy(movements, "integrated_card")),
    grossSales: total(movements),
  };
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
