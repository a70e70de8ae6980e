import { actorFields, insertAuditEvent } from "#src/identity/data/audit.ts";
import type { AuditActor, AuditEventDraft } from "#src/identity/rules/audit/auditEvent.ts";
import { nowIso } from "#src/lib/dates.ts";
import type { LocalDatabase, LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { requestSync } from "#src/store/syncScheduler.ts";

export interface BranchScope {
  organizationId: string;
  branchId: string;
}

/**
 * One transaction with one instant, then a sync. Whatever decides the write is read inside it,
 * because a pull may change shifts and movements at any moment.
 */
export async function writeCash<Result>(
  db: LocalDatabase,
  work: (tx: LocalTransaction, now: string) => Promise<Result>,
): Promise<Result> {
  const result = await withLocalTransaction(db, (tx) => work(tx, nowIso()));
  requestSync("cash_shift");
  return result;
}

type CashEvent = Pick<
  AuditEventDraft,
  "action" | "entityType" | "entityId" | "reason" | "metadata" | "createdAt"
>;

export function auditCash(
  db: SqlHandle,
  { organizationId, branchId }: BranchScope,
  actor: AuditActor,
  event: CashEvent,
): Promise<string> {
  return insertAuditEvent(db, { organizationId, branchId, ...actorFields(actor), ...event });
}
