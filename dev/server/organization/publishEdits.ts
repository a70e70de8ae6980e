import type { Json } from "../http/input.ts";
import { findRecord, forgetRecord, putRecord, recordKey } from "../sync/records.ts";
import type { Employee, Organization } from "./organization.ts";
import { workspaceDevice, workspaceUser } from "./workspace.ts";

type PublishedRow = { id: string; branchId?: string | null };

/** The back-office rows behind each type of record, parents first so that a page never orphans a child. */
function rowsByType(organization: Organization): Record<string, PublishedRow[]> {
  return {
    branch: organization.branches,
    user: organization.users.map(workspaceUser),
    user_credential: organization.users.flatMap(credentialRows),
    device: organization.devices.map((device) => ({
      ...workspaceDevice(organization, device),
      deviceId: device.id,
    })),
    room: organization.rooms,
    dining_table: organization.tables,
    menu_category: organization.menuCategories,
    menu_item: organization.menuItems,
    modifier_group: organization.modifierGroups,
    modifier: organization.modifiers,
  };
}

/**
 * What the record of a removed row says. Devices have no way to delete the other types: their records are
 * forgotten, and the row leaves each device with its next workspace.
 */
const TOMBSTONES: Partial<Record<string, (last: Json) => Json>> = {
  user_credential: ({ id, userId }) => ({ id, userId, revoked: true }),
  room: (last) => ({ ...last, active: false }),
  menu_item: (last) => ({ ...last, deleted: true }),
  modifier_group: (last) => ({ ...last, deleted: true }),
  modifier: (last) => ({ ...last, deleted: true }),
};

/**
 * Makes the sync records say what the workspace says, touching only those that differ. They must agree:
 * a device replays the records over every workspace it stores.
 */
export function publishEdits(organization: Organization): void {
  const previous = organization.sync.published;
  const current: typeof previous = {};
  for (const [type, rows] of Object.entries(rowsByType(organization))) {
    for (const row of rows) {
      const key = recordKey(type, row.id);
      const json = JSON.stringify(row);
      current[key] = { type, id: row.id, json };
      if (previous[key]?.json === json) continue;
      putRecord(organization, { type, id: row.id, branchId: row.branchId, payload: JSON.parse(json) });
    }
  }
  for (const [key, { type, id }] of Object.entries(previous)) {
    if (!current[key]) retract(organization, type, id);
  }
  organization.sync.published = current;
}

function retract(organization: Organization, type: string, id: string): void {
  const last = findRecord(organization, type, id);
  const payload = last && TOMBSTONES[type]?.(last.payload);
  if (payload) putRecord(organization, { type, id, branchId: last?.branchId, payload });
  else forgetRecord(organization, type, id);
}

/** The id never changes, so a new PIN replaces a revocation instead of being deleted by it. */
function credentialRows({ id, email, credential }: Employee) {
  return credential ? [{ id: `credential_${id}`, userId: id, email: email ?? "", ...credential }] : [];
}
