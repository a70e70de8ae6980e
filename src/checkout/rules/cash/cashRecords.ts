import type { WorkspaceCashRegister } from "#src/store/rules/workspace.ts";
import type { CashShiftSummary } from "./cashSummary.ts";

export interface CashShift {
  id: string;
  organizationId: string;
  branchId: string;
  branchName: string;
  cashRegisterId: string;
  cashRegisterName: string;
  status: "open" | "closed";
  openingAmount: number;
  /** Frozen at the close, like the next two; an automatic close leaves those null. */
  expectedCash: number | null;
  countedCash: number | null;
  difference: number | null;
  openedAt: string;
  closedAt: string | null;
  note: string | null;
}

export interface SummarizedCashShift extends CashShift {
  summary: CashShiftSummary;
}

export interface CashAdminRegister extends WorkspaceCashRegister {
  branchName: string;
  openShift: SummarizedCashShift | null;
}

export interface CashAdminState {
  branches: { id: string; name: string }[];
  registers: CashAdminRegister[];
  /** The newest shifts of all branches, newest first. */
  shifts: SummarizedCashShift[];
}

export interface CashShiftRolloverResult {
  closedShiftId: string;
  newShiftId: string | null;
  /** Why today's shift was not opened. The old one is closed all the same. */
  rolloverError: string | null;
}

export interface StaleShiftGate {
  shiftId: string;
  cashRegisterId: string;
  cashRegisterName: string;
  openedAt: string;
}

export interface StaleOpenShiftInfo {
  openedAt: string;
  cashRegisterName: string;
  authorizedForToday: boolean;
}

/** Two devices that approve or annul one payment before they sync must write the same movement. */
export function paymentMovementId(paymentId: string, movementType: string): string {
  return `cash_move_${paymentId}_${movementType}`;
}

/** Another device opened the register first, and the server refused this device's shift. */
export class CashShiftSyncConflictError extends Error {
  override readonly name = "CashShiftSyncConflictError";

  constructor() {
    super("Esta caja tiene un turno rechazado por el servidor. Ciérralo antes de continuar.");
  }
}
