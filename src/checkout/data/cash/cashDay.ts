/*
 * Reports on a branch's cash day and closes it. `loadCashDayReport` gathers the shifts opened on
 * the date, then uses them to decide which open or unserved orders belong to it, and passes
 * everything to `summarizeCashDayReport` for totals and blockers. `closeCashDay` rebuilds that
 * report inside its own write, refuses if anything blocks, checks the actor and records the
 * figures as an audit event.
 */
import { requireLocalRestaurant } from "#src/identity/data/localRestaurant.ts";
import type { Authorized } from "#src/identity/rules/authorization.ts";
import { isCalendarDate, localDayBounds } from "#src/lib/dates.ts";
import { OPEN_BILL_IDS } from "#src/orders/data/lists/openBills.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { businessDateForInstant } from "#src/store/rules/businessDay.ts";
import type { ServiceType } from "#src/store/rules/orderVocabulary.ts";
import {
  type CashDayOrder,
  type CashDayReport,
  summarizeCashDayReport,
} from "../../rules/cash/cashDayReport.ts";
import { INVALID_CLOSE_DATE } from "../../rules/cash/cashForms.ts";
import type { CashShift } from "../../rules/cash/cashRecords.ts";
import { requireCashActor } from "./cashAccess.ts";
import { requireBranch } from "./cashPlaces.ts";
import { auditCash, writeCash } from "./cashWrite.ts";
import { loadCashShiftsWithSummary } from "./shiftReads.ts";

interface CashDay {
  branchId: string;
  /** A calendar date, `YYYY-MM-DD`: a shift opened at 02:00 belongs to it, not to the night before. */
  businessDate: string;
}

const MOST_SHIFTS_OF_A_DAY = 120;

/**
 * A tail for the SELECT in `listOrders`, with the branch id as its one parameter. The unary `+`
 * keeps SQLite from using an index on `branch_id`, so the open bill ids drive the search.
 */
const OPEN_ORDERS = `
  FROM orders o LEFT JOIN dining_tables t ON t.id = o.table_id
  WHERE o.id IN (${OPEN_BILL_IDS}) AND +o.branch_id = ? ORDER BY o.opened_at`;

/** Starts from the few unserved lines; starting from the orders would walk every sale ever made. */
const PAID_BUT_UNSERVED_ORDERS = `
  FROM (
    SELECT DISTINCT order_id FROM order_lines INDEXED BY idx_order_lines_unserved
    WHERE status NOT IN ('served', 'cancelled')
  ) unserved
  CROSS JOIN orders o ON o.id = unserved.order_id LEFT JOIN dining_tables t ON t.id = o.table_id
  WHERE o.branch_id = ? AND o.status = 'paid' ORDER BY o.id`;

/**
 * Service types without an entry are labelled "Mesa" by `listOrders`.
 */
const SERVICE_LABELS: Partial<Record<ServiceType, string>> = { takeout: "Para llevar", counter: "Mostrador" };

/** The shifts opened on the date, with all their takings, and what the branch has left unfinished by then. */
export async function loadCashDayReport(
  db: SqlHandle,
  { branchId, businessDate }: CashDay,
): Promise<CashDayReport> {
  await requireLocalRestaurant(db);
  const branch = await requireBranch(db, branchId);
  if (!isCalendarDate(businessDate)) throw new Error(INVALID_CLOSE_DATE);
  const { startIso: openedFrom, endIso: openedTo } = localDayBounds(businessDate);
  const shifts = await loadCashShiftsWithSummary(db, {
    branchId,
    openedFrom,
    openedTo,
    limit: MOST_SHIFTS_OF_A_DAY,
  });
  // The instants are ISO texts and compare in time order as they are. There is no lower limit: a
  // bill left open on the 1st still counts on the 10th. Past the end of the date, a bill counts
  // only if it belongs to the night of one of its shifts.
  const isOfDay = (openedAt: string) =>
    openedAt <= openedTo || shifts.some((shift) => isOfNight(shift, openedAt));
  return summarizeCashDayReport({
    branchId,
    branchName: branch.name,
    businessDate,
    shifts,
    openOrders: await listOrders(db, OPEN_ORDERS, branchId, isOfDay),
    unservedOrders: await listOrders(db, PAID_BUT_UNSERVED_ORDERS, branchId, isOfDay),
  });
}

/** A bar's bills of the small hours are last night's, but a breakfast served before the corte is today's. */
function isOfNight(shift: CashShift, openedAt: string): boolean {
  // While the shift is open only the business date decides. For a shift from 19:00 to 03:00, a
  // bill of 00:40 passes both checks and one of 03:10 fails this one.
  const beforeCorte = shift.closedAt === null || openedAt <= shift.closedAt;
  return beforeCorte && businessDateForInstant(openedAt) === businessDateForInstant(shift.openedAt);
}

/**
 * `source` is SQL text placed straight into the query, so it must be one of the constants above;
 * it relies on the aliases `o` and `t` and on a single `?`.
 */
async function listOrders(
  db: SqlHandle,
  source: string,
  branchId: string,
  isOfDay: (openedAt: string) => boolean,
): Promise<CashDayOrder[]> {
  type Row = {
    id: string;
    total: number;
    service_type: ServiceType;
    opened_at: string;
    number: string | null;
  };
  const rows = await db.getAllAsync<Row>(
    `SELECT o.id, o.total, o.service_type, o.opened_at, t.number ${source}`,
    branchId,
  );
  // The date is filtered here rather than in SQL because it depends on the shifts already loaded.
  return rows
    .filter((row) => isOfDay(row.opened_at))
    .map((row) => ({
      id: row.id,
      total: row.total,
      label: row.number ? `Mesa ${row.number}` : (SERVICE_LABELS[row.service_type] ?? "Mesa"),
    }));
}

/** Locks nothing: the audit event is the only trace, and the day may be closed again. */
export function closeCashDay(db: LocalDatabase, input: CashDay & Authorized): Promise<CashDayReport> {
  return writeCash(db, async (tx, now) => {
    // Read through `tx`, so the figures audited are those this write sees, not those of a report
    // shown earlier.
    const report = await loadCashDayReport(tx, input);
    // Gives all the blockers at once, before the authorization is looked at.
    if (!report.canClose) throw new Error(report.blockers.join("\n"));
    const actor = await requireCashActor(tx, input.authorizedByUserId, {
      action: "cash.day.close",
      branchId: input.branchId,
    });
    // The entity id is made of branch and date, so repeated closes of a day share it and differ by
    // event.
    await auditCash(tx, await requireBranch(tx, input.branchId), actor, {
      action: "cash.day.closed",
      entityType: "cash_day",
      entityId: `cash_day_${input.branchId}_${input.businessDate}`,
      reason: "Cierre de día y exportacion de cortes",
      metadata: auditedFigures(report),
      createdAt: now,
    });
    return report;
  });
}

/**
 * Keeps the figures only: the shifts and orders themselves stay out of the audit event, and
 * `cashDifference` is stored as `difference`.
 */
function auditedFigures({ businessDate, shiftCount, totals }: CashDayReport) {
  return {
    businessDate,
    shiftCount,
    grossSales: totals.grossSales,
    cashSales: totals.cashSales,
    externalCardTotal: totals.externalCardTotal,
    transferTotal: totals.transferTotal,
    integratedCardTotal: totals.integratedCardTotal,
    expectedCash: totals.expectedCash,
    countedCash: totals.countedCash,
    difference: totals.cashDifference,
  };
}
