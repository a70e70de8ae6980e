/*
 * Holds the state and actions of the sheet that registers a printer. The form starts in the
 * session's branch, the choose functions keep dependent fields in step, and submit validates
 * before it saves. Saving goes through a registration that may ask for an administrator's PIN,
 * then closes the sheet and updates the printer screen through the status object it was given.
 * That same status object carries the busy marker and the notices.
 */
import { useCallback, useState } from "react";
import { branchNameOf } from "#src/identity/rules/reachableBranches.ts";
import { useAdminPinSession } from "#src/identity/screens/authorization/useAdminPinSession.ts";
import { failureNotice, successNotice } from "#src/lib/actionNotice.ts";
import { getTolmarDesktop } from "#src/store/desktop/bridge.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import { useLocalWorkspace } from "#src/store/workspace/useLocalWorkspace.ts";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { useFocusEffect } from "#src/ui/navigation/screenHooks.ts";
import { askConfirmation } from "#src/ui/overlays/dialogs.ts";
import type { PrinterAdminState } from "../../../data/printerAdmin.ts";
import { activeAreasOf, newPrinterForm, placeInBranch } from "../../../rules/printers/newPrinterForm.ts";
import {
  type PrinterFormValues,
  resolvePrinterStationSelection,
  validatePrinterForm,
} from "../../../rules/printers/printerForm.ts";
import type { PrinterConnection } from "../../../rules/printers/printerRules.ts";
import type { PrinterStatus } from "../usePrinterStatus.ts";
import { createPrinterRegistration } from "./printerRegistration.ts";

const REGISTERED = "Impresora registrada. Los demás equipos la tendrán al volver a entrar con su PIN.";
const NOT_REGISTERED = "No se pudo registrar la impresora.";

export interface NewPrinterProps {
  status: PrinterStatus;
  state: PrinterAdminState;
  session: LocalSession;
  onClose(): void;
}

export function useNewPrinter({ status, state, session, onClose }: NewPrinterProps) {
  const { branches, preparationAreas } = state;
  const hasDesktop = Boolean(getTolmarDesktop());
  // The session's branch is used if it is among the listed branches; otherwise the form starts in
  // the branch that the printer screen is showing.
  const form = useForm(() => {
    const branchId = branches.find(({ id }) => id === session.branchId)?.id ?? status.branchId;
    return newPrinterForm(preparationAreas, branchId, hasDesktop);
  });
  const areas = activeAreasOf(preparationAreas, form.values.branchId);

  const { requestPinSession, prompt: pinPrompt } = useAdminPinSession(useLocalWorkspace().workspace);
  // Kept in state so that one registration lasts as long as the sheet. Created anew on each
  // render, it would forget the values the server has accepted, and a retry after a failed local
  // save would register the printer twice.
  const [register] = useState(() => createPrinterRegistration({ requestPinSession }));
  const cancelPinOnBlur = pinPrompt.onCancel;
  // The effect does nothing on focus; it returns the cancel function as its cleanup, so a pending
  // PIN request is dropped when the screen loses focus.
  useFocusEffect(useCallback(() => cancelPinOnBlur, [cancelPinOnBlur]));

  async function chooseBranch(branchId: string): Promise<void> {
    if (branchId === form.values.branchId) return;
    // A session without a branch has no home to leave, so it is never asked to confirm. Declining
    // returns before the patch and keeps the branch and station as they were.
    const isForeign = session.branchId && session.branchId !== branchId;
    if (isForeign && !(await confirmForeignBranch(branchNameOf(branches, branchId)))) return;
    // Areas belong to a branch, so the station is placed again within the new one instead of
    // keeping an area id from the old branch.
    form.patch(placeInBranch(preparationAreas, branchId, form.values.station));
  }

  function chooseStation(option: string): void {
    // The option is either an area id or the reserved cashier value. One that resolves to nothing
    // leaves the form unchanged.
    const place = resolvePrinterStationSelection(option, areas);
    if (place) form.patch(place);
  }

  function chooseConnection(connection: PrinterConnection): void {
    // An address fits one kind of connection, so it is cleared on a change. Pressing the current
    // chip again must not erase what was typed.
    if (connection !== form.values.connection) form.patch({ connection, address: "" });
  }

  /** A failure goes on to the form too, since the open sheet covers the screen's notice. */
  async function save(values: PrinterFormValues): Promise<void> {
    try {
      await register(values, session.userId);
    } catch (error) {
      status.setNotice(failureNotice(error, NOT_REGISTERED));
      throw error;
    }
    onClose();
    // Must come before the success notice: selecting a branch also closes the open printer and
    // clears the notice. The reload comes last and brings the new printer into the list.
    status.selectBranch(values.branchId);
    status.setNotice(successNotice(REGISTERED));
    await status.load.reload();
  }

  const submit = () =>
    form.submit({
      validate: validatePrinterForm,
      // The marker spans the whole save, including the wait for the PIN and the final reload.
      save: (values) => status.whileBusy("registration", () => save(values)),
      fallbackError: NOT_REGISTERED,
    });

  return { form, areas, hasDesktop, pinPrompt, chooseBranch, chooseStation, chooseConnection, submit };
}

/**
 * The default stands in when the branch's name can't be found.
 */
function confirmForeignBranch(name = "otra sucursal"): Promise<boolean> {
  return askConfirmation({
    title: "Cambiar sucursal",
    message: `Este dispositivo pertenece a otra sucursal. ¿Registrar la impresora en ${name}?`,
    confirmLabel: "Sí, cambiar",
  });
}
