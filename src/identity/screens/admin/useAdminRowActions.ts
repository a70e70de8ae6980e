import { requestErrorText } from "#src/store/api/errors.ts";
import { useBusyRows } from "#src/ui/hooks/useBusyRows.ts";
import { askConfirmation, showAlert } from "#src/ui/overlays/dialogs.ts";

interface RowAction {
  /** The row, or the button, that is busy meanwhile. */
  id: string;
  /** Asked first; destructive unless it says otherwise. */
  confirm?: Parameters<typeof askConfirmation>[0];
  /** The title of the dialog that shows a failure; without one it goes to the notice line. */
  failureTitle?: string;
  run(): Promise<unknown>;
}

/** The actions on a list's rows, each with its question before and its way to report a failure. */
export function useAdminRowActions(setNotice: (notice: string) => void) {
  const { runForRow, isBusy } = useBusyRows();

  async function runRowAction({ id, confirm, failureTitle, run }: RowAction): Promise<void> {
    if (confirm && !(await askConfirmation({ destructive: true, ...confirm }))) return;
    try {
      await runForRow(id, run);
    } catch (error) {
      if (failureTitle) void showAlert(failureTitle, requestErrorText(error));
      else setNotice(requestErrorText(error));
    }
  }

  return { runRowAction, isBusy };
}
