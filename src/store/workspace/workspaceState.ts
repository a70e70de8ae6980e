import { errorMessage } from "#src/lib/errorMessage.ts";
import type { LocalDatabase } from "../database/localDatabase.ts";
import { summarizeWorkspace, type Workspace, type WorkspaceSummary } from "../rules/workspace.ts";
import type { StartupScreenPreference } from "./startupPreference.ts";

interface ReadyWorkspaceState {
  status: "ready";
  workspace: Workspace;
  summary: WorkspaceSummary;
  startupScreenPreference: StartupScreenPreference;
  error: null;
}

export type LocalWorkspaceState =
  | ReadyWorkspaceState
  | { status: "loading"; workspace: null; summary: null; error: null }
  | { status: "empty"; workspace: null; summary: null; error: null }
  | { status: "error"; workspace: null; summary: null; error: string };

export interface WorkspaceSources {
  openDatabase(): Promise<LocalDatabase>;
  migrateDatabase(db: LocalDatabase): Promise<void>;
  loadWorkspace(db: LocalDatabase): Promise<Workspace | null>;
  loadStartupScreenPreference?(db: LocalDatabase): Promise<StartupScreenPreference | null | undefined>;
}

const NO_WORKSPACE = { workspace: null, summary: null, error: null };

const INITIAL_LOCAL_WORKSPACE_STATE: LocalWorkspaceState = { status: "loading", ...NO_WORKSPACE };

let lastReadyState: ReadyWorkspaceState | null = null;
const invalidationListeners = new Set<() => void>();

/** Never throws. Only a ready state is cached: an empty or failed load leaves the cache as it was. */
export async function loadLocalWorkspaceState(sources: WorkspaceSources): Promise<LocalWorkspaceState> {
  try {
    const db = await sources.openDatabase();
    await sources.migrateDatabase(db);
    const workspace = await sources.loadWorkspace(db);
    if (!workspace) return { status: "empty", ...NO_WORKSPACE };

    const startupScreenPreference = (await sources.loadStartupScreenPreference?.(db)) ?? "pin";
    const summary = summarizeWorkspace(workspace);
    lastReadyState = { status: "ready", workspace, summary, startupScreenPreference, error: null };
    return lastReadyState;
  } catch (error) {
    return {
      status: "error",
      ...NO_WORKSPACE,
      error: errorMessage(error, "No se pudo cargar la base local"),
    };
  }
}

/** What a screen shows until its own load ends. */
export function getInitialLocalWorkspaceState(): LocalWorkspaceState {
  return lastReadyState ?? INITIAL_LOCAL_WORKSPACE_STATE;
}

/** Forgets the cached state and tells nobody: mounted screens keep what they show. */
export function clearLocalWorkspaceStateCache(): void {
  lastReadyState = null;
}

/** Forgets the cached state and makes every mounted screen load again. */
export function invalidateLocalWorkspaceState(): void {
  clearLocalWorkspaceStateCache();
  for (const listener of [...invalidationListeners]) listener();
}

function subscribeLocalWorkspaceInvalidation(listener: () => void): () => void {
  invalidationListeners.add(listener);
  return () => void invalidationListeners.delete(listener);
}

/** Loads now and after each invalidation, reporting only the newest load, until the returned stop. */
export function watchLocalWorkspace(
  sources: WorkspaceSources,
  onState: (state: LocalWorkspaceState) => void,
): () => void {
  let newestLoad: Promise<LocalWorkspaceState> | null = null;

  async function load(): Promise<void> {
    const thisLoad = loadLocalWorkspaceState(sources);
    newestLoad = thisLoad;
    const state = await thisLoad;
    if (newestLoad === thisLoad) onState(state);
  }

  const unsubscribe = subscribeLocalWorkspaceInvalidation(() => {
    onState(INITIAL_LOCAL_WORKSPACE_STATE);
    void load();
  });
  void load();

  return () => {
    newestLoad = null;
    unsubscribe();
  };
}
