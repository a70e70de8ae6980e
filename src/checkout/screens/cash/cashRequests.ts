/*
 * Builds the objects through which the cash screens ask for a change to a register, shift,
 * movement, day or drawer. A builder only captures values: nothing is written until `perform` runs
 * with the id of the authorizing user, which it hands on to the data function together with the
 * form. When the data function throws, `perform` normally rejects. The exceptions are failures
 * that come after the change is recorded, which become notices, and the drawer's own refusals,
 * which go to a callback.
 */
import type { SensitiveActionRequest } from "#src/identity/rules/sensitiveActions.ts";
import type { ActionNotice } from "#src/lib/actionNotice.ts";
import { failureNotice, successNotice } from "#src/lib/actionNotice.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { closeCashDay } from "../../data/cash/cashDay.ts";
import { openCashDrawerManually } from "../../data/cash/cashDrawer.ts";
import { setCashDrawerDeviceFlag } from "../../data/cash/cashDrawerStore.ts";
import { addCashAdjustment } from "../../data/cash/cashMovements.ts";
import { createCashRegister, deleteCashRegister, updateCashRegister } from "../../data/cash/cashRegisters.ts";
import { closeCashShift, closeCashShiftAndRollover, openCashShift } from "../../data/cash/cashShifts.ts";
import { getCashRegisterSwipeBusyId } from "../../rules/cash/cashAdminView.ts";
import type { CashDayReport } from "../../rules/cash/cashDayReport.ts";
import { CASH_DRAWER_FAILED_NOTICE, CashDrawerManualOpenError } from "../../rules/cash/cashDrawerRules.ts";
import { parseCashAmount } from "../../rules/cash/cashForms.ts";
import type { CashAdjustmentType } from "../../rules/cash/cashSummary.ts";
import { exportDayCsv } from "./exportDayCsv.ts";

/** One change that the cash screen can ask for, with the authorization it needs. */
export interface CashAdminRequest extends SensitiveActionRequest {
  /**
   * The tabs rebuild their request on every render and compare this key with `cash.busyKey`, so it
   * must depend on the target and not on what is typed. Closing shift "s1" gives "s1:close"
   * whatever the count is.
   */
  busyKey: string;
  failureMessage: string;
  /** Runs again with each PIN that is typed, so it must not throw once its change is recorded. */
  perform(db: LocalDatabase, authorizedByUserId: string): Promise<ActionNotice | null>;
}

export function configureCashRegisterRequest(
  registerId: string | undefined,
  { branchId, name }: { branchId: string; name: string },
): CashAdminRequest {
  return {
    action: "cash.register.configure",
    busyKey: "cash-register",
    failureMessage: "No se pudo guardar la caja.",
    async perform(db, authorizedByUserId) {
      // Without an id a register is created. `branchId` matters only then, as the update is not
      // given a branch.
      if (registerId) await updateCashRegister(db, registerId, { name, authorizedByUserId });
      else await createCashRegister(db, { branchId, name, authorizedByUserId });
      return successNotice(registerId ? "Caja actualizada." : "Caja creada.");
    },
  };
}

export function deleteCashRegisterRequest(registerId: string, reason: string): CashAdminRequest {
  return {
    action: "cash.register.delete",
    busyKey: getCashRegisterSwipeBusyId("delete", registerId),
    failureMessage: "No se pudo eliminar la caja.",
    async perform(db, authorizedByUserId) {
      await deleteCashRegister(db, registerId, { reason, authorizedByUserId });
      return successNotice("Caja eliminada.");
    },
  };
}

/**
 * Keyed on the register because no shift id exists yet. The opening amount is passed on as typed,
 * not parsed here.
 */
export function openCashShiftRequest(form: {
  cashRegisterId: string;
  openingAmount: string;
}): CashAdminRequest {
  return {
    action: "cash.shift.open",
    busyKey: `${form.cashRegisterId}:open`,
    failureMessage: "No se pudo abrir caja.",
    async perform(db, authorizedByUserId) {
      await openCashShift(db, { ...form, authorizedByUserId });
      return successNotice("Caja abierta.");
    },
  };
}

export function addCashAdjustmentRequest(form: {
  cashRegisterId: string;
  type: CashAdjustmentType;
  amount: string;
  reason: string;
}): CashAdminRequest {
  // The request carries the parsed amount, while `perform` hands on the raw text in `form`. The
  // movement tab builds this object on every render, also with an empty or half-typed amount, so
  // building it must not throw.
  return {
    action: "cash.movement.create",
    amount: parseCashAmount(form.amount),
    busyKey: `${form.cashRegisterId}:adjust`,
    failureMessage: "No se pudo registrar movimiento.",
    async perform(db, authorizedByUserId) {
      await addCashAdjustment(db, { ...form, authorizedByUserId });
      return successNotice(form.type === "cash_in" ? "Ingreso registrado." : "Retiro registrado.");
    },
  };
}

