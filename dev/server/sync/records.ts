import type { Organization, RecordChange, StoredRecord } from "../organization/organization.ts";

/** Each organization's records again, as a map: listing an object of many thousands of keys is slow. */
const recordMaps = new WeakMap<object, Map<string, StoredRecord>>();

function recordMap({ sync: { records } }: Organization): Map<string, StoredRecord> {
  const map = recordMaps.get(records) ?? new Map(Object.entries(records));
  recordMaps.set(records, map);
  return map;
}

export function recordKey(type: string, id: string): string {
  return `${type}:${id}`;
}

/** The organization's clock. It never repeats an instant, so no write can hide behind an earlier read. */
export function tick({ sync }: Organization): string {
  sync.clock = Math.max(sync.clock + 1, Date.now());
  return new Date(sync.clock).toISOString();
}

export function findRecord(organization: Organization, type: string, id: unknown): StoredRecord | undefined {
  return typeof id === "string" ? organization.sync.records[recordKey(type, id)] : undefined;
}

/** The records of one type, or all of them, least recently changed first. */
export function listRecords(organization: Organization, type?: string): StoredRecord[] {
  const records = [...recordMap(organization).values()];
  return type ? records.filter((record) => record.aggregateType === type) : records;
}

/** Stores the latest state of an aggregate and stamps it anew: devices skip a stamp they have applied. */
export function putRecord(organization: Organization, change: RecordChange): void {
  const { sync } = organization;
  const now = tick(organization);
  sync.sequence += 1;
  // Removing the key first moves it to the end, which keeps the records in sequence order.
  forgetRecord(organization, change.type, change.id);
  const key = recordKey(change.type, change.id);
  sync.records[key] = {
    organizationId: organization.id,
    branchId: change.branchId ?? null,
    aggregateType: change.type,
    aggregateId: change.id,
    eventType: `${change.type}.snapshot`,
    eventVersion: 1,
    payload: change.payload,
    occurredAt: change.occurredAt ?? now,
    lastSyncEventId: `change_${sync.sequence}`,
    updatedAt: now,
    changedAt: now,
    sequence: sync.sequence,
  };
  recordMap(organization).set(key, sync.records[key]);
}

/** Makes devices pull a record again, with a new payload when one is given. */
export function touchRecord(
  organization: Organization,
  record: StoredRecord,
  payload = record.payload,
): void {
  const { aggregateType: type, aggregateId: id, branchId, occurredAt } = record;
  putRecord(organization, { type, id, branchId, occurredAt, payload });
}

export function forgetRecord(organization: Organization, type: string, id: string): void {
  delete organization.sync.records[recordKey(type, id)];
  recordMap(organization).delete(recordKey(type, id));
}
