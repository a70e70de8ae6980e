import { type ActionNotice, failureNotice } from "#src/lib/actionNotice.ts";
import { useBusyRows } from "#src/ui/hooks/useBusyRows.ts";

export type ShowNotice = (notice: ActionNotice | null) => void;

/** The action of one kind of row, reported in the tab's notice. It reloads the tab. */
export function useRowAction(showNotice: ShowNotice, reload: () => Promise<unknown>) {
  const { busyId, isBusy, runForRow } = useBusyRows();

  function run(id: string, fallbackError: string, task: () => Promise<ActionNotice>): Promise<void> {
    return runForRow(id, async () => {
      try {
        showNotice(await task());
        await reload();
      } catch (error) {
        showNotice(failureNotice(error, fallbackError));
        // Another device may have dealt with the row, which then leaves the list.
        void reload();
      }
    });
  }

  return { busyId, isBusy, run };
}
