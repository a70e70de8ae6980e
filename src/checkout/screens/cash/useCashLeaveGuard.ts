/*
 * Holds back navigation from the cash screen in two cases, an open detail or a closing count typed
 * for an open shift, and decides on each attempt between returning to the list, asking, and
 * leaving.
 */
import { isBlank } from "#src/lib/formValidation.ts";
import { useBackGuard } from "#src/ui/navigation/screenHooks.ts";
import { askConfirmation } from "#src/ui/overlays/dialogs.ts";
import type { CashAdmin } from "./useCashAdmin.ts";

/** Going back leaves the detail first, and asks before dropping a count that was typed but not sent. */
export function useCashLeaveGuard({ view, load, drafts, showList }: CashAdmin): void {
  // Until registers are loaded the list is empty, so nothing is held back; drafts of closed shifts
  // never count.
  const hasUnsentCount = (load.data?.registers ?? []).some(
    ({ openShift }) => openShift && !isBlank(drafts.closing.of(openShift.id).countedCash),
  );

  useBackGuard(view === "detail" || hasUnsentCount, async (leave) => {
    // The detail goes first without a question, since its drafts stay.
    if (view === "detail") return showList();
    const confirmed = await askConfirmation({
      title: "Corte sin terminar",
      message: "Capturaste datos del corte y la caja sigue abierta. ¿Salir sin hacer el corte?",
      cancelLabel: "Quedarme",
      confirmLabel: "Salir sin corte",
      destructive: true,
    });
    if (confirmed) leave();
  });
}
