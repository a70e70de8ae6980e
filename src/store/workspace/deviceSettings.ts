import type { SqlHandle } from "../database/localDatabase.ts";
import { selectValue } from "../database/sql.ts";
import type { LocalDeviceSettings } from "../rules/workspace.ts";
import { mapDeviceRow } from "./mapWorkspaceRows.ts";
import type { DeviceRow } from "./workspaceRows.ts";

/** This device as last stored, even when its branch has been deleted. */
export async function loadLocalDeviceSettings(db: SqlHandle): Promise<LocalDeviceSettings | null> {
  const row = await db.getFirstAsync<DeviceRow>(
    "SELECT * FROM device_settings ORDER BY updated_at DESC LIMIT 1",
  );
  return row && mapDeviceRow(row);
}

/** The branch that this device was given, deleted or not: its orders, payments and shifts are still there. */
export async function loadOperatingBranchId(db: SqlHandle): Promise<string | null> {
  return (await loadLocalDeviceSettings(db))?.branchId || oldestLiveBranchId(db);
}

export function oldestLiveBranchId(db: SqlHandle): Promise<string | null> {
  return selectValue(
    db,
    "SELECT id FROM branches WHERE deleted_at IS NULL ORDER BY created_at, rowid LIMIT 1",
  );
}
