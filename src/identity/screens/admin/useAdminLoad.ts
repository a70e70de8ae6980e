import { useRef, useState } from "react";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import type { Admin, AdminHold, AdminScope } from "./useAdminScreen.ts";

type AdminLoadState<Data> = AdminHold | { status: "ready"; data: Data };

interface AdminLoadOptions {
  /** Names what selects the data: a new key loads again, and null waits. */
  key?: string | null;
  /** Shows the loading view during every load, instead of keeping the content. */
  blankOnReload?: boolean;
}

export interface AdminLoad<Data> {
  state: AdminLoadState<Data>;
  data: Data | undefined;
  /** Asks the server again, overtaking a load under way. Never rejects. */
  reload(): Promise<void>;
  /** What follows a successful change: the reload, with its notice when one is given. */
  changed(notice?: string): Promise<void>;
  /** `reload` at the user's request. */
  refresh(): Promise<void>;
  refreshing: boolean;
  /** Changes the loaded data in place. */
  update(change: (data: Data) => Data): void;
  /** The same object for as long as no other load has started; null while one runs. */
  revision(): object | null;
}

interface Request<Data> {
  inputs: string;
  reply: Promise<Data>;
  settled: boolean;
}

/**
 * Loads a screen's data once its gate has opened, on every focus and on every new key. Only the
 * latest load is shown, so `load` should return all it found, warnings included, and set no state.
 */
export function useAdminLoad<Data>(
  admin: Admin,
  load: (scope: AdminScope) => Promise<Data>,
  { key = "", blankOnReload = false }: AdminLoadOptions = {},
): AdminLoad<Data> {
  const { access } = admin;
  const inputs = [admin.workspace?.organization.id, admin.session?.userId, key].join("|");
  const latest = useRef<Request<Data> | null>(null);
  const [loading, setLoading] = useState(false);

  function joinOrStart(scope: AdminScope): Promise<Data> {
    if (latest.current?.inputs === inputs && !latest.current.settled) return latest.current.reply;
    const reply = load(scope).finally(() => {
      request.settled = true;
      if (latest.current === request) setLoading(false);
    });
    const request: Request<Data> = { inputs, reply, settled: false };
    latest.current = request;
    setLoading(true);
    return reply;
  }

  const granted = access.status === "granted";
  const loaded = useLoad(granted && key !== null ? () => joinOrStart(access) : null, [inputs]);

  /** A reply that was asked for before a change may not hold it, and on a bad line it may never come. */
  function afresh(start: () => Promise<void>): Promise<void> {
    latest.current = null;
    return start();
  }
  const reload = () => afresh(loaded.reload);

  function update(change: (data: Data) => Data): void {
    // A load under way starts over, and must not join its own request again.
    if (!latest.current?.settled) latest.current = null;
    loaded.update(change);
  }

  const blank = loading && (blankOnReload || loaded.state.status === "error");
  const shown: AdminLoadState<Data> = blank ? { status: "loading" } : loaded.state;
  const state = granted ? shown : access;

  return {
    state,
    data: state.status === "ready" ? state.data : undefined,
    reload,
    changed(notice) {
      if (notice !== undefined) admin.setNotice(notice);
      return reload();
    },
    refresh: () => afresh(loaded.refresh),
    refreshing: loaded.refreshing,
    update,
    revision: () => (latest.current?.settled ? latest.current : null),
  };
}
