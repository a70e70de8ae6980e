import { useRef, useState } from "react";
import { requestErrorText } from "#src/store/api/errors.ts";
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

/** One action at a time for each row, while the other rows stay usable. */
export function useRowActions(setNotice: (notice: string) => void) {
  const running = useRef(new Set<string>());
  const [busyIds, setBusyIds] = useState<readonly string[]>([]);

  async function runRowAction({ id, confirm, failureTitle, run }: RowAction): Promise<void> {
    if (confirm && !(await askConfirmation({ destructive: true, ...confirm }))) return;
    if (running.current.has(id)) return;
    running.current.add(id);
    setBusyIds([...running.current]);
    try {
      await run();
    } catch (error) {
      if (failureTitle) void showAlert(failureTitle, requestErrorText(error));
      else setNotice(requestErrorText(error));
    } finally {
      running.current.delete(id);
      setBusyIds([...running.current]);
    }
  }

  return { runRowAction, isBusy: (id: string) => busyIds.includes(id) };
}
