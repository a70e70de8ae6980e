/*
 * Finds the open shifts of a branch that began on an earlier business day, and lets such a shift
 * go on or closes it. The readers share one list of open shifts, oldest first, and differ in which
 * shift they pick and whether an authorization excuses it. The writers work through the handle
 * that writeCash gives them: they look the shift up again, change it and add an audit entry
 * stamped with the same time. What counts as stale or authorized is left to the rules in
 * staleShift.ts.
 */
import { requireAuditActor, requireAuthorizedActor } from "#src/identity/data/audit.ts";
import type { Authorized } from "#src/identity/rules/authorization.ts";
import { nowIso } from "#src/lib/dates.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { selectValue, updateById } from "#src/store/database/sql.ts";
import { STALE_SHIFT_REASON_MIN } from "../../rules/cash/cashForms.ts";
import type { StaleOpenShiftInfo, StaleShiftGate } from "../../rules/cash/cashRecords.ts";
import {
  isShiftFromPreviousBusinessDay,
  isStaleShiftAuthorizedForToday,
  shouldGateStaleShift,
} from "../../rules/cash/staleShift.ts";
import { freezeShift, NO_OPEN_SHIFT } from "./cashShifts.ts";
import { auditCash, writeCash } from "./cashWrite.ts";
import { findCashShift } from "./shiftReads.ts";

const AUTO_CLOSE_NOTE = "Cierre automático al corte del día";

type OpenShift = StaleShiftGate & { staleAuthorizedAtIso: string | null };

/** Oldest first. */
function listOpenShiftsForBranch(db: SqlHandle, branchId: string): Promise<OpenShift[]> {
  // SQLite keeps the written loop order for a CROSS JOIN, so the shifts are filtered first and
  // each then looks up its register. The ON still makes it an inner join: a shift whose register
  // row is absent is not listed.
  return db.getAllAsync(
    `SELECT s.id AS shiftId, r.id AS cashRegisterId, r.name AS cashRegisterName,
       s.opened_at AS openedAt, s.stale_authorized_at AS staleAuthorizedAtIso
     FROM cash_shifts s CROSS JOIN cash_registers r ON r.id = s.cash_register_id
     WHERE s.branch_id = ? AND s.status = 'open'
     ORDER BY s.opened_at`,
    branchId,
  );
}

/** Since when the branch has had a shift open. */
export async function loadOpenShiftInfoForBranch(
  db: SqlHandle,
  branchId: string,
): Promise<{ openedAt: string } | null> {
  const [oldest] = await listOpenShiftsForBranch(db, branchId);
  return oldest ? { openedAt: oldest.openedAt } : null;
}

/** The oldest shift of an earlier business day that nobody has allowed to go on today. */
export async function loadStaleShiftGate(
  db: SqlHandle,
  branchId: string,
  now = nowIso(),
): Promise<StaleShiftGate | null> {
  // The authorization time is split off so that the returned gate carries just its own fields. An
  // authorized shift does not end the search: with "older" allowed and "younger" stale, the
  // younger one is returned.
  for (const { staleAuthorizedAtIso, ...gate } of await listOpenShiftsForBranch(db, branchId)) {
    const verdict = shouldGateStaleShift({ openedAtIso: gate.openedAt, staleAuthorizedAtIso, nowIso: now });
    if (verdict === "gate") return gate;
  }
  return null;
}

/** The oldest shift of an earlier business day, allowed to go on or not. */
export async function loadStaleOpenShiftInfo(
  db: SqlHandle,
  branchId: string,
  now = nowIso(),
): Promise<StaleOpenShiftInfo | null> {
  const shifts = await listOpenShiftsForBranch(db, branchId);
  // The list is oldest first, so the first match is the oldest stale shift.
  const stale = shifts.find((shift) => isShiftFromPreviousBusinessDay(shift.openedAt, now));
  if (!stale) return null;
  return {
    openedAt: stale.openedAt,
    cashRegisterName: stale.cashRegisterName,
    authorizedForToday: isStaleShiftAuthorizedForToday({ ...stale, nowIso: now }),
  };
}

/** Holds on this device only: the shift is not pushed again, and the server learns of it by the audit. */
export function authorizeStaleCashShiftContinue(
  db: LocalDatabase,
  input: Authorized & { shiftId: string; reason: string },
): Promise<void> {
  return writeCash(db, async (tx, now) => {
    // Trimming comes before measuring, so spaces cannot make up the minimum length, and the
    // trimmed text is what gets stored.
    const reason = input.reason.trim();
    if (reason.length < STALE_SHIFT_REASON_MIN) {
      throw new Error(
        `Captura el motivo para continuar en el turno anterior (mínimo ${STALE_SHIFT_REASON_MIN} caracteres).`,
      );
    }
    const shift = await findCashShift(tx, input.shiftId);
    // Covers both an unknown id and a shift that was closed in the meantime.
    if (shift?.status !== "open") throw new Error(NO_OPEN_SHIFT);
    const action = "cash.shift.stale_continue";
    const actor = await requireAuthorizedActor(tx, input.authorizedByUserId, { action });
    // The rules compare this time with the current one, so the permission runs out by itself and
    // nothing has to clear it. A later authorization overwrites these three columns, while the
    // audit keeps an entry for each.
    await updateById(tx, "cash_shifts", shift.id, {
      stale_authorized_at: now,
      stale_authorized_by_user_id: actor.userId,
      stale_authorized_reason: reason,
    });
    await auditCash(tx, shift, actor, {
      action,
      entityType: "cash_shift",
      entityId: shift.id,
      reason,
      metadata: { cashRegisterId: shift.cashRegisterId, openedAt: shift.openedAt, authorizedAt: now },
      createdAt: now,
    });
  });
}

/**
 * The flag is stored as a number, and a value other than 1 reads as off.
 */
export async function isCashAutoCloseEnabled(db: SqlHandle): Promise<boolean> {
  return (await selectValue(db, "SELECT cash_auto_close_enabled FROM organizations LIMIT 1")) === 1;
}

/** The organization's setting is the permission, so any employee's sign-in may do it. Nothing is counted. */
export function autoCloseStaleCashShift(
  db: LocalDatabase,
  input: { shiftId: string; actorUserId: string },
): Promise<void> {
  return writeCash(db, async (tx, now) => {
    const shift = await findCashShift(tx, input.shiftId);
    // A missing or closed shift is no error here, in contrast to the authorization: a repeated
    // call ends quietly and adds no second audit entry.
    if (shift?.status !== "open") return;
    const actor = await requireAuditActor(tx, input.actorUserId);
    // Null says that nobody counted the drawer. A zero would instead claim an empty drawer and
    // produce a difference.
    const closing = { countedCash: null, note: AUTO_CLOSE_NOTE, closedAt: now };
    // The expected cash comes from the freeze itself, so the audit entry names the same amount as
    // the closed shift.
    const { expectedCash } = await freezeShift(tx, shift, closing);
    await auditCash(tx, shift, actor, {
      action: "cash.shift.auto_closed",
      entityType: "cash_shift",
      entityId: shift.id,
      reason: `${AUTO_CLOSE_NOTE} (política de la organización)`,
      metadata: { cashRegisterId: shift.cashRegisterId, expectedCash },
      createdAt: now,
    });
  });
}
