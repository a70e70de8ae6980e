import { useCallback, useState } from "react";

export type BusyKeys = ReturnType<typeof useBusyKeys>;

/** What a screen is working on. Unlike `useAction` it drops no task: every quick tap on the menu counts. */
export function useBusyKeys() {
  const [running, setRunning] = useState<readonly { key: string }[]>([]);

  const during = useCallback(async <Result>(key: string, task: () => Promise<Result>) => {
    const entry = { key };
    setRunning((entries) => [...entries, entry]);
    try {
      return await task();
    } finally {
      setRunning((entries) => entries.filter((other) => other !== entry));
    }
  }, []);

  return {
    any: running.length > 0,
    has: (key: string) => running.some((entry) => entry.key === key),
    during,
  };
}
