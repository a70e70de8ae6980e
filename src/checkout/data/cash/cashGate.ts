import { nowIso } from "#src/lib/dates.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { OWN_CASH_REGISTER_KEY } from "#src/store/database/schemaMeta.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { CashShiftSyncConflictError } from "../../rules/cash/cashRecords.ts";
import { StaleCashShiftError, shouldGateStaleShift } from "../../rules/cash/staleShift.ts";

/** Where a movement is booked. */
export interface OpenCashShift {
  cashRegisterId: string;
  cashShiftId: string;
}

interface ChargingShift extends OpenCashShift {
  openedAtIso: string;
  staleAuthorizedAtIso: string | null;
  syncStatus: string;
  registerStatus: string;
}

/** Money goes into the drawer beside this device while that is open. */
const OWN_THEN_NEWEST = `
  s.cash_register_id = (SELECT value FROM schema_meta WHERE key = '${OWN_CASH_REGISTER_KEY}') DESC,
  s.opened_at DESC`;

/** The open shift into which this device books, even if no payment may go to it now. */
export function findOwnShiftId(db: SqlHandle, branchId: string): Promise<string | null> {
  return selectValue(
    db,
    `SELECT s.id FROM cash_registers r JOIN cash_shifts s ON s.cash_register_id = r.id
     WHERE r.branch_id = ? AND s.status = 'open' ORDER BY ${OWN_THEN_NEWEST} LIMIT 1`,
    branchId,
  );
}

/** The gate of every payment and refund that moves money: the shift it goes to, or why there is none. */
export async function requireOpenCashShift(
  db: SqlHandle,
  branchId: string,
  now = nowIso(),
): Promise<OpenCashShift> {
  const shift = await findChargingShift(db, branchId);
  if (!shift) throw new Error("Abre caja antes de registrar cobros.");
  if (shouldGateStaleShift({ ...shift, nowIso: now }) === "gate") {
    throw new StaleCashShiftError(shift.openedAtIso, now);
  }
  return { cashRegisterId: shift.cashRegisterId, cashShiftId: shift.cashShiftId };
}

export async function loadOpenCashRegisterId(db: SqlHandle, branchId: string): Promise<string | null> {
  return (await findChargingShift(db, branchId))?.cashRegisterId ?? null;
}

/** One rejected shift stops the whole branch. */
async function findChargingShift(db: SqlHandle, branchId: string): Promise<ChargingShift | undefined> {
  const shifts = await db.getAllAsync<ChargingShift>(
    `SELECT s.id AS cashShiftId, r.id AS cashRegisterId, r.status AS registerStatus,
       s.opened_at AS openedAtIso, s.stale_authorized_at AS staleAuthorizedAtIso, s.sync_status AS syncStatus
     FROM cash_registers r JOIN cash_shifts s ON s.cash_register_id = r.id
     WHERE r.branch_id = ? AND s.status = 'open'
     ORDER BY ${OWN_THEN_NEWEST}`,
    branchId,
  );
  if (shifts.some((shift) => shift.syncStatus === "error")) throw new CashShiftSyncConflictError();
  return shifts.find((shift) => shift.registerStatus === "open");
}
