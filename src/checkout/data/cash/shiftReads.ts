import { nowIso } from "#src/lib/dates.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { IN_LIST, sqlList } from "#src/store/database/sql.ts";
import type { CashShift, SummarizedCashShift } from "../../rules/cash/cashRecords.ts";
import {
  type CashDayBreakdownRow,
  type CashMovementEntry,
  type CashShiftSummary,
  calculateCashShiftSummary,
  splitCashMovementsByBusinessDay,
} from "../../rules/cash/cashSummary.ts";

interface CashShiftRow {
  id: string;
  organization_id: string;
  branch_id: string;
  branch_name: string;
  cash_register_id: string;
  cash_register_name: string;
  status: CashShift["status"];
  opening_amount: number;
  expected_cash: number | null;
  counted_cash: number | null;
  difference: number | null;
  opened_at: string;
  closed_at: string | null;
  note: string | null;
}

/** A shift may arrive before its register, which comes only with a workspace, and may outlive it. */
const REGISTER_NAME_OF_SHIFT =
  "COALESCE((SELECT name FROM cash_registers WHERE id = s.cash_register_id), 'Caja')";

const SHIFTS = `
  SELECT s.*, b.name AS branch_name, ${REGISTER_NAME_OF_SHIFT} AS cash_register_name
  FROM cash_shifts s
  CROSS JOIN branches b ON b.id = s.branch_id`;

/** Of two open shifts on a register, the one the server refused must be dealt with first. */
export const REJECTED_THEN_NEWEST = "s.sync_status = 'error' DESC, s.opened_at DESC";

/** A movement that names no shift belongs to the one that was open on its register at the time. */
const MOVEMENTS_OF_SHIFTS = `
  WITH s AS (SELECT id, cash_register_id, opened_at, closed_at FROM cash_shifts WHERE id ${IN_LIST}),
  movements AS (
    SELECT s.id AS shiftId, m.type, m.method, m.amount, m.created_at AS createdAt
    FROM s CROSS JOIN cash_movements m ON m.cash_shift_id = s.id
    WHERE m.cash_register_id = s.cash_register_id
    UNION ALL
    SELECT s.id, m.type, m.method, m.amount, m.created_at
    FROM s CROSS JOIN cash_movements m ON m.cash_shift_id IS NULL AND m.created_at >= s.opened_at
    WHERE m.cash_register_id = s.cash_register_id AND (s.closed_at IS NULL OR m.created_at <= s.closed_at)
  )`;

function mapCashShiftRows(rows: readonly CashShiftRow[]): CashShift[] {
  return rows.map((row) => ({
    id: row.id,
    organizationId: row.organization_id,
    branchId: row.branch_id,
    branchName: row.branch_name,
    cashRegisterId: row.cash_register_id,
    cashRegisterName: row.cash_register_name,
    status: row.status,
    openingAmount: row.opening_amount,
    expectedCash: row.expected_cash,
    countedCash: row.counted_cash,
    difference: row.difference,
    openedAt: row.opened_at,
    closedAt: row.closed_at,
    note: row.note,
  }));
}

async function selectShifts(db: SqlHandle, clauses: string, params: (string | number)[] = []) {
  return mapCashShiftRows(await db.getAllAsync<CashShiftRow>(`${SHIFTS} ${clauses}`, params));
}

export async function findCashShift(db: SqlHandle, shiftId: string): Promise<CashShift | null> {
  const [shift] = await selectShifts(db, "WHERE s.id = ?", [shiftId]);
  return shift ?? null;
}

interface ShiftFilter {
  branchId?: string;
  cashRegisterId?: string;
  openedFrom?: string;
  openedTo?: string;
  limit?: number;
}

