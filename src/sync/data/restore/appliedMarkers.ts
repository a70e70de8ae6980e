import { chunk } from "#src/lib/chunk.ts";
import { nowIso } from "#src/lib/dates.ts";
import type { LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { IN_LIST, insertRows, sqlList } from "#src/store/database/sql.ts";
import { OPEN_ORDER_STATUSES } from "#src/store/rules/orderVocabulary.ts";
import { parseObject } from "../../rules/payloadFields.ts";
import type { MaterializedRecord, SyncPayload } from "../../rules/wire.ts";

const APPLIED_MARKER_LOOKUP_SIZE = 500;

/** From a device's question for changes to the arrival of its own push. */
const CROSSING_MS = 3_000;

/** Credentials are never marked: applying them again is what keeps them fresh. */
export function isMarkableRecord(record: MaterializedRecord): boolean {
  return (
    record.lastSyncEventId !== "" && record.aggregateId !== "" && record.aggregateType !== "user_credential"
  );
}

/** What this device pushed since then may have crossed a record that reached the server `age` ago. */
export function crossingSince(age = 0): string {
  return new Date(Date.now() - age - CROSSING_MS).toISOString();
}

/** The records that this device has not applied in exactly this version; all of them if it cannot tell. */
export async function dropAppliedRecords(
  db: SqlHandle,
  records: MaterializedRecord[],
): Promise<MaterializedRecord[]> {
  const markers = await loadAppliedRecordMarkers(db, records.filter(isMarkableRecord)).catch(
    () => new Map<string, string>(),
  );
  const isApplied = (record: MaterializedRecord) =>
    isMarkableRecord(record) &&
    markers.get(`${record.aggregateType}:${record.aggregateId}`) === markerOf(record);
  return records.filter((record) => !isApplied(record));
}

export async function writeAppliedRecordMarkers(
  tx: LocalTransaction,
  records: MaterializedRecord[],
): Promise<void> {
  const markers = records.map((record) => ({
    aggregate_type: record.aggregateType,
    aggregate_id: record.aggregateId,
    last_sync_event_id: markerOf(record),
    applied_at: nowIso(),
    payload_json: isOpenOrder(record) ? JSON.stringify(record.payload) : null,
  }));
  await insertRows(tx, "sync_applied_records", markers, "replace");
}

/**
 * The open ones among these orders as the server last had them, by what this device has pulled, or pushed and seen
 * accepted. A copy that reached the server within seconds of that may have been on its way before: it did so `age` ago.
 * An earlier version's marker has neither copy nor date, and hides this device's own last push while nothing waits here.
 */
export async function loadSharedOrders(
  db: SqlHandle,
  orderIds: Iterable<string>,
  age?: number,
): Promise<SyncPayload[]> {
  const rows = await db.getAllAsync<{ id: string; payload_json: string | null }>(
    `SELECT id, payload_json, MAX(at) FROM (
       SELECT aggregate_id AS id, payload_json, COALESCE(applied_at, (
         SELECT '~' FROM orders WHERE id = aggregate_id AND sync_status = 'synced'
       )) AS at FROM sync_applied_records
       WHERE aggregate_type = 'order' AND aggregate_id ${IN_LIST}
       UNION ALL SELECT aggregate_id, payload_json, synced_at FROM sync_outbox
       WHERE aggregate_type = 'order' AND aggregate_id ${IN_LIST} AND status = 'synced' AND synced_at < ?
     ) GROUP BY id`,
    [sqlList(orderIds), sqlList(orderIds), crossingSince(age)],
  );
  return rows.flatMap(({ id, payload_json }) => (payload_json ? [{ ...parseObject(payload_json), id }] : []));
}

function isOpenOrder({ aggregateType, payload }: MaterializedRecord): boolean {
  return aggregateType === "order" && OPEN_ORDER_STATUSES.some((status) => status === payload.status);
}

export async function loadAppliedRecordMarkers(
  db: SqlHandle,
  records: Pick<MaterializedRecord, "aggregateType" | "aggregateId">[],
): Promise<Map<string, string>> {
  const markers = new Map<string, string>();
  for (const [type, ofType] of Map.groupBy(records, (record) => record.aggregateType)) {
    const ids = ofType.map((record) => record.aggregateId);
    for (const someIds of chunk(ids, APPLIED_MARKER_LOOKUP_SIZE)) {
      const rows = await db.getAllAsync<{ aggregate_id: string; last_sync_event_id: string }>(
        `SELECT aggregate_id, last_sync_event_id FROM sync_applied_records
         WHERE aggregate_type = ? AND aggregate_id ${IN_LIST}`,
        [type, sqlList(someIds)],
      );
      for (const row of rows) markers.set(`${type}:${row.aggregate_id}`, row.last_sync_event_id);
    }
  }
  return markers;
}

function markerOf(record: MaterializedRecord): string {
  return `${record.lastSyncEventId}|${record.updatedAt}`;
}
