// No screen leads here.

import { parseJson, recordOrEmpty } from "#src/lib/readers.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { AuditEvent } from "../rules/audit/auditEvent.ts";
import type { AuditFilters } from "../rules/audit/auditFilter.ts";
import { actorFields, insertAuditEvent, requireAuthorizedActor } from "./audit.ts";
import { requireLocalWorkspace } from "./localRestaurant.ts";

/**
 * A row as the query returns it, with metadata still JSON text. The aliases in the SQL must spell
 * these field names, since the type argument is not checked at run time.
 */
type AuditEventRow = Omit<AuditEvent, "metadata"> & { metadataJson: string };

/** Newest first. */
export async function loadAuditEvents(db: SqlHandle, limit = 120): Promise<AuditEvent[]> {
  // The left join keeps events whose branch has no row in `branches`; they come back with a null
  // branch name instead of vanishing from the trail.
  const rows = await db.getAllAsync<AuditEventRow>(
    `SELECT event.id, event.organization_id AS organizationId, event.branch_id AS branchId,
            branch.name AS branchName, event.actor_user_id AS actorUserId,
            event.actor_display_name AS actorDisplayName, event.actor_role AS actorRole, event.action,
            event.entity_type AS entityType, event.entity_id AS entityId, event.reason,
            event.metadata_json AS metadataJson, event.created_at AS createdAt,
            event.sync_status AS syncStatus
     FROM audit_events event
     LEFT JOIN branches branch ON branch.id = event.branch_id
     ORDER BY event.created_at DESC LIMIT ?`,
    [limit],
  );
  return mapAuditEventRows(rows);
}

function mapAuditEventRows(rows: readonly AuditEventRow[]): AuditEvent[] {
  // The raw text is taken out of the row, so callers see only the parsed metadata.
  return rows.map(({ metadataJson, ...event }) => ({
    ...event,
    metadata: recordOrEmpty(parseJson(metadataJson)),
  }));
}

/** Taking the trail out of the system leaves a trace of its own; answers that event's id. */
export async function recordAuditExport(
  db: SqlHandle,
  input: { authorizedByUserId: string; filters: AuditFilters; exportedCount: number },
): Promise<string> {
  // Workspace, role and branch are all settled before the insert, so a refused export records
  // nothing.
  const workspace = await requireLocalWorkspace(db);
  const actor = await requireAuthorizedActor(db, input.authorizedByUserId, { action: "audit.export" });
  // `||` and not `??`, so that an empty branch filter also falls back to the workspace's first
  // branch.
  const branchId = input.filters.branchId || workspace.branches[0]?.id;
  if (!branchId) throw new Error("La auditoria requiere una sucursal para exportar.");

  // One instant serves both fields: the entity id holds its milliseconds in base 36, and
  // `createdAt` the same moment as ISO text.
  const now = new Date();
  return insertAuditEvent(db, {
    organizationId: workspace.organization.id,
    branchId,
    ...actorFields(actor),
    action: "audit.exported",
    entityType: "audit_export",
    entityId: `audit_export_${now.getTime().toString(36)}`,
    reason: "Exportacion de auditoria",
    metadata: { ...input.filters, exportedCount: input.exportedCount },
    createdAt: now.toISOString(),
  });
}
