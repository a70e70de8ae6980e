import { nowIso } from "#src/lib/dates.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import type {
  MaterializedRecord,
  SyncConflict,
  SyncPayload,
  SyncWorkspaceSnapshot,
} from "#src/sync/rules/wire.ts";

type ListName = {
  [Name in keyof Workspace]-?: NonNullable<Workspace[Name]> extends readonly unknown[] ? Name : never;
}[keyof Workspace];

/** One element of a workspace list, such as `Row<"tables">`. */
export type Row<Name extends ListName> = NonNullable<Workspace[Name]>[number];

type PinCredential = { pinHash: string; pinSalt: string; mustChange: boolean; createdAt: string };

export type Employee = Required<Row<"users">> & {
  email: string | null;
  /** Null until a PIN is set, and once it is revoked. */
  credential: PinCredential | null;
  createdAt: string;
};

export type Device = {
  id: string;
  branchId: string | null;
  name: string;
  platform: string;
  /** A `disabled` device still syncs, which is how it learns of it. `lost` and `revoked` ones are cut off. */
  status: "active" | "disabled" | "lost" | "revoked";
  fingerprint: string;
  appVersion: string | null;
  assignedUserId: string | null;
  lastSeenAt: string | null;
  createdAt: string;
  updatedAt: string;
};

export type Product = Row<"menuItems"> & {
  variantGroupId?: string | null;
  variantLabel?: string;
  variantSortOrder?: number;
};

type DeletionRequest = {
  id: string;
  reason: string;
  requestedAt: string;
  scheduledPurgeAt: string;
  /** The only device that keeps its access. */
  deviceId: string | null;
};

export type StoredRecord = Required<Omit<MaterializedRecord, "age">> & { sequence: number };

export type RecordChange = {
  type: string;
  id: string;
  payload: SyncPayload;
  branchId?: string | null;
  occurredAt?: string;
};

type SyncLedger = {
  /** The last instant handed out, in epoch milliseconds. */
  clock: number;
  sequence: number;
  /** By "type:id", in the order of their sequence numbers. */
  records: Record<string, StoredRecord>;
  /** What the record of each back-office row last said, to tell which rows an edit changed. */
  published: Record<string, { type: string; id: string; json: string }>;
  /** The receipt id of each accepted event, by idempotency key. */
  receiptIds: Record<string, string>;
  /** By device: the registers of its previous snapshot. */
  registersByDevice: Record<string, { id: string; name: string }[]>;
  conflicts: SyncConflict[];
  snapshot: SyncWorkspaceSnapshot | null;
  lastEventReceivedAt: string | null;
};

/**
 * One restaurant as the back office holds it. Routes change the lists in place: after every writing
 * request the server publishes whatever differs as sync records.
 */
export type Organization = {
  id: string;
  profile: Omit<Workspace["organization"], "id">;
  registeredAt: string;
  deletion: DeletionRequest | null;
  branches: Row<"branches">[];
  users: Employee[];
  devices: Device[];
  rooms: (Row<"rooms"> & { active: boolean })[];
  tables: Row<"tables">[];
  preparationAreas: Row<"preparationAreas">[];
  menuCategories: Row<"menuCategories">[];
  menuItems: Product[];
  modifierGroups: Row<"modifierGroups">[];
  modifiers: Row<"modifiers">[];
  menuComboGroups: Row<"menuComboGroups">[];
  menuComboOptions: Row<"menuComboOptions">[];
  cashRegisters: Row<"cashRegisters">[];
  printers: Row<"printers">[];
  paymentTerminals: Row<"paymentTerminals">[];
  ticketSettings: Row<"ticketSettings">[];
  printLogo: NonNullable<Workspace["printLogo"]> | null;
  sync: SyncLedger;
  /** What single features keep for themselves; reached through `defineSection`. */
  sections: Record<string, unknown>;
};

export const DEFAULT_TIMEZONE = "America/Mexico_City";

export function createOrganization(id: string, name: string): Organization {
  return {
    id,
    profile: { name, country: "MX", currency: "MXN", timezone: DEFAULT_TIMEZONE },
    registeredAt: nowIso(),
    deletion: null,
    branches: [],
    users: [],
    devices: [],
    rooms: [],
    tables: [],
    preparationAreas: [],
    menuCategories: [],
    menuItems: [],
    modifierGroups: [],
    modifiers: [],
    menuComboGroups: [],
    menuComboOptions: [],
    cashRegisters: [],
    printers: [],
    paymentTerminals: [],
    ticketSettings: [],
    printLogo: null,
    sync: emptyLedger(),
    sections: {},
  };
}

function emptyLedger(): SyncLedger {
  return {
    clock: 0,
    sequence: 0,
    records: {},
    published: {},
    receiptIds: {},
    registersByDevice: {},
    conflicts: [],
    snapshot: null,
    lastEventReceivedAt: null,
  };
}
