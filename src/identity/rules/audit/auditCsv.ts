// No screen leads here.

import { buildCsv } from "#src/lib/csv.ts";
import type { AuditEvent } from "./auditEvent.ts";

/**
 * Must keep the order of the cells in auditCells, since nothing else ties a value to its column.
 */
const HEADER = ["fecha", "sucursal", "actor", "rol", "acción", "entidad", "motivo", "metadata"];

export function buildAuditCsv(events: readonly AuditEvent[]): string {
  return buildCsv([HEADER, ...events.map(auditCells)]);
}

/**
 * The branch id stands in for a missing name, and all metadata goes into one JSON cell.
 */
function auditCells(event: AuditEvent) {
  return [
    event.createdAt,
    event.branchName ?? event.branchId,
    event.actorDisplayName,
    event.actorRole,
    event.action,
    `${event.entityType}:${event.entityId}`,
    event.reason,
    JSON.stringify(event.metadata),
  ];
}
