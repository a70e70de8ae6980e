import { createLocalId } from "#src/lib/ids.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { type AuditActor, type AuditEventDraft, createAuditEventDraft } from "../rules/audit/auditEvent.ts";
import { assertSensitiveActionAuthorized, type SensitiveActionRequest } from "../rules/sensitiveActions.ts";

/** Pass the handle of the transaction that makes the change, so that both commit or neither does. */
export async function insertAuditEvent(db: SqlHandle, draft: AuditEventDraft): Promise<string> {
  const event = createAuditEventDraft(draft);
  const id = createLocalId("audit");
  await db.runAsync(
    `INSERT INTO audit_events (
       id, organization_id, branch_id, actor_user_id, actor_display_name, actor_role,
       action, entity_type, entity_id, reason, metadata_json, created_at, sync_status
     ) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, 'pending')`,
    [
      id,
      event.organizationId,
      event.branchId,
      event.actorUserId,
      event.actorDisplayName,
      event.actorRole,
      event.action,
      event.entityType,
      event.entityId,
      event.reason,
      JSON.stringify(event.metadata),
      event.createdAt,
    ],
  );
  return id;
}

type ActorOptions = {
  /** For recording what the employee has already done outside the device. */
  evenIfBlocked?: boolean;
};

export async function loadAuditActor(
  db: SqlHandle,
  userId: string,
  { evenIfBlocked = false }: ActorOptions = {},
): Promise<AuditActor> {
  const actor = await db.getFirstAsync<AuditActor>(
    `SELECT id AS userId, display_name AS displayName, role
     FROM users WHERE id = ? AND (? OR COALESCE(status, 'active') = 'active')`,
    [userId, Number(evenIfBlocked)],
  );
  if (!actor) throw new Error("El usuario autorizador no existe o esta bloqueado.");
  return actor;
}

export async function requireAuditActor(
  db: SqlHandle,
  userId: string,
  options?: ActorOptions,
): Promise<AuditActor> {
  if (userId.trim() === "") throw new Error("La acción requiere usuario autorizador.");
  return loadAuditActor(db, userId, options);
}

/** The actor, once his stored role has been found sufficient for the action. */
export async function requireAuthorizedActor(
  db: SqlHandle,
  userId: string,
  request: SensitiveActionRequest,
): Promise<AuditActor> {
  const actor = await requireAuditActor(db, userId);
  assertSensitiveActionAuthorized(actor.role, request);
  return actor;
}

/** The three fields of a draft that name its actor. */
export function actorFields(actor: AuditActor) {
  return { actorUserId: actor.userId, actorDisplayName: actor.displayName, actorRole: actor.role };
}
