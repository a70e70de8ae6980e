import { useState } from "react";

/** What has been typed for each register or shift. It outlives the tab or sheet that shows it. */
export function useDrafts<Draft extends object>(empty: Draft) {
  const [drafts, setDrafts] = useState<Record<string, Draft>>({});
  return {
    of: (id: string): Draft => drafts[id] ?? empty,
    change: (id: string, changes: Partial<Draft>) =>
      setDrafts((last) => ({ ...last, [id]: { ...(last[id] ?? empty), ...changes } })),
    clear: (id: string) => setDrafts((last) => ({ ...last, [id]: empty })),
  };
}
