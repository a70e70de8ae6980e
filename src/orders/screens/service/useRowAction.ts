import { AlreadyAnsweredError } from "#src/customers/rules/orderAnswers.ts";
import { type ActionNotice, failureNotice } from "#src/lib/actionNotice.ts";
import { useBusyRows } from "#src/ui/hooks/useBusyRows.ts";

export type ShowNotice = (notice: ActionNotice | null) => void;

/** The action of one kind of row, reported in the tab's notice; a success or a row gone stale reloads the tab. */
export function useRowAction(showNotice: ShowNotice, reload: () => Promise<unknown>) {
  const { busyId, runForRow } = useBusyRows();

  function run(id: string, fallbackError: string, task: () => Promise<ActionNotice>): Promise<void> {
    return runForRow(id, async () => {
      try {
        showNotice(await task());
        await reload();
      } catch (error) {
        showNotice(failureNotice(error, fallbackError));
        if (error instanceof AlreadyAnsweredError) await reload();
      }
    });
  }

  return { busyId, run };
}
