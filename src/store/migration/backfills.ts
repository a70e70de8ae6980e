import { nowIso } from "#src/lib/dates.ts";
import type { SqlHandle } from "../database/localDatabase.ts";
import { OWN_CASH_REGISTER_KEY } from "../database/schemaMeta.ts";
import { insertRow, selectValue } from "../database/sql.ts";
import { STANDBY_DEVICE } from "../rules/standbyDevice.ts";
import { DEFAULT_AREA_NAME } from "../rules/workspace.ts";
import { loadOperatingBranchId, oldestLiveBranchId } from "../workspace/deviceSettings.ts";

interface Branch {
  id: string;
  organization_id: string;
}

/** Gives a store without a device row a stand-by one, and every employee without a branch his default. */
export async function backfillDeviceAndBranchAccess(db: SqlHandle): Promise<void> {
  const organizationId = await selectValue<string>(
    db,
    "SELECT id FROM organizations ORDER BY created_at, rowid LIMIT 1",
  );
  const defaultBranchId = organizationId === null ? null : await oldestLiveBranchId(db);
  if (defaultBranchId === null) return;

  const now = nowIso();
  const { id, name, type, platform } = STANDBY_DEVICE;
  await db.runAsync(
    `INSERT INTO device_settings (id, organization_id, device_id, branch_id, name, type, platform, updated_at)
     SELECT ?, ?, ?, ?, ?, ?, ?, ? WHERE NOT EXISTS (SELECT 1 FROM device_settings)`,
    [id, organizationId, id, defaultBranchId, name, type, platform, now],
  );
  // One statement, or a run cut after an owner's first branch would never give him the others.
  await db.runAsync(
    `INSERT OR IGNORE INTO user_branch_access (organization_id, user_id, branch_id, created_at)
     SELECT users.organization_id, users.id, branches.id, ?
     FROM users JOIN branches ON branches.deleted_at IS NULL
     WHERE (users.role IN ('owner', 'admin') OR branches.id = ?)
       AND users.id NOT IN (SELECT user_id FROM user_branch_access)
     ORDER BY users.created_at, users.rowid, branches.created_at, branches.rowid`,
    [now, defaultBranchId],
  );
}

/** Whatever needs a preparation area and has none gets its branch's first one. */
export async function backfillPreparationAreas(db: SqlHandle): Promise<void> {
  const branches = await db.getAllAsync<Branch>(
    "SELECT id, organization_id FROM branches WHERE deleted_at IS NULL",
  );
  for (const branch of branches) {
    const areaId = await ensureFirstArea(db, branch);
    const withoutArea = "branch_id = ? AND preparation_area_id IS NULL";
    await db.runAsync(
      `UPDATE menu_items SET preparation_area_id = ? WHERE ${withoutArea} AND requires_preparation = 1`,
      [areaId, branch.id],
    );
    await db.runAsync(
      `UPDATE printers SET preparation_area_id = ? WHERE ${withoutArea} AND station <> 'cashier'`,
      [areaId, branch.id],
    );

    const setNamedArea =
      "SET preparation_area_id = ?, preparation_area_name = coalesce(preparation_area_name, ?)";
    const params = [areaId, DEFAULT_AREA_NAME, branch.id];
    await db.runAsync(
      `UPDATE order_lines INDEXED BY idx_order_lines_without_area ${setNamedArea}
       WHERE ${withoutArea} AND requires_preparation = 1`,
      params,
    );
    await db.runAsync(`UPDATE kitchen_tickets ${setNamedArea} WHERE ${withoutArea}`, params);
  }
}

async function ensureFirstArea(db: SqlHandle, branch: Branch): Promise<string> {
  const firstId = await selectValue<string>(
    db,
    "SELECT id FROM preparation_areas WHERE branch_id = ? ORDER BY sort_order, rowid LIMIT 1",
    branch.id,
  );
  if (firstId !== null) return firstId;

  const area = {
    id: `prep_${branch.id.replace(/^branch_/, "")}_cocina`,
    organization_id: branch.organization_id,
    branch_id: branch.id,
    name: DEFAULT_AREA_NAME,
    sort_order: 1,
    active: true,
  };
  await insertRow(db, "preparation_areas", area, "ignore");
  return area.id;
}

export async function backfillLineNames(db: SqlHandle): Promise<void> {
  await db.runAsync(
    `UPDATE order_lines INDEXED BY idx_order_lines_without_names
     SET kitchen_name = coalesce(nullif(kitchen_name, ''), name),
         customer_name = coalesce(nullif(customer_name, ''), name)
     WHERE min(coalesce(kitchen_name, ''), coalesce(customer_name, '')) = ''`,
  );
}

/** Never beside a program of the organization's own: being newer, the defaults would displace it. */
export async function seedLoyaltyPrograms(db: SqlHandle): Promise<void> {
  await db.runAsync(
    `INSERT OR IGNORE INTO loyalty_programs (id, organization_id, name, spend_amount_per_point,
       redemption_value_per_point, min_redeem_points, active, updated_at, sync_status)
     SELECT 'loyalty_' || id, id, 'Programa base', 10, 1, 50, 1, ?, 'pending'
     FROM organizations WHERE id NOT IN (SELECT organization_id FROM loyalty_programs)`,
    nowIso(),
  );
}

/** A credential without a freshness stamp counts as confirmed when it was created. */
export async function backfillCredentialStamps(db: SqlHandle): Promise<void> {
  await db.runAsync("UPDATE local_auth_credentials SET synced_at = created_at WHERE synced_at = ''");
}

/** Older versions marked what the server had turned down only with one of these texts, to the letter. */
export async function backfillRejections(db: SqlHandle): Promise<void> {
  await db.runAsync(
    `UPDATE sync_outbox SET rejected_by = 'receipt'
     WHERE status = 'error' AND rejected_by IS NULL AND last_error IN (
       'El servidor rechazó este turno porque la caja ya tiene otro turno abierto.',
       'Se detecto un conflicto al sincronizar este cambio.'
     )`,
  );
}

/** An update may come in mid-shift, and the next payment must still go into the drawer beside the device. */
export async function backfillOwnCashRegister(db: SqlHandle): Promise<void> {
  await db.runAsync(
    `INSERT OR IGNORE INTO schema_meta (key, value)
     SELECT ?, metadata_json ->> 'cashRegisterId' FROM audit_events
     WHERE entity_type = 'cash_shift' AND action = 'cash.shift.opened' AND +branch_id = ?
     ORDER BY created_at DESC LIMIT 1`,
    [OWN_CASH_REGISTER_KEY, await loadOperatingBranchId(db)],
  );
}
