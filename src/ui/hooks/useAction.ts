import { useCallback, useRef, useState } from "react";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { showAlert } from "../overlays/dialogs.ts";

interface RunOptions {
  /** Which row or button is at work; read it back as `busyKey`. */
  key?: string;
  /** The message for a failure that brings none. */
  fallbackError?: string;
  /** Shows a failure in a dialog of this title rather than in `error`. */
  alertTitle?: string;
}

export interface Action {
  busy: boolean;
  busyKey: string | null;
  error: string | null;
  setError(error: string | null): void;
  /** Resolves to whether `task` ran and succeeded; never rejects. */
  run(task: () => Promise<unknown>, options?: RunOptions): Promise<boolean>;
}

/** Runs one task at a time. A second tap is dropped even before the button has been redrawn as busy. */
export function useAction(): Action {
  const running = useRef(false);
  const [busyKey, setBusyKey] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);

  const run = useCallback(async (task: () => Promise<unknown>, options: RunOptions = {}) => {
    if (running.current) return false;
    running.current = true;
    setBusyKey(options.key ?? "");
    setError(null);
    try {
      await task();
      return true;
    } catch (failure) {
      const message = errorMessage(failure, options.fallbackError ?? "No se pudo completar la solicitud.");
      if (options.alertTitle) void showAlert(options.alertTitle, message);
      else setError(message);
      return false;
    } finally {
      running.current = false;
      setBusyKey(null);
    }
  }, []);

  return { busy: busyKey !== null, busyKey, error, setError, run };
}
