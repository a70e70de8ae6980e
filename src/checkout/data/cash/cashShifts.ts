import type { Authorized } from "#src/identity/rules/authorization.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { MXN } from "#src/lib/money.ts";
import type { LocalDatabase, LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { OWN_CASH_REGISTER_KEY } from "#src/store/database/schemaMeta.ts";
import { insertRow, selectValue, updateById } from "#src/store/database/sql.ts";
import { loadOperatingBranchId } from "#src/store/workspace/deviceSettings.ts";
import { NEGATIVE_COUNT, parseCashAmount } from "../../rules/cash/cashForms.ts";
import type { CashShift, CashShiftRolloverResult } from "../../rules/cash/cashRecords.ts";
import { type CashShiftSummary, calculateCashShiftSummary } from "../../rules/cash/cashSummary.ts";
import { shouldGateStaleShift } from "../../rules/cash/staleShift.ts";
import { requireCashActor } from "./cashAccess.ts";
import { requireRegister } from "./cashPlaces.ts";
import { auditCash, writeCash } from "./cashWrite.ts";
import { findCashShift, loadShiftCashMovements } from "./shiftReads.ts";

export const NO_OPEN_SHIFT = "No hay turno abierto para cerrar.";

const OPEN_SHIFT_OF_REGISTER = "SELECT 1 FROM cash_shifts WHERE cash_register_id = ? AND status = 'open'";

interface ShiftOpening extends Authorized {
  cashRegisterId: string;
  /** In pesos, as it was typed. */
  openingAmount: string;
}

/** Whoever opens a register of this branch by hand stands at its drawer, so payments here go there from now on. */
export function openCashShift(db: LocalDatabase, input: ShiftOpening): Promise<string> {
  return openShift(db, input, "replace");
}

/** Whoever carries over a colleague's forgotten till goes on at his own, if he has one. */
function openNextShift(db: LocalDatabase, input: ShiftOpening): Promise<string> {
  return openShift(db, input, "ignore");
}

function openShift(
  db: LocalDatabase,
  input: ShiftOpening,
  ownRegister: "replace" | "ignore",
): Promise<string> {
  return writeCash(db, async (tx, now) => {
    const register = await requireRegister(tx, input.cashRegisterId);
    const actor = await requireCashActor(tx, input.authorizedByUserId, {
      action: "cash.shift.open",
      branchId: register.branchId,
    });
    if (await tx.getFirstAsync(OPEN_SHIFT_OF_REGISTER, register.id)) {
      throw new Error("Esta caja ya tiene un turno abierto.");
    }
    const id = createLocalId("shift");
    const openingAmount = parseCashAmount(input.openingAmount);
    await insertRow(tx, "cash_shifts", {
      id,
      organization_id: register.organizationId,
      branch_id: register.branchId,
      cash_register_id: register.id,
      status: "open",
      opening_amount: openingAmount,
      opened_at: now,
      sync_status: "pending",
    });
    await updateById(tx, "cash_registers", register.id, { status: "open" });
    // The drawer beside this device is never another branch's.
    if (register.branchId === (await loadOperatingBranchId(tx))) {
      await insertRow(tx, "schema_meta", { key: OWN_CASH_REGISTER_KEY, value: register.id }, ownRegister);
    }
    await auditCash(tx, register, actor, {
      action: "cash.shift.opened",
      entityType: "cash_shift",
      entityId: id,
      reason: "Apertura de caja",
      metadata: { cashRegisterId: register.id, openingAmount },
      createdAt: now,
    });
    return id;
  });
}

interface CloseCashShift extends Authorized {
  shiftId: string;
  /** In pesos, as it was typed. */
  countedCash: string;
  note?: string;
  /** The cents that the count was compared with on screen. No other difference than that one is signed. */
  shownExpectedCash?: number;
}

/** Also the way out for a shift that the server refused: closed, it is pushed again and accepted. */
export function closeCashShift(db: LocalDatabase, input: CloseCashShift): Promise<void> {
  return writeCash(db, async (tx, now) => {
    const shift = await requireOpenShift(tx, input.shiftId);
    if (input.countedCash.includes("-")) throw new Error(NEGATIVE_COUNT);
    const countedCash = parseCashAmount(input.countedCash);
    const actor = await requireCashActor(tx, input.authorizedByUserId, {
      action: "cash.shift.close",
      amount: countedCash,
      branchId: shift.branchId,
    });
    // From the cash gate no bill can be reached, so nothing pending could be resolved.
    if (!(await isAtGate(tx, shift, now))) await assertNoUnconfirmedPayments(tx, shift);

    const note = input.note?.trim() || null;
    const { expectedCash, cashDifference } = await freezeShift(tx, shift, {
      countedCash,
      note,
      closedAt: now,
    });
    if (expectedCash !== (input.shownExpectedCash ?? expectedCash)) {
      throw new Error(
        `El efectivo esperado cambió: ahora es ${MXN(expectedCash)}. Revisa el conteo y vuelve a cerrar.`,
      );
    }
    await auditCash(tx, shift, actor, {
      action: "cash.shift.closed",
      entityType: "cash_shift",
      entityId: shift.id,
      reason: note ?? "Cierre de caja",
      metadata: {
        cashRegisterId: shift.cashRegisterId,
        expectedCash,
        countedCash,
        difference: cashDifference,
      },
      createdAt: now,
    });
  });
}

/** Closes the shift and opens the next with the counted cash. A failure to open does not undo the close. */
export async function closeCashShiftAndRollover(
  db: LocalDatabase,
  input: CloseCashShift,
  { close = closeCashShift, open = openNextShift } = {},
): Promise<CashShiftRolloverResult> {
  const { id: closedShiftId, cashRegisterId } = await requireOpenShift(db, input.shiftId);
  await close(db, input);
  try {
    const { countedCash: openingAmount, authorizedByUserId } = input;
    const newShiftId = await open(db, { cashRegisterId, openingAmount, authorizedByUserId });
    return { closedShiftId, newShiftId, rolloverError: null };
  } catch (error) {
    const rolloverError = errorMessage(error, "No se pudo abrir el turno de hoy.");
    return { closedShiftId, newShiftId: null, rolloverError };
  }
}

/** Closes the shift with its figures of this moment. One that nobody counted is marked as automatic. */
export async function freezeShift(
  tx: LocalTransaction,
  shift: CashShift,
  { countedCash, note, closedAt }: { countedCash: number | null; note: string | null; closedAt: string },
): Promise<CashShiftSummary> {
  const movements = await loadShiftCashMovements(tx, shift);
  const summary = calculateCashShiftSummary({ openingAmount: shift.openingAmount, movements, countedCash });
  await updateById(tx, "cash_shifts", shift.id, {
    status: "closed",
    expected_cash: summary.expectedCash,
    counted_cash: countedCash,
    difference: summary.cashDifference,
    closed_at: closedAt,
    note,
    auto_closed: countedCash === null,
    sync_status: "pending",
  });
  // After a rejection the register still holds the shift that the other device opened.
  await tx.runAsync(
    `UPDATE cash_registers SET status = 'closed'
     WHERE id = ? AND status <> 'disabled' AND NOT EXISTS (${OPEN_SHIFT_OF_REGISTER})`,
    [shift.cashRegisterId, shift.cashRegisterId],
  );
  return summary;
}

async function requireOpenShift(db: SqlHandle, shiftId: string): Promise<CashShift> {
  const shift = await findCashShift(db, shiftId);
  if (!shift) throw new Error(NO_OPEN_SHIFT);
  if (shift.status !== "open") throw new Error("Este turno ya fue cerrado en otro dispositivo.");
  return shift;
}

async function isAtGate(db: SqlHandle, { id, openedAt }: CashShift, nowIso: string): Promise<boolean> {
  const authorizedAt = "SELECT stale_authorized_at FROM cash_shifts WHERE id = ?";
  const staleAuthorizedAtIso = await selectValue<string>(db, authorizedAt, id);
  return shouldGateStaleShift({ openedAtIso: openedAt, staleAuthorizedAtIso, nowIso }) === "gate";
}

async function assertNoUnconfirmedPayments(db: SqlHandle, shift: CashShift): Promise<void> {
  const count = await selectValue<number>(
    db,
    "SELECT COUNT(*) FROM payments WHERE branch_id = ? AND status = 'pending_integrated' AND created_at >= ?",
    [shift.branchId, shift.openedAt],
  );
  if (!count) return;
  throw new Error(
    `Hay ${count} cobro(s) con terminal pendientes de confirmar. Resuélvelos en Cobros antes de cerrar.`,
  );
}
