import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";

export async function requireLocalWorkspace(db: SqlHandle): Promise<Workspace> {
  const workspace = await loadLocalWorkspace(db);
  if (!workspace) throw new Error("No hay restaurante local configurado.");
  return workspace;
}

/** False once the device has been wiped or paired elsewhere: a late server answer must then be dropped. */
export async function holdsRestaurant(db: SqlHandle, organizationId: string): Promise<boolean> {
  return (await db.getFirstAsync("SELECT 1 FROM organizations WHERE id = ?", [organizationId])) !== null;
}
