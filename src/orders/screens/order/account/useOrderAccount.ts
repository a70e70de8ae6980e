import { useState } from "react";
import { useSensitiveAction } from "#src/identity/screens/authorization/useSensitiveAction.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import type { BusyKeys } from "../useBusyKeys.ts";
import type { OrderLoad } from "../useOrderLoad.ts";
import { type KitchenNoticeLabel, printKitchenNotice } from "./accountPrinting.ts";

export type OrderAccount = ReturnType<typeof useOrderAccount>;

/** What the account sheet shares with the flows that start in it: its message and its PIN prompt. */
export function useOrderAccount(load: OrderLoad, busy: BusyKeys) {
  const [isOpen, setOpen] = useState(false);
  const [message, setMessage] = useState("");
  const authorization = useSensitiveAction();

  function show(open: boolean): void {
    setOpen(open);
    setMessage("");
  }

  /** What failed after the sheet was closed is told in a dialog, wherever the waiter is by then. */
  const showFailure = useStableCallback((summary: string, details: string) => {
    if (isOpen) setMessage(details);
    else void showAlert(summary, details);
  });

  /** Runs one of the sheet's actions; a failure becomes its message. */
  function run(busyKey: string, fallbackError: string, task: (db: LocalDatabase) => Promise<unknown>) {
    setMessage("");
    return busy.during(busyKey, async () => {
      try {
        await task(await getLocalDatabase());
      } catch (error) {
        showFailure(fallbackError, errorMessage(error, fallbackError));
      }
    });
  }

  /**
   * Says at once what was done to a line, and adds how the kitchen's ticket of it fared. Nobody waits for a
   * printer, so its trouble is told in a dialog, which follows the waiter anywhere.
   */
  async function reportWithNotice(done: string, lineId: string, label: KitchenNoticeLabel): Promise<void> {
    setMessage(done);
    const { tone, text } = await printKitchenNotice(await getLocalDatabase(), lineId, label);
    if (tone === "success") setMessage((shown) => (shown === done ? `${done} ${text}`.trim() : shown));
    else await showAlert(`Comanda de ${label}`, text);
  }

  return {
    load,
    busy,
    authorization,
    isOpen,
    open: () => show(true),
    close: () => show(false),
    message,
    setMessage,
    reportWithNotice,
    run,
  };
}

/** The PIN prompt of a cancellation, which a correction shares. */
export function linePinTexts(productName: string) {
  return {
    title: "Autorizar cancelación",
    description: `Ingresa el PIN de un gerente, administrador o propietario para cancelar ${productName}.`,
  };
}
