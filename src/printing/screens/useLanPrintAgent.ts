import { useEffect } from "react";
import { getTolmarDesktop } from "#src/store/desktop/bridge.ts";
import { canRunLanPrintAgent, startLanPrintAgent, stopLanPrintAgent } from "../data/lanPrintAgent.ts";

/** While the caller is mounted, a cashier's desktop prints the tickets of online orders. */
export function useLanPrintAgent(): void {
  useEffect(() => {
    if (!canRunLanPrintAgent("web", getTolmarDesktop() !== null)) return;
    startLanPrintAgent();
    return stopLanPrintAgent;
  }, []);
}
