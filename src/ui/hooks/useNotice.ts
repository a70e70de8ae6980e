import { useCallback, useEffect, useState } from "react";

/** A message that clears itself after `ms`; showing the same text again starts the time anew. */
export function useNotice(ms: number, initial = ""): [notice: string, show: (text: string) => void] {
  const [notice, setNotice] = useState({ text: initial });
  useEffect(() => {
    if (!notice.text) return;
    const timer = setTimeout(() => setNotice({ text: "" }), ms);
    return () => clearTimeout(timer);
  }, [notice, ms]);
  return [notice.text, useCallback((text) => setNotice({ text }), [])];
}
