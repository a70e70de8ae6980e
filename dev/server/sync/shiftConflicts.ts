/*
 * Keeps a pushed cash shift from opening a register that another stored shift holds open.
 * `findShiftConflict` runs before an event is stored and `settleShiftConflict` after it. Both look
 * in the organization's list by aggregate type and id, so a shift refused several times keeps one
 * entry there.
 */
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { SyncConflict, SyncPushEvent } from "#src/sync/rules/wire.ts";
import type { Organization } from "../organization/organization.ts";
import { findRecord, listRecords } from "./records.ts";

/** The open conflict of a shift that would be its register's second open one. Retries reuse it. */
export function findShiftConflict(
  organization: Organization,
  event: SyncPushEvent,
  receiptId: string,
): SyncConflict | null {
  if (!opensOccupiedRegister(organization, event)) return null;
  const reopened = {
    status: "open",
    syncEventId: receiptId,
    payload: event.payload,
    resolvedAt: null,
  } as const;
  const known = conflictOf(organization, event);
  // Changes the stored entry in place: it keeps its `id` and `createdAt`, and opens again if it
  // was resolved.
  if (known) return Object.assign(known, reopened);

  const conflict: SyncConflict = {
    ...reopened,
    id: createLocalId("conflict"),
    organizationId: organization.id,
    branchId: event.branchId,
    aggregateType: event.aggregateType,
    aggregateId: event.aggregateId,
    reason: "cash_register_already_open",
    createdAt: nowIso(),
  };
  organization.sync.conflicts.push(conflict);
  return conflict;
}

/** A shift that was finally accepted leaves nothing for an administrator to resolve. */
export function settleShiftConflict(organization: Organization, event: SyncPushEvent): void {
  const conflict = conflictOf(organization, event);
  if (conflict?.status !== "open") return;
  conflict.status = "resolved";
  conflict.resolvedAt = nowIso();
}

function opensOccupiedRegister(organization: Organization, event: SyncPushEvent): boolean {
  if (event.aggregateType !== "cash_shift" || event.payload.status !== "open") return false;
  // A shift that is already stored passes, or an update to it would clash with its own record. If
  // A holds register 1, opening B there conflicts; once A is stored as closed, a retry of B
  // passes.
  if (findRecord(organization, "cash_shift", event.aggregateId)) return false;
  return listRecords(organization, "cash_shift").some(
    ({ payload }) => payload.status === "open" && payload.cashRegisterId === event.payload.cashRegisterId,
  );
}

function conflictOf(organization: Organization, event: SyncPushEvent): SyncConflict | undefined {
  return organization.sync.conflicts.find(
    ({ aggregateType, aggregateId }) =>
      aggregateType === event.aggregateType && aggregateId === event.aggregateId,
  );
}
