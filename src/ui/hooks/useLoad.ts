import { type DependencyList, useEffect, useRef, useState } from "react";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { useIsFocused } from "../navigation/screenHooks.ts";
import { useInterval } from "./useInterval.ts";
import { useStableCallback } from "./useStableCallback.ts";

export type LoadState<Data> =
  | { status: "loading" }
  | { status: "error"; error: string }
  /** With an `error`, the data is that of an earlier load. */
  | { status: "ready"; data: Data; error?: string };

export interface LoadOptions {
  /** The message for a failure that brings none. */
  fallbackError?: string;
  /** Loads again at this rhythm while the screen has the focus. */
  everyMs?: number;
  /** After a failure, loads again at this rhythm instead. */
  retryMs?: number;
  /** A failed reload leaves what is on screen. */
  keepDataOnError?: boolean;
  /** Shows "loading" when `deps` change, where the old data would be misleading. */
  resetOnChange?: boolean;
  /** False loads only on mount and when `deps` change, not each time the screen regains the focus. */
  onFocus?: boolean;
}

export interface Load<Data> {
  state: LoadState<Data>;
  data: Data | undefined;
  /** Why the last load failed, also where earlier data stays on screen. */
  error: string | null;
  /** Loads again behind the current content. Never rejects. */
  reload(): Promise<void>;
  /** `reload` at the user's request: `refreshing` is set meanwhile. */
  refresh(): Promise<void>;
  refreshing: boolean;
  /** Changes the loaded data in place; a load that began earlier starts over. */
  update(change: (data: Data) => Data): void;
}

const LOADING = { status: "loading" } as const;

/**
 * Loads when the screen gains the focus and when `deps` change. Only the latest load wins, and
 * loaded data stays on screen until newer data arrives. A null `load` waits in "loading".
 */
export function useLoad<Data>(
  load: (() => Promise<Data>) | null,
  deps: DependencyList,
  options: LoadOptions = {},
): Load<Data> {
  const { fallbackError = "No se pudo completar la solicitud.", onFocus = true } = options;
  const [state, setState] = useState<LoadState<Data>>(LOADING);
  const [refreshing, setRefreshing] = useState(false);
  const pending = useRef<symbol | null>(null);
  const active = useIsFocused() || !onFocus;
  const enabled = load !== null;
  const error = (state.status !== "loading" && state.error) || null;
  const everyMs = (error !== null && options.retryMs) || options.everyMs;

  const reload = useStableCallback(async () => {
    if (!load) return;
    const ticket = Symbol();
    pending.current = ticket;
    const result = await settle(load, fallbackError);
    if (pending.current !== ticket) return;
    pending.current = null;
    const failure = result.status === "error" && options.keepDataOnError ? result.error : null;
    setState((last) => (failure !== null && last.status === "ready" ? { ...last, error: failure } : result));
  });

  const refresh = useStableCallback(async () => {
    setRefreshing(true);
    setState((last) => (last.status === "error" ? LOADING : last));
    await reload();
    setRefreshing(false);
  });

  const update = useStableCallback((change: (data: Data) => Data) => {
    if (pending.current !== null) void reload();
    setState((last) => (last.status === "ready" ? { status: "ready", data: change(last.data) } : last));
  });

  const dropOutdated = useStableCallback(() => {
    pending.current = null;
    if (!enabled || options.resetOnChange) setState(LOADING);
  });

  useEffect(dropOutdated, [enabled, ...deps]);
  useEffect(() => {
    if (active) void reload();
  }, [active, enabled, ...deps]);
  // A tick never overtakes a slow load, which would then never be shown.
  useInterval(() => pending.current === null && reload(), active && everyMs ? everyMs : null);

  return {
    state,
    data: state.status === "ready" ? state.data : undefined,
    error,
    reload,
    refresh,
    refreshing,
    update,
  };
}

async function settle<Data>(load: () => Promise<Data>, fallbackError: string): Promise<LoadState<Data>> {
  try {
    return { status: "ready", data: await load() };
  } catch (error) {
    return { status: "error", error: errorMessage(error, fallbackError) };
  }
}
