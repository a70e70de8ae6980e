// No screen leads here.

import type { AuditActor } from "#src/identity/rules/audit/auditEvent.ts";
import * as read from "#src/lib/readers.ts";
import type { LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import type {
  BusinessAssistantAction,
  BusinessAssistantInsight,
} from "../../rules/engagement/businessAssistant.ts";
import { auditEngagement, resolveAuditBranchId } from "./engagementAudit.ts";

/**
 * Counts executed and dismissed decisions of the organization together. A decision older than the
 * newest 240 no longer holds back its suggestion.
 */
const REMEMBERED_DECISIONS = 240;

/** Who is deciding on which of the assistant's suggestions. */
export interface Suggestion {
  actor: AuditActor;
  organizationId: string;
  action: BusinessAssistantAction;
}

/**
 * Describes the thing acted upon. Without a branchId the audit branch is resolved with no
 * preference, and the details are merged into the event's metadata.
 */
export interface Outcome {
  entityType: string;
  entityId: string;
  branchId?: string;
  reason: string;
  details?: Record<string, unknown>;
}

/**
 * Reads back two of the metadata keys that recordDecision writes, so renaming a key there means
 * renaming it here. An event where either is empty does not count as a decision.
 */
const decided = read.record({ actionId: read.nonEmptyText, evidenceKey: read.nonEmptyText });

/** The audit trail is the only record of a decision. */
export async function recordDecision(
  tx: LocalTransaction,
  { actor, organizationId, action }: Suggestion,
  decision: "executed" | "dismissed",
  outcome: Outcome,
): Promise<void> {
  // The outcome's details are spread last and win over the keys before them, so a detail must not
  // be called actionId or evidenceKey, which dropDecidedInsights depends on.
  await auditEngagement(tx, actor, {
    organizationId,
    branchId: await resolveAuditBranchId(tx, outcome.branchId),
    action: `engagement.assistant_action.${decision}`,
    entityType: "assistant_action",
    entityId: action.id,
    reason: outcome.reason,
    metadata: {
      actionId: action.id,
      actionType: action.type,
      actionLabel: action.label,
      decision,
      evidenceKey: action.evidenceKey,
      targetEntityType: outcome.entityType,
      targetEntityId: outcome.entityId,
      ...outcome.details,
    },
  });
}

/** Leaves out the insights whose action was lately decided on the same evidence. */
export async function dropDecidedInsights(
  db: SqlHandle,
  organizationId: string,
  insights: readonly BusinessAssistantInsight[],
): Promise<BusinessAssistantInsight[]> {
  // The two action names must match the ones recordDecision builds from its decision argument.
  // Newest first, so the limit cuts off the oldest.
  const events = await db.getAllAsync<{ metadata_json: string }>(
    `SELECT metadata_json FROM audit_events
     WHERE organization_id = ?
       AND action IN ('engagement.assistant_action.executed', 'engagement.assistant_action.dismissed')
     ORDER BY created_at DESC LIMIT ${REMEMBERED_DECISIONS}`,
    organizationId,
  );
  const decisions = events.map((event) => read.attempt(decided, read.parseJson(event.metadata_json)));
  // Both keys have to match: the same action resting on a new evidenceKey is offered again. The
  // optional access passes over events that could not be read.
  const isDecided = (action: BusinessAssistantAction) =>
    decisions.some((each) => each?.actionId === action.id && each.evidenceKey === action.evidenceKey);
  // An insight that carries no action has nothing to decide and stays.
  return insights.filter(({ action }) => !action || !isDecided(action));
}
