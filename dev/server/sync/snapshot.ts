import { nowIso } from "#src/lib/dates.ts";
import type { SyncPushEvent } from "#src/sync/rules/wire.ts";
import { type Json, objectsOf } from "../http/input.ts";
import type { Organization, Row } from "../organization/organization.ts";

type Register = Row<"cashRegisters">;

/** A snapshot makes no records, or a device's stale menu would overwrite the back office. */
export function receiveSnapshot(
  organization: Organization,
  deviceId: string,
  { payload, occurredAt }: SyncPushEvent,
  id: string,
): void {
  organization.sync.snapshot = {
    id,
    organizationId: organization.id,
    receivedAt: nowIso(),
    occurredAt,
    payload,
  };
  if (!Array.isArray(payload.cashRegisters)) return;
  const listed = objectsOf(payload.cashRegisters).flatMap((row) => readRegister(organization, row));
  adoptRegisters(organization, deviceId, listed);
}

/**
 * Registers are made on devices and travel only in snapshots. Only what a device changed since its own
 * previous snapshot counts, so that one which is merely behind undoes nothing.
 */
function adoptRegisters(organization: Organization, deviceId: string, listed: Register[]): void {
  const before = organization.sync.registersByDevice[deviceId] ?? [];
  const byId = <Item extends { id: string }>(items: Item[], id: string) =>
    items.find((item) => item.id === id);

  for (const register of listed) {
    const known = byId(organization.cashRegisters, register.id);
    if (!known) organization.cashRegisters.push(register);
    else if (byId(before, register.id)?.name !== register.name) known.name = register.name;
  }
  for (const register of organization.cashRegisters) {
    // A snapshot leaves out the registers that its device has disabled.
    if (byId(before, register.id) && !byId(listed, register.id)) register.status = "disabled";
  }
  organization.sync.registersByDevice[deviceId] = listed.map(({ id, name }) => ({ id, name }));
}

function readRegister(organization: Organization, { id, branchId, name }: Json): Register[] {
  if (typeof id !== "string" || typeof branchId !== "string" || typeof name !== "string") return [];
  return [{ id, organizationId: organization.id, branchId, name, status: "closed" }];
}
