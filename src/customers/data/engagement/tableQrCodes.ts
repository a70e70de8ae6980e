// No screen leads here.

import type { Authorized } from "#src/identity/rules/authorization.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { websitePage } from "#src/store/api/website.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { upsertRows } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { type Stored, withActiveFlag } from "#src/store/rules/storedRow.ts";
import { createTableQrCode } from "../../rules/engagement/engagementInput.ts";
import type { TableQrRow } from "../../rules/engagement/engagementRecords.ts";
import { buildTableQrPayload } from "../../rules/engagement/tableQrPayload.ts";
import { type OptionalText, trimmed } from "../../rules/inputText.ts";
import { auditEngagement, requireConfigurer } from "./engagementAudit.ts";

type TableRow = { organizationId: string; branchId: string; tableId: string; number: string };

/** Every table of the live branches, with its code when it has one. */
export async function loadTableQrRows(db: SqlHandle, organizationId: string): Promise<TableQrRow[]> {
  // The left join keeps tables that have no code yet, with empty texts in place of nulls. It
  // matches on table and branch, the same pair that the upsert below uses as its key, so a table
  // appears once. The join on branches drops the tables of a deleted branch.
  const rows = await db.getAllAsync<Stored<TableQrRow>>(
    `SELECT COALESCE(qr.id, '') AS id, t.organization_id AS organizationId, t.branch_id AS branchId,
       b.name AS branchName, t.id AS tableId, t.number AS tableNumber, r.name AS roomName,
       COALESCE(qr.code, '') AS code, COALESCE(qr.url, '') AS url, qr.active,
       COALESCE(qr.generated_at, '') AS generatedAt
     FROM dining_tables t
     JOIN branches b ON b.id = t.branch_id AND b.deleted_at IS NULL
     JOIN rooms r ON r.id = t.room_id
     LEFT JOIN table_qr_codes qr ON qr.table_id = t.id AND qr.branch_id = t.branch_id
     WHERE t.organization_id = ? ORDER BY b.created_at, b.rowid, r.sort_order, t.number`,
    organizationId,
  );
  return rows.map(withActiveFlag);
}

/** Gives the table a code, in place of any earlier one, and answers the address that it opens. */
export function generateTableQrCode(
  db: LocalDatabase,
  input: Authorized & { tableId: string; code?: OptionalText; url?: OptionalText },
): Promise<string> {
  return withLocalTransaction(db, async (tx) => {
    const actor = await requireConfigurer(tx, input);
    // The organization and the branch are read from the table itself, so the code cannot be stored
    // under a branch that the table does not belong to.
    const table = await tx.getFirstAsync<TableRow>(
      `SELECT organization_id AS organizationId, branch_id AS branchId, id AS tableId, number
       FROM dining_tables WHERE id = ?`,
      input.tableId,
    );
    if (!table) throw new Error("La mesa no existe.");

    // A code of blanks only counts as none and is replaced by a generated one.
    const code = trimmed(input.code) || createTableQrCode();
    const givenUrl = trimmed(input.url);
    // A given address is stored as it is, without the code being worked into it. Otherwise the
    // address is built from the table, the code and the public menu page.
    const url =
      givenUrl || buildTableQrPayload({ ...table, code, publicMenuBaseUrl: websitePage("/menu") }).url;
    // One row per table and branch. A second call keeps the first row's id and replaces its code,
    // address and time, and it also makes an inactive code active again.
    await upsertRows(tx, "table_qr_codes", [qrRow(table, code, url)], {
      key: ["branch_id", "table_id"],
      keep: ["id"],
    });
    // The event names the table, not the code's row, because the id made for the row is discarded
    // when an earlier one exists. The flag in the metadata tells only whether the address was
    // given or built here.
    await auditEngagement(tx, actor, {
      organizationId: table.organizationId,
      branchId: table.branchId,
      action: "engagement.qr.generated",
      entityType: "table_qr",
      entityId: table.tableId,
      reason: `QR mesa ${table.number}`,
      metadata: { code, secureBackendUrl: givenUrl !== "" },
    });
    return url;
  });
}

/**
 * Makes a new id each time, which takes effect only when the table had no code before.
 */
function qrRow(table: TableRow, code: string, url: string) {
  return {
    id: createLocalId("qr"),
    organization_id: table.organizationId,
    branch_id: table.branchId,
    table_id: table.tableId,
    code,
    url,
    active: true,
    generated_at: nowIso(),
    sync_status: "pending",
  };
}
