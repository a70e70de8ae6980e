/*
 * Spreads one workspace object over the local tables, all within the transaction that the caller
 * passes in. The inner `write` does the same job for one table after another: it maps the records
 * to rows, then hands them to `insertRows`. The mappers come from `snapshotRows.ts`, save for a
 * few defined here that need the workspace around them or store JSON text. The writes are awaited
 * in turn, because a row may refer to rows of a table written before it.
 */
import type { LocalTransaction } from "../database/localDatabase.ts";
import { insertRows, type OnConflict, type SqlRow } from "../database/sql.ts";
import type { LocalAuthCredential } from "../rules/credentialRecord.ts";
import type { PrintLogo } from "../rules/printLogo.ts";
import type { TicketSettingsRecord } from "../rules/ticketSettings.ts";
import type { Workspace, WorkspaceUser } from "../rules/workspace.ts";
import { writeAuthCredentials } from "./credentialStore.ts";
import * as rows from "./snapshotRows.ts";

/** Writes a snapshot, parents before children, with one statement per table. `at` stamps every row. */
export async function writeWorkspaceTables(
  tx: LocalTransaction,
  workspace: Workspace,
  at: string,
  credentials: readonly LocalAuthCredential[],
): Promise<void> {
  // Takes `tx` and `at` from the enclosing call. A list that the workspace leaves undefined counts
  // as empty and yields no rows.
  function write<T>(
    table: string,
    records: readonly T[] | undefined,
    toRows: (record: T, at: string) => SqlRow | SqlRow[],
    onConflict?: OnConflict,
  ) {
    // Flattening lets a mapper return one row or several: a user with access to three branches
    // gives three rows, and an empty array gives none.
    const tableRows = (records ?? []).flatMap<SqlRow>((record) => toRows(record, at));
    return insertRows(tx, table, tableRows, onConflict);
  }

  const { organization, device, users, printLogo } = workspace;
  const branchAccess = (user: WorkspaceUser) =>
    rows.branchAccessRows(user, rows.branchIdsOf(user, workspace), at);
  // The organization's id comes from the workspace, as the logo row is built from the version and
  // the rasters alone.
  const logoRow = (logo: PrintLogo) => ({
    organization_id: organization.id,
    version: logo.version,
    rasters_json: JSON.stringify(logo.rasters),
  });

  await write("organizations", [organization], rows.organizationRow);
  await write("branches", workspace.branches, rows.branchRow);
  // The device may be absent, and then the empty list writes no row.
  await write("device_settings", device ? [device] : [], rows.deviceRow, "replace");
  await write("users", users, rows.userRow);
  await write("user_branch_access", users, branchAccess, "ignore");
  await write("rooms", workspace.rooms, rows.sortedRow);
  await write("dining_tables", workspace.tables, rows.tableRow);
  await write("preparation_areas", workspace.preparationAreas, rows.areaRow);
  await write("user_preparation_area_access", users, rows.areaAccessRows, "ignore");
  await write("menu_categories", workspace.menuCategories, rows.sortedRow);
  // `write` would pass `at` as the second argument, but this mapper needs the workspace there,
  // hence the wrapper.
  await write("menu_items", workspace.menuItems, (item) => rows.menuItemRow(item, workspace));
  await write("menu_combo_groups", workspace.menuComboGroups, rows.comboGroupRow, "replace");
  await write("menu_combo_options", workspace.menuComboOptions, rows.comboOptionRow, "replace");
  await write("modifier_groups", workspace.modifierGroups, rows.modifierGroupRow, "replace");
  await write("modifiers", workspace.modifiers, rows.modifierRow, "replace");
  await write("ticket_settings", workspace.ticketSettings, ticketSettingsRow, "replace");
  await write("print_logo", printLogo ? [printLogo] : [], logoRow, "replace");
  await write("cash_registers", workspace.cashRegisters, rows.cashRegisterRow);
  await write("printers", workspace.printers, (printer) => rows.printerRow(printer, workspace));
  await write("payment_terminals", workspace.paymentTerminals, rows.paymentTerminalRow, "replace");
  // Credentials come as a separate argument, and go in after the users through the same
  // transaction.
  await writeAuthCredentials(tx, credentials);
}

function ticketSettingsRow({ scopeType, scopeId, settings }: TicketSettingsRecord): SqlRow {
  return { scope_type: scopeType, scope_id: scopeId, settings_json: JSON.stringify(settings) };
}
