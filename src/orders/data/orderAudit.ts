import { actorFields, insertAuditEvent } from "#src/identity/data/audit.ts";
import type { AuditActor, AuditEventDraft } from "#src/identity/rules/audit/auditEvent.ts";
import { nowIso } from "#src/lib/dates.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";

/** An order's or a line's row. */
export type BranchOwnedRow = { organization_id: string; branch_id: string };

type OrderEvent = Pick<AuditEventDraft, "action" | "entityType" | "entityId" | "reason" | "metadata"> & {
  createdAt?: string;
};

/** Writes the audit event of a change, in the organization and branch of the row it concerns. */
export async function auditOrderChange(
  tx: LocalTransaction,
  row: BranchOwnedRow,
  actor: AuditActor,
  event: OrderEvent,
): Promise<void> {
  await insertAuditEvent(tx, {
    organizationId: row.organization_id,
    branchId: row.branch_id,
    ...actorFields(actor),
    ...event,
    createdAt: event.createdAt ?? nowIso(),
  });
}