export function closeCashShiftRequest(form: {
  shiftId: string;
  countedCash: string;
  /**
   * The expected cash of the summary the form held when the request was built. It travels with the
   * count, since the shift's figures can change in the meantime.
   */
  shownExpectedCash: number;
  note: string;
  rollover: boolean;
}): CashAdminRequest {
  return {
    action: "cash.shift.close",
    amount: parseCashAmount(form.countedCash),
    busyKey: `${form.shiftId}:close`,
    failureMessage: "No se pudo cerrar caja.",
    async perform(db, authorizedByUserId) {
      if (!form.rollover) {
        await closeCashShift(db, { ...form, authorizedByUserId });
        return successNotice("Corte cerrado.");
      }
      // A `rolloverError` means that the close is recorded but today's shift did not open. It is
      // returned as a warning and not thrown: a rejection would invite another try at closing a
      // shift that is already closed.
      const { rolloverError } = await closeCashShiftAndRollover(db, { ...form, authorizedByUserId });
      return rolloverError
        ? { tone: "warning", text: `El corte se guardó; abre el turno manualmente. (${rolloverError})` }
        : successNotice("Corte cerrado. El turno de hoy quedó abierto con el efectivo contado como fondo.");
    },
  };
}

const DAY_CLOSE_FAILED = "No se pudo cerrar el día.";

export function closeCashDayRequest(day: { branchId: string; businessDate: string }): CashAdminRequest {
  return {
    action: "cash.day.close",
    busyKey: "cash-day-close",
    failureMessage: DAY_CLOSE_FAILED,
    // `closeCashDay` is awaited outside the `try` of `exportDay`. A close that fails therefore
    // rejects and can be tried again, while an export that fails afterwards still resolves to a
    // notice.
    perform: async (db, authorizedByUserId) =>
      exportDay(await closeCashDay(db, { ...day, authorizedByUserId })),
  };
}

/**
 * Runs when the day is already closed, so every failure of the export has to end as a returned
 * notice. An error "Disco lleno." shows that text to the user instead of rejecting.
 */
async function exportDay(report: CashDayReport): Promise<ActionNotice> {
  try {
    const outcome = await exportDayCsv(report);
    // Cancelling the save dialog is still a success, because the close itself stands; only the
    // mention of the CSV is dropped.
    return successNotice(
      outcome === "cancelled" ? "Cierre de día registrado." : "Cierre de día registrado y CSV generado.",
    );
  } catch (error) {
    return failureNotice(error, DAY_CLOSE_FAILED);
  }
}

export function configureCashDrawerRequest(branchId: string, enabled: boolean): CashAdminRequest {
  return {
    action: "cash.drawer.configure",
    busyKey: "cash-drawer-config",
    failureMessage: "No se pudo cambiar la configuración del cajón.",
    async perform(db, authorizedByUserId) {
      // The requester is the user of the local session, read when the change is performed and not
      // when the request is built. Without a session it stays undefined here.
      const requestedByUserId = getCurrentLocalSession()?.userId;
      await setCashDrawerDeviceFlag(db, { enabled, branchId, authorizedByUserId, requestedByUserId });
      return successNotice(enabled ? "Este equipo abrirá el cajón." : "Este equipo ya no abre el cajón.");
    },
  };
}

/** The drawer's own refusals go to `onRefused`: another PIN would not help with them. */
export function openCashDrawerRequest(
  opening: { branchId: string; reason: string },
  onRefused: (message: string) => void,
): CashAdminRequest {
  return {
    action: "cash.drawer.open",
    busyKey: "cash-drawer-open",
    failureMessage: CASH_DRAWER_FAILED_NOTICE,
    async perform(db, authorizedByUserId) {
      // Unlike the drawer setting, an opening needs a requester: without a session the authorizing
      // user fills both roles.
      const requestedByUserId = getCurrentLocalSession()?.userId ?? authorizedByUserId;
      try {
        await openCashDrawerManually(db, { ...opening, requestedByUserId, authorizedByUserId });
        return successNotice("Cajón abierto.");
      } catch (error) {
        // Anything but the drawer's own error rejects as in the other requests. The null below
        // says that there is no notice to show, as `onRefused` has already received the message.
        if (!(error instanceof CashDrawerManualOpenError)) throw error;
        onRefused(error.message);
        return null;
      }
    },
  };
}
