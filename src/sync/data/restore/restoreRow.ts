import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { insertRow } from "#src/store/database/sql.ts";
import { readText } from "../../rules/payloadFields.ts";
import {
  type ColumnReaders,
  type FallbackInstants,
  type ReadRow,
  type RowValues,
  readColumns,
  requiredText,
} from "../../rules/restore/columnReaders.ts";
import type { IsNewer } from "../../rules/restore/newerState.ts";
import type { MaterializedRecord, SyncPayload } from "../../rules/wire.ts";

/** `skipped`: not taken over in full, so the record gets no marker and is applied again when it returns. */
export type RestoreOutcome = "applied" | "skipped";

export type RecordApplier = (tx: LocalTransaction, record: MaterializedRecord) => Promise<RestoreOutcome>;

/** How payloads become rows of one table. Table and column names are ours, never the payload's. */
export type RowShape = {
  table: string;
  /** The primary key, when it is not `id`. */
  key?: string;
  columns: ColumnReaders;
  /** SQL that holds for a local row which only stands in until the server sends any row of this table. */
  placeholder?: string;
  /** A local row that is newer than the record stays, and is pushed again. */
  isNewer?: IsNewer;
};

export const ORGANIZATION_ROW_COLUMNS: ColumnReaders = { id: requiredText, organization_id: requiredText };
export const BRANCH_ROW_COLUMNS: ColumnReaders = { ...ORGANIZATION_ROW_COLUMNS, branch_id: requiredText };

/** A row read from a payload, beside the local row that it is about to overwrite. */
export type IncomingRow = ReadRow & { local: RowValues | null };

export async function restoreRow(
  tx: LocalTransaction,
  shape: RowShape,
  source: SyncPayload,
  instants: FallbackInstants,
): Promise<RestoreOutcome> {
  if (shape.placeholder && readColumns(shape.columns, source, instants)) {
    await tx.runAsync(`DELETE FROM ${shape.table} WHERE ${shape.placeholder}`);
  }
  const row = await admitRow(tx, shape, source, instants);
  if (!row) return "skipped";
  await saveRow(tx, shape, row);
  return "applied";
}

/** Null when the payload is refused, or when the local row holds a change that the server has yet to see. */
export async function admitRow(
  tx: LocalTransaction,
  shape: RowShape,
  source: SyncPayload,
  instants: FallbackInstants,
): Promise<IncomingRow | null> {
  const row = await readIncomingRow(tx, shape, source, instants);
  if (!row || hasUnsyncedLocalRow(row.local)) return null;
  const keepsLocal = row.local && shape.isNewer?.(row.local, row.values);
  return keepsLocal ? { ...row, values: { ...row.local, sync_status: "pending" } } : row;
}

/** Null when the payload is refused. */
export async function readIncomingRow(
  tx: LocalTransaction,
  { table, columns, key = "id" }: RowShape,
  source: SyncPayload,
  instants: FallbackInstants,
): Promise<IncomingRow | null> {
  const row = readColumns(columns, source, instants);
  if (!row) return null;
  const local = await tx.getFirstAsync<RowValues>(`SELECT * FROM ${table} WHERE ${key} = ?`, [
    row.values[key] ?? null,
  ]);
  return { ...row, local };
}

function hasUnsyncedLocalRow(local: RowValues | null): boolean {
  return local?.sync_status !== undefined && local.sync_status !== "synced";
}

/**
 * An existing row keeps the columns that the shape does not list. A row of another id that clashes on a
 * uniqueness rule is replaced: that is what keeps two devices from deducting the same stock twice.
 */
export async function saveRow(tx: LocalTransaction, shape: RowShape, row: IncomingRow): Promise<void> {
  const { local, values, whenNew } = row;
  if (!local) {
    await insertRow(tx, shape.table, { ...whenNew, ...values }, "replace");
    return;
  }
  if (Object.entries(values).every(([column, value]) => local[column] === value)) return;
  const key = shape.key ?? "id";
  const assignments = Object.keys(values).map((column) => `${column} = ?`);
  await tx.runAsync(`UPDATE OR REPLACE ${shape.table} SET ${assignments.join(", ")} WHERE ${key} = ?`, [
    ...Object.values(values),
    local[key] ?? null,
  ]);
}

export async function holdsRow(tx: LocalTransaction, table: string, id: unknown): Promise<boolean> {
  return (await tx.getFirstAsync(`SELECT 1 FROM ${table} WHERE id = ?`, [readText(id)])) !== null;
}

/** The area when this device holds it, else the fallback; null for no area at all. */
export async function resolveKnownPreparationArea<Fallback>(
  tx: LocalTransaction,
  areaId: string | null,
  fallback: Fallback,
): Promise<string | null | Fallback> {
  if (!areaId) return null;
  return (await holdsRow(tx, "preparation_areas", areaId)) ? areaId : fallback;
}

/** The payload with its id and organization, which the envelope supplies. */
export function identifiedPayload(record: MaterializedRecord): SyncPayload {
  const id = readText(record.payload.id, record.aggregateId);
  return { ...record.payload, id, organizationId: record.organizationId };
}

/** As `identifiedPayload`, and with the envelope's branch when the payload names none. */
export function branchPayload(record: MaterializedRecord): SyncPayload {
  return { ...identifiedPayload(record), branchId: readText(record.payload.branchId, record.branchId ?? "") };
}

/** The applier of a type whose record is exactly one row. */
export function rowApplier(
  shape: RowShape,
  toSource: (record: MaterializedRecord) => SyncPayload,
): RecordApplier {
  return (tx, record) => restoreRow(tx, shape, toSource(record), record);
}

export function outcomeOf(isComplete: boolean): RestoreOutcome {
  return isComplete ? "applied" : "skipped";
}

/** Whatever refers to the row stays: references are not enforced inside a transaction. */
export async function deleteRow(tx: LocalTransaction, table: string, id: unknown): Promise<RestoreOutcome> {
  if (!readText(id)) return "skipped";
  await tx.runAsync(`DELETE FROM ${table} WHERE id = ?`, [readText(id)]);
  return "applied";
}
