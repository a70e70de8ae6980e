import { useRef, useState } from "react";

/** Runs one task at a time for each row: its own second tap is dropped, and the other rows stay usable. */
export function useBusyRows() {
  const running = useRef(new Set<string>());
  const [busyIds, setBusyIds] = useState<readonly string[]>([]);

  async function runForRow(id: string, task: () => Promise<unknown>): Promise<void> {
    if (running.current.has(id)) return;
    running.current.add(id);
    setBusyIds([...running.current]);
    try {
      await task();
    } finally {
      running.current.delete(id);
      setBusyIds([...running.current]);
    }
  }

  return {
    runForRow,
    isBusy: (id: string) => busyIds.includes(id),
    /** Of the busy rows, the one pressed last. */
    busyId: busyIds.at(-1) ?? null,
  };
}
