/*
 * Loads the local workspace for callers that can't go on without one, and throws a message for the
 * user when there is none.
 */
import { loadLocalWorkspace } from "?";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";

export async function requireLocalWorkspace(db: SqlHandle): Promise<Workspace> {
  const workspace = await loadLocalWorkspace(db);
  if (!workspace) throw new Error("No hay restaurante local configurado.");
  return workspace;
}
