/*
 * Runs a camera scan on a video element and reports how it stands. An effect starts the scan and
 * aborts it on cleanup; a failure moves the state to denied or unavailable, and asking again sets
 * it back to starting, which makes the effect run anew.
 */
import { useEffect, useRef, useState } from "react";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { isPermissionRefusal } from "#src/ui/pictures/camera.ts";
import { canAskForCamera, scanQrCode } from "./camera.ts";

export type ScannerState =
  | { status: "starting" | "live" }
  | { status: "denied"; canAskAgain: boolean }
  | { status: "unavailable"; reason: string };

/** Scans with the camera while mounted; only the first code read is reported. */
export function useQrScanner(onScan: (text: string) => void) {
  const video = useRef<HTMLVideoElement>(null);
  const [state, setState] = useState<ScannerState>({ status: "starting" });
  const report = useStableCallback(onScan);
  // Starting and live share one flag, so going live does not rerun the effect and abort the scan
  // that has just begun.
  const running = state.status === "starting" || state.status === "live";

  useEffect(() => {
    if (!running || !video.current) return;
    const scan = new AbortController();
    // A null result is not reported, and a rejection that arrives after the abort leaves the state
    // alone.
    scanQrCode(video.current, scan.signal, () => setState({ status: "live" })).then(
      (text) => text !== null && report(text),
      async (error) => scan.signal.aborted || setState(await describeFailure(error)),
    );
    return () => scan.abort();
  }, [running, report]);

  return { video, state, askAgain: () => setState({ status: "starting" }) };
}

async function describeFailure(error: unknown): Promise<ScannerState> {
  if (isPermissionRefusal(error)) return { status: "denied", canAskAgain: await canAskForCamera() };
  // The usual case on a till, which the browser words in English.
  const hasNoCamera = error instanceof DOMException && error.name === "NotFoundError";
  return {
    status: "unavailable",
    reason: hasNoCamera ? "No se encontró ninguna cámara." : errorMessage(error, ""),
  };
}
