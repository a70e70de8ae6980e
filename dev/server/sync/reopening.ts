import type { Json } from "../http/input.ts";
import type { Organization, RecordChange } from "../organization/organization.ts";
import { alignOrderWithPayments } from "./orderPayments.ts";
import { storeOrder, wouldReopen } from "./orderRecords.ts";

// A device that reopens a paid bill pushes the same snapshot as one that missed the payment. So the bill stays
// paid, and the snapshot is set aside until that device sends the cause, which always travels after it.

/** Call it before the snapshot is stored. It replaces the one that the device had set aside for that bill. */
export function setAsideIfReopening(
  organization: Organization,
  deviceId: string,
  change: RecordChange,
): void {
  const key = `${deviceId}|${change.id}`;
  organization.sync.reopenings ??= {};
  if (wouldReopen(organization, change)) organization.sync.reopenings[key] = change;
  else delete organization.sync.reopenings[key];
}

/** Takes the snapshot that was set aside, when this audit event or payment is a cause for reopening its bill. */
export function reopenForCause(
  organization: Organization,
  deviceId: string,
  { type, payload }: RecordChange,
): void {
  const key = `${deviceId}|${billReopenedBy(type, payload)}`;
  const { reopenings = {} } = organization.sync;
  const snapshot = reopenings[key];
  if (!snapshot) return;
  delete reopenings[key];
  storeOrder(organization, snapshot, { mayReopen: true });
  alignOrderWithPayments(organization, snapshot.id);
}

/** A manager reopened it, annulled one of its payments, or a terminal has yet to confirm one. */
function billReopenedBy(type: string, payload: Json): unknown {
  if (type === "audit_event") return payload.action === "order.reopened" ? payload.entityId : null;
  const isCause =
    type === "payment" && (payload.status === "cancelled" || payload.status === "pending_integrated");
  return isCause ? payload.orderId : null;
}
