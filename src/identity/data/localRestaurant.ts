import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";

const NOT_PAIRED = "No hay restaurante local configurado.";

export async function hasLocalRestaurant(db: SqlHandle): Promise<boolean> {
  return (await db.getFirstAsync("SELECT 1 FROM organizations LIMIT 1")) !== null;
}

/** For callers that need none of the workspace, and so should not pay for loading it. */
export async function requireLocalRestaurant(db: SqlHandle): Promise<void> {
  if (!(await hasLocalRestaurant(db))) throw new Error(NOT_PAIRED);
}

export async function requireLocalWorkspace(db: SqlHandle): Promise<Workspace> {
  const workspace = await loadLocalWorkspace(db);
  if (!workspace) throw new Error(NOT_PAIRED);
  return workspace;
}

/** False once the device has been wiped or paired elsewhere: a late server answer must then be dropped. */
export async function holdsRestaurant(db: SqlHandle, organizationId: string): Promise<boolean> {
  return (await db.getFirstAsync("SELECT 1 FROM organizations WHERE id = ?", [organizationId])) !== null;
}
