import { nowIso } from "#src/lib/dates.ts";
import type { LocalDatabase, LocalTransaction } from "../database/localDatabase.ts";
import { IN_LIST, insertRows, type SqlRow, sqlList, updateById } from "../database/sql.ts";
import { IS_OPEN_ORDER } from "../database/statusSql.ts";
import { withForeignKeysOff, withLocalTransaction } from "../database/transactions.ts";
import { invalidateLocalMigrationCache } from "../migration/migrationCache.ts";
import { WORKSPACE_AGGREGATE_TYPES } from "../rules/aggregateTypes.ts";
import type { LocalAuthCredential } from "../rules/credentialRecord.ts";
import type { Workspace } from "../rules/workspace.ts";
import { LOCAL_SCHEMA_TABLES } from "../schema/tableNames.ts";
import { advanceStoreGeneration } from "./storeGeneration.ts";
import { writeWorkspaceTables } from "./writeWorkspaceTables.ts";

export interface WorkspaceStoreOptions {
  ownerCredential?: LocalAuthCredential;
  authCredentials?: readonly LocalAuthCredential[];
}

/** Children before parents. */
const WORKSPACE_TABLES = [
  "user_preparation_area_access",
  "user_branch_access",
  "menu_items",
  "menu_categories",
  "printers",
  "cash_registers",
  "dining_tables",
  "rooms",
  "preparation_areas",
  "device_settings",
  "users",
  "branches",
  "organizations",
];

const HAS_OPEN_SHIFT = `EXISTS (
  SELECT 1 FROM cash_shifts WHERE cash_register_id = cash_registers.id AND cash_shifts.status = 'open')`;
const HAS_UNSENT_SHIFT =
  "id IN (SELECT cash_register_id FROM cash_shifts WHERE sync_status IN ('pending', 'error'))";
/** Registers travel only in the snapshot of the workspace. */
const MAY_BE_UNSENT = `EXISTS (
  SELECT 1 FROM sync_outbox
  WHERE aggregate_type = 'workspace_snapshot' AND status IN ('pending', 'syncing', 'error'))`;
const HAS_OPEN_BILL = `EXISTS (
  SELECT 1 FROM orders WHERE table_id = dining_tables.id AND orders.status ${IS_OPEN_ORDER})`;

/** The first storing, into empty tables: an id that is already stored refuses the whole snapshot. */
export async function insertWorkspace(
  db: LocalDatabase,
  workspace: Workspace,
  options: WorkspaceStoreOptions = {},
): Promise<void> {
  await withLocalTransaction(db, (tx) => writeSnapshot(tx, workspace, options));
  invalidateLocalMigrationCache();
}

/**
 * Swaps the stored workspace for a newer snapshot, all or nothing. Orders, payments, shifts and every
 * other operational row stay untouched, and so does what the server has not been told yet.
 */
export async function replaceWorkspace(
  db: LocalDatabase,
  workspace: Workspace,
  options: WorkspaceStoreOptions = {},
): Promise<void> {
  await withForeignKeysOff(db, async (tx) => {
    const localFacts = await readLocalFacts(tx);
    await emptyTables(tx, [...optionalTablesCarriedBy(workspace), ...WORKSPACE_TABLES]);
    await writeSnapshot(tx, workspace, options);
    await restoreLocalFacts(tx, localFacts);
  });
  invalidateLocalMigrationCache();
}

/** Empties every table, this device's own settings included. */
export async function clearLocalRestaurantData(db: LocalDatabase): Promise<void> {
  await withForeignKeysOff(db, async (tx) => {
    await emptyTables(tx, [...LOCAL_SCHEMA_TABLES.toReversed(), "tenant_feature_flags_cache"]);
    advanceStoreGeneration();
  });
  invalidateLocalMigrationCache();
}

async function writeSnapshot(tx: LocalTransaction, workspace: Workspace, options: WorkspaceStoreOptions) {
  // The snapshot overwrites rows that earlier pulls had changed, so those types are pulled again.
  await tx.runAsync("DELETE FROM sync_pull_cursors WHERE scope = 'workspace'");
  await tx.runAsync(
    `DELETE FROM sync_applied_records WHERE aggregate_type ${IN_LIST}`,
    sqlList(WORKSPACE_AGGREGATE_TYPES),
  );
  const credentials = mergeCredentials(options);
  await writeWorkspaceTables(tx, workspace, credentials[0]?.createdAt ?? nowIso(), credentials);
  advanceStoreGeneration();
}

/** The owner's first; a repeated id keeps its first position and its last values. */
function mergeCredentials({ ownerCredential, authCredentials = [] }: WorkspaceStoreOptions) {
  const all = ownerCredential ? [ownerCredential, ...authCredentials] : authCredentials;
  return [...new Map(all.map((credential) => [credential.id, credential])).values()];
}

function optionalTablesCarriedBy(workspace: Workspace): string[] {
  const tables: string[] = [];
  if (workspace.modifierGroups || workspace.modifiers) tables.push("modifiers", "modifier_groups");
  if (workspace.ticketSettings) tables.push("ticket_settings");
  if (workspace.printLogo !== undefined) tables.push("print_logo");
  if (workspace.menuComboGroups || workspace.menuComboOptions) {
    tables.push("menu_combo_options", "menu_combo_groups");
  }
  return tables;
}

interface LocalFacts {
  unsentLayouts: (SqlRow & { id: string })[];
  registersToKeep: SqlRow[];
  tablesInUse: SqlRow[];
}

async function readLocalFacts(tx: LocalTransaction): Promise<LocalFacts> {
  return {
    unsentLayouts: await tx.getAllAsync(
      "SELECT id, layout_x, layout_y, shape FROM dining_tables WHERE layout_sync_pending = 1",
    ),
    tablesInUse: await tx.getAllAsync(`SELECT * FROM dining_tables WHERE ${HAS_OPEN_BILL}`),
    registersToKeep: await tx.getAllAsync(
      `SELECT * FROM cash_registers WHERE ${HAS_OPEN_SHIFT} OR ${HAS_UNSENT_SHIFT} OR ${MAY_BE_UNSENT}`,
    ),
  };
}

async function restoreLocalFacts(tx: LocalTransaction, facts: LocalFacts): Promise<void> {
  for (const { id, ...layout } of facts.unsentLayouts) {
    await updateById(tx, "dining_tables", id, { ...layout, layout_sync_pending: true });
  }
  // A table deleted under an open bill keeps its number and its place, but seats no other party.
  const retired = facts.tablesInUse.map((table) => ({
    ...table,
    status: "disabled",
    layout_sync_pending: 0,
  }));
  await insertRows(tx, "dining_tables", retired, "ignore");
  // A register made on this device may not have reached the server yet; without it its shift could
  // be neither shown nor closed, and the server would never learn its name.
  await insertRows(tx, "cash_registers", facts.registersToKeep, "ignore");
  await tx.runAsync(`UPDATE cash_registers SET status = 'open' WHERE ${HAS_OPEN_SHIFT}`);
  // The snapshot may be older than the close of a shift, whose record will not come again.
  await tx.runAsync(
    `UPDATE cash_registers SET status = 'closed'
     WHERE status = 'open' AND NOT ${HAS_OPEN_SHIFT}
       AND EXISTS (SELECT 1 FROM cash_shifts WHERE cash_register_id = cash_registers.id)`,
  );
}

function emptyTables(tx: LocalTransaction, tables: readonly string[]): Promise<void> {
  return tx.execAsync(tables.map((table) => `DELETE FROM ${table};`).join("\n"));
}
