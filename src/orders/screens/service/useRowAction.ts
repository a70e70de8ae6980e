import { useRef, useState } from "react";
import { type ActionNotice, failureNotice } from "#src/lib/actionNotice.ts";

export type ShowNotice = (notice: ActionNotice | null) => void;

/**
 * The action of one kind of row, reported in the tab's notice; a success reloads the tab. A row that
 * waits for the server holds back only its own second tap, never the other rows.
 */
export function useRowAction(showNotice: ShowNotice, reload: () => Promise<unknown>) {
  const running = useRef(new Set<string>());
  const [busyId, setBusyId] = useState<string | null>(null);

  async function run(id: string, fallbackError: string, task: () => Promise<ActionNotice>): Promise<void> {
    if (running.current.has(id)) return;
    running.current.add(id);
    setBusyId(id);
    try {
      showNotice(await task());
      await reload();
    } catch (error) {
      showNotice(failureNotice(error, fallbackError));
    } finally {
      running.current.delete(id);
      setBusyId([...running.current].at(-1) ?? null);
    }
  }

  return { busyId, run };
}
