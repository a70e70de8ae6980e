/*
 * Keeps an organization's print logo in the local print_logo table, with its rasters serialized as
 * JSON: saving replaces or deletes the row, and loading hands the stored text to the parser.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow } from "#src/store/database/sql.ts";
import { type PrintLogo, parsePrintLogoRow } from "#src/store/rules/printLogo.ts";

export async function loadLocalPrintLogo(db: SqlHandle, organizationId: string): Promise<PrintLogo | null> {
  const row = await db.getFirstAsync<{ version: string; rasters_json: string }>(
    "SELECT version, rasters_json FROM print_logo WHERE organization_id = ?",
    organizationId,
  );
  // With no row the null passes straight through, so the parser runs only on a logo that is
  // stored.
  return row && parsePrintLogoRow(row.version, row.rasters_json);
}

/** Null removes the stored logo. */
export async function saveLocalPrintLogo(
  db: SqlHandle,
  organizationId: string,
  logo: PrintLogo | null,
): Promise<void> {
  if (!logo) {
    await db.runAsync("DELETE FROM print_logo WHERE organization_id = ?", organizationId);
    return;
  }
  const row = {
    organization_id: organizationId,
    version: logo.version,
    rasters_json: JSON.stringify(logo.rasters),
  };
  await insertRow(db, "print_logo", row, "replace");
}
