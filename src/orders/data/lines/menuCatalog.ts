import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { buildPosMenuCatalog, type PosMenuCatalog } from "../../rules/menu/posMenuCatalog.ts";
import { loadOperatingWorkspace, type WorkspaceOption } from "../operatingWorkspace.ts";

export async function loadPosMenuCatalog(
  db: SqlHandle,
  options: WorkspaceOption = {},
): Promise<PosMenuCatalog | null> {
  const operating = await loadOperatingWorkspace(db, options);
  return operating && buildPosMenuCatalog(operating.workspace, operating.branchId);
}
