import { actorFields, insertAuditEvent, requireAuthorizedActor } from "#src/identity/data/audit.ts";
import type { AuditActor, AuditEventDraft } from "#src/identity/rules/audit/auditEvent.ts";
import type { Authorized } from "#src/identity/rules/authorization.ts";
import { nowIso } from "#src/lib/dates.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { oldestLiveBranchId } from "#src/store/workspace/deviceSettings.ts";

type EngagementEvent = Omit<AuditEventDraft, keyof ReturnType<typeof actorFields> | "createdAt">;

/** The actor, provided his role may configure loyalty, promotions, table codes and campaigns. */
export function requireConfigurer(tx: LocalTransaction, input: Authorized): Promise<AuditActor> {
  return requireAuthorizedActor(tx, input.authorizedByUserId, { action: "engagement.configure" });
}

/** Every audit event needs a branch, so a change to the whole organization goes under the oldest. */
export async function resolveAuditBranchId(tx: LocalTransaction, branchId?: string | null): Promise<string> {
  const resolved = branchId?.trim() || (await oldestLiveBranchId(tx));
  if (!resolved) throw new Error("La auditoria requiere una sucursal.");
  return resolved;
}

export async function auditEngagement(tx: LocalTransaction, actor: AuditActor, event: EngagementEvent) {
  await insertAuditEvent(tx, { ...event, ...actorFields(actor), createdAt: nowIso() });
}
