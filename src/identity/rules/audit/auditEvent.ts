/*
 * Describes an audit event in three stages: the draft as a caller gives it, the checked draft, and
 * the event with its id, branch name and sync status. The function takes a draft from the first
 * stage to the second, throwing when the actor, organization, branch or entity is blank.
 */
import { isBlank } from "#src/lib/formValidation.ts";
import type { UserRole } from "#src/store/rules/roles.ts";

/** The employee a change is attributed to: the authorizer when a manager's PIN was used. */
export type AuditActor = { userId: string; displayName: string; role: UserRole };

export type AuditEventDraft = {
  organizationId: string;
  branchId: string;
  actorUserId: string;
  actorDisplayName: string;
  actorRole: UserRole;
  /** Dotted and in the past participle, such as `order.discount.applied`. */
  action: string;
  entityType: string;
  entityId: string;
  reason?: string | null;
  metadata: Record<string, unknown>;
  createdAt: string;
};

/**
 * After the check the reason is always present, as text or as null.
 */
type CheckedAuditEventDraft = AuditEventDraft & { reason: string | null };

export type AuditEvent = CheckedAuditEventDraft & {
  id: string;
  branchName: string | null;
  syncStatus: string;
};

export function createAuditEventDraft(draft: AuditEventDraft): CheckedAuditEventDraft {
  if (isBlank(draft.actorUserId) || isBlank(draft.actorDisplayName)) {
    throw new Error("La auditoria requiere un usuario autorizador.");
  }
  if (isBlank(draft.organizationId) || isBlank(draft.branchId)) {
    throw new Error("La auditoria requiere organizacion y sucursal.");
  }
  if (isBlank(draft.entityId)) {
    throw new Error("La auditoria requiere una entidad afectada.");
  }
  // A reason of only spaces becomes null. The ids are checked for blanks but returned untrimmed.
  return { ...draft, actorDisplayName: draft.actorDisplayName.trim(), reason: draft.reason?.trim() || null };
}
