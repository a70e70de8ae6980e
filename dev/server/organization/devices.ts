/*
 * Registers devices in an organization and decides whether one of them has lost its access.
 */
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { Device, Organization } from "./organization.ts";

export function addDevice(organization: Organization, fields: Partial<Device>): Device {
  // The caller's fields are spread last and win over the defaults, so an imported device can keep
  // its own id.
  const device: Device = {
    id: createLocalId("device"),
    branchId: organization.branches[0]?.id ?? null,
    name: "Tolmar",
    platform: "windows",
    status: "active",
    fingerprint: createLocalId("fingerprint"),
    appVersion: null,
    assignedUserId: null,
    lastSeenAt: null,
    createdAt: nowIso(),
    updatedAt: nowIso(),
    ...fields,
  };
  organization.devices.push(device);
  return device;
}

export function isCutOff(organization: Organization, device: Device): boolean {
  // A pending deletion cuts off every device but the one it names; if it names none, all are cut
  // off.
  if (organization.deletion && organization.deletion.deviceId !== device.id) return true;
  return device.status === "revoked" || device.status === "lost";
}
