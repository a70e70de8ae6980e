import { useEffect, useState } from "react";
import { openDarvoDatabase } from "../database/openDatabase.ts";
import { migrateLocalDatabase } from "../migration/migrate.ts";
import { loadLocalWorkspace } from "./loadWorkspace.ts";
import { loadStartupScreenPreference } from "./startupPreference.ts";
import {
  getInitialLocalWorkspaceState,
  type LocalWorkspaceState,
  type WorkspaceSources,
  watchLocalWorkspace,
} from "./workspaceState.ts";

const STORED_WORKSPACE: WorkspaceSources = {
  openDatabase: openDarvoDatabase,
  migrateDatabase: migrateLocalDatabase,
  loadWorkspace: loadLocalWorkspace,
  loadStartupScreenPreference,
};

/**
 * The stored workspace for one screen: the last one loaded at once, then the screen's own load.
 * A new `reloadKey` loads again while the previous state stays in view.
 */
export function useLocalWorkspace(reloadKey: number | string = 0): LocalWorkspaceState {
  const [state, setState] = useState(getInitialLocalWorkspaceState);
  useEffect(() => watchLocalWorkspace(STORED_WORKSPACE, setState), [reloadKey]);
  return state;
}
