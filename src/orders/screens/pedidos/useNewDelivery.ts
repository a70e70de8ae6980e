/*
 * Holds the state of the sheet that creates a delivery, and carries a submitted form through to
 * the order screen. Opening the sheet, by the returned `open` or by a route intent, first resets
 * the form and the error. Submitting checks the form and the workspace, starts the delivery in the
 * local database, and only then closes the sheet, reloads the lists and navigates.
 */
import { useState } from "react";
import { startDeliveryForNewCustomer } from "#src/customers/data/newDelivery.ts";
import { isBlank } from "#src/lib/formValidation.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { resolveWorkspaceBranchId } from "#src/store/rules/workspace.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { useRouteParams } from "#src/ui/navigation/screenHooks.ts";
import {
  DELIVERY_SHEET_INTENT_PARAM,
  normalizeDeliverySheetIntent,
} from "../../rules/pedidos/deliveryOrderRules.ts";
import { openToGoOrderScreen } from "../service/openScreens.ts";
import type { DeliveryForm } from "./NewDeliverySheet.tsx";
import { useSheetIntent } from "./useSheetIntent.ts";

const EMPTY_FORM: DeliveryForm = { customerName: "", phone: "", address: "", notes: "" };

export function useNewDelivery(reload: () => Promise<void>) {
  const [visible, setVisible] = useState(false);
  const [form, setForm] = useState(EMPTY_FORM);
  const { run, busy, error, setError } = useAction();

  function open(): void {
    setForm(EMPTY_FORM);
    setError(null);
    setVisible(true);
  }
  useSheetIntent(normalizeDeliverySheetIntent(useRouteParams()[DELIVERY_SHEET_INTENT_PARAM]), open);

  // The order of steps matters: when `createDelivery` throws, the sheet has not been closed yet
  // and the form keeps what was typed.
  async function submit(): Promise<void> {
    const orderId = await createDelivery(form);
    setVisible(false);
    await reload();
    openToGoOrderScreen("delivery", { orderId });
  }

  return {
    open,
    sheet: {
      visible,
      form,
      busy,
      error,
      onChangeForm: setForm,
      onSubmit: () => run(submit, { fallbackError: "No se pudo crear la entrega." }),
      onClose: () => setVisible(false),
    },
  };
}

async function createDelivery(form: DeliveryForm): Promise<string> {
  // Checked before the database is opened. Phone and notes may be blank; only the customer's name
  // and the address are required.
  if (isBlank(form.customerName) || isBlank(form.address)) {
    throw new Error("Captura cliente y dirección para crear delivery.");
  }
  const db = await getLocalDatabase();
  const workspace = await loadLocalWorkspace(db);
  if (!workspace) throw new Error("Completa el alta inicial antes de crear delivery.");
  const branchId = resolveWorkspaceBranchId(workspace);
  if (!branchId) throw new Error("Selecciona una sucursal para operar delivery.");

  // The form is spread first, so none of its fields can replace the ids set after it. Without a
  // session the delivery is opened by nobody, as null.
  return startDeliveryForNewCustomer(db, {
    ...form,
    organizationId: workspace.organization.id,
    branchId,
    openedByUserId: getCurrentLocalSession()?.userId ?? null,
  });
}
