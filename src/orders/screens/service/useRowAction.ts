import { useRef, useState } from "react";
import { errorMessage } from "#src/lib/errorMessage.ts";

export type TabNotice = { text: string; tone: "success" | "warning" | "danger" };

export type ShowNotice = (notice: TabNotice | null) => void;

export const successNotice = (text: string): TabNotice => ({ text, tone: "success" });

export const failureNotice = (error: unknown, fallback: string): TabNotice => ({
  text: errorMessage(error, fallback),
  tone: "danger",
});

/**
 * The action of one kind of row, reported in the tab's notice; a success reloads the tab. A row that
 * waits for the server holds back only its own second tap, never the other rows.
 */
export function useRowAction(showNotice: ShowNotice, reload: () => Promise<unknown>) {
  const running = useRef(new Set<string>());
  const [busyId, setBusyId] = useState<string | null>(null);

  async function run(id: string, fallbackError: string, task: () => Promise<TabNotice>): Promise<void> {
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
