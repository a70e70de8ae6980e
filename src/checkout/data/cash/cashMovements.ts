/*
 * Books cash movements in a register's shift and handles the manual deposits and withdrawals among
 * them. An adjustment is parsed first and then, inside one write, finds its register, checks the
 * actor, picks the shift, inserts the movement and audits it, so a failure at any step leaves
 * nothing behind. The insert is also offered to other writes that move money, which must bring
 * their own transaction and an already chosen shift.
 */
import type { Authorized } from "#src/identity/rules/authorization.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { LocalDatabase, LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { upsertRows } from "#src/store/database/sql.ts";
import { parseCashAmount } from "../../rules/cash/cashForms.ts";
import { CashShiftSyncConflictError, paymentMovementId } from "../../rules/cash/cashRecords.ts";
import type { CashAdjustmentType, CashMovementEntry } from "../../rules/cash/cashSummary.ts";
import { requireCashActor } from "./cashAccess.ts";
import type { OpenCashShift } from "./cashGate.ts";
import { requireRegister } from "./cashPlaces.ts";
import { auditCash, type BranchScope, writeCash } from "./cashWrite.ts";
import { REJECTED_THEN_NEWEST } from "./shiftReads.ts";

interface NewCashMovement extends BranchScope, OpenCashShift, Required<CashMovementEntry> {
  orderId?: string;
  paymentId?: string;
  reason?: string | null;
}

/** A step of the write that moves the money. Sales and refunds get their shift from the cash gate. */
export async function insertCashMovement(tx: LocalTransaction, movement: NewCashMovement): Promise<string> {
  // A movement that belongs to a payment takes its id from the payment and the movement type, so
  // booking it again, here or on another device, meets the same row instead of counting the money
  // twice. A manual adjustment has no such source and gets a fresh id.
  const id = movement.paymentId
    ? paymentMovementId(movement.paymentId, movement.type)
    : createLocalId("cash_move");
  const row = {
    id,
    organization_id: movement.organizationId,
    branch_id: movement.branchId,
    cash_register_id: movement.cashRegisterId,
    cash_shift_id: movement.cashShiftId,
    order_id: movement.orderId,
    type: movement.type,
    method: movement.method,
    amount: movement.amount,
    reason: movement.reason,
    created_at: movement.createdAt,
    sync_status: "pending",
  };
  // The other device's row may have arrived ahead of its payment.
  await upsertRows(tx, "cash_movements", [row], { keep: Object.keys(row) });
  // The id holds whether the row was just inserted or already there.
  return id;
}

interface CashAdjustment extends Authorized {
  cashRegisterId: string;
  type: CashAdjustmentType;
  /** Pesos, as typed. */
  amount: string;
  reason?: string;
}

/**
 * These stand in for a missing reason in the audit entry. The movement row and the metadata keep
 * null, so it stays visible that nobody gave one.
 */
const DEFAULT_REASONS = { cash_in: "Ingreso manual de caja", cash_out: "Retiro manual de caja" };

export function addCashAdjustment(db: LocalDatabase, input: CashAdjustment): Promise<string> {
  const { cashRegisterId, type } = input;
  // Amounts are whole centavos from here on: "100" becomes 10000.
  const amount = parseCashAmount(input.amount);
  // A reason of nothing but spaces counts as none.
  const reason = input.reason?.trim() || null;
  return writeCash(db, async (tx, createdAt) => {
    const register = await requireRegister(tx, cashRegisterId);
    // The amount is part of the check because the permission depends on it: a cashier may withdraw
    // 500 pesos, but 500.01 needs a manager. The branch is the register's own, not one named by
    // the caller.
    const actor = await requireCashActor(tx, input.authorizedByUserId, {
      action: "cash.movement.create",
      amount,
      branchId: register.branchId,
    });
    // The shift is looked up inside the transaction, so the movement is not booked on one that was
    // closed while the amount was being typed.
    const id = await insertCashMovement(tx, {
      organizationId: register.organizationId,
      branchId: register.branchId,
      cashRegisterId,
      cashShiftId: await requireAcceptedShiftId(tx, cashRegisterId),
      type,
      method: "cash",
      amount,
      reason,
      createdAt,
    });
    await auditCash(tx, register, actor, {
      action: "cash.movement.created",
      entityType: "cash_movement",
      entityId: id,
      reason: reason ?? DEFAULT_REASONS[type],
      metadata: { cashRegisterId, type, amount, reason },
      createdAt,
    });
    return id;
  });
}

/**
 * A rejected shift sorts first, so it blocks adjustments even when a newer accepted shift is open
 * on the same register. Someone has to close it before the cash can move again.
 */
async function requireAcceptedShiftId(db: SqlHandle, registerId: string): Promise<string> {
  const shift = await db.getFirstAsync<{ id: string; sync_status: string }>(
    `SELECT id, sync_status FROM cash_shifts s WHERE cash_register_id = ? AND status = 'open'
     ORDER BY ${REJECTED_THEN_NEWEST} LIMIT 1`,
    registerId,
  );
  if (!shift) throw new Error("Abre caja antes de registrar ingresos o retiros.");
  if (shift.sync_status === "error") throw new CashShiftSyncConflictError();
  return shift.id;
}