/** Newest opening first. */
export async function loadCashShiftsWithSummary(
  db: SqlHandle,
  { branchId, cashRegisterId, openedFrom, openedTo, limit = 60 }: ShiftFilter = {},
): Promise<SummarizedCashShift[]> {
  const filters = Object.entries({
    "s.branch_id = ?": branchId,
    "s.cash_register_id = ?": cashRegisterId,
    "s.opened_at >= ?": openedFrom,
    "s.opened_at <= ?": openedTo,
  }).flatMap(([condition, value]) => (value ? [{ condition, value }] : []));
  const where = filters.map((filter) => filter.condition).join(" AND ") || "TRUE";
  const values = filters.map((filter) => filter.value);
  const shifts = await selectShifts(db, `WHERE ${where} ORDER BY s.opened_at DESC LIMIT ?`, [
    ...values,
    limit,
  ]);
  return withSummaries(db, shifts);
}

/** Takes the period twice. */
export const SHIFT_TOUCHES_PERIOD = "(s.opened_at BETWEEN ? AND ? OR s.closed_at BETWEEN ? AND ?)";

/** The shifts opened or closed in the period, both ends included, newest first. A null branch stands for all. */
export async function loadCashShiftsOfPeriod(
  db: SqlHandle,
  { period, branchId }: { period: [startIso: string, endIso: string]; branchId: string | null },
): Promise<SummarizedCashShift[]> {
  const ofBranch = branchId === null ? "" : "AND s.branch_id = ?";
  const shifts = await selectShifts(
    db,
    `WHERE ${SHIFT_TOUCHES_PERIOD} ${ofBranch} ORDER BY s.opened_at DESC`,
    [...period, ...period, ...(branchId === null ? [] : [branchId])],
  );
  return withSummaries(db, shifts);
}

/** Every open shift, however old; each register's comes in the order in which they must be closed. */
export async function loadOpenCashShiftsWithSummary(db: SqlHandle): Promise<SummarizedCashShift[]> {
  return withSummaries(
    db,
    await selectShifts(db, `WHERE s.status = 'open' ORDER BY ${REJECTED_THEN_NEWEST}`),
  );
}

/** A summary only adds amounts up, so the database can hand over one total per type and method. */
async function withSummaries(db: SqlHandle, shifts: CashShift[]): Promise<SummarizedCashShift[]> {
  const totals = await db.getAllAsync<CashMovementEntry & { shiftId: string }>(
    `${MOVEMENTS_OF_SHIFTS}
     SELECT shiftId, type, method, SUM(amount) AS amount FROM movements GROUP BY shiftId, type, method`,
    sqlList(shifts.map((shift) => shift.id)),
  );
  const totalsByShift = Map.groupBy(totals, (total) => total.shiftId);
  return shifts.map((shift) => ({ ...shift, summary: summaryOf(shift, totalsByShift.get(shift.id) ?? []) }));
}

/** A closed shift keeps the figures of its count, though its sales follow movements that arrive later. */
function summaryOf(shift: CashShift, movements: CashMovementEntry[]): CashShiftSummary {
  const summary = calculateCashShiftSummary({ openingAmount: shift.openingAmount, movements });
  if (shift.status !== "closed") return summary;
  return {
    ...summary,
    expectedCash: shift.expectedCash ?? summary.expectedCash,
    countedCash: shift.countedCash,
    cashDifference: shift.difference,
  };
}

/** Oldest first. */
export function loadShiftCashMovements(db: SqlHandle, shift: { id: string }): Promise<CashMovementEntry[]> {
  return db.getAllAsync(
    `${MOVEMENTS_OF_SHIFTS} SELECT type, method, amount, createdAt FROM movements ORDER BY createdAt`,
    sqlList([shift.id]),
  );
}

export async function loadCashShiftDayBreakdown(
  db: SqlHandle,
  shiftId: string,
  now = nowIso(),
): Promise<CashDayBreakdownRow[]> {
  const shift = await findCashShift(db, shiftId);
  if (!shift) throw new Error("El turno no existe.");
  const movements = await loadShiftCashMovements(db, shift);
  return splitCashMovementsByBusinessDay(movements, { openedAtIso: shift.openedAt, nowIso: now });
}
