/*
 * Applies pulled branch, room and dining table records to the local floor plan tables. Each
 * RowShape maps a payload to columns. Branches and tables go through admitRow and then saveRow, so
 * that a step can fit in between, while an active room goes straight to restoreRow and an inactive
 * one is deleted.
 */
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { invalidateLocalMigrationCache } from "#src/store/migration/migrationCache.ts";
import { readOptionalNumber, readText } from "../../rules/payloadFields.ts";
import { jsonNumber } from "../../rules/restore/backOfficeColumns.ts";
import { orKept, readColumns, requiredText, text } from "../../rules/restore/columnReaders.ts";
import type { MaterializedRecord } from "../../rules/wire.ts";
import {
  admitRow,
  deleteRow,
  identifiedPayload,
  type RestoreOutcome,
  type RowShape,
  restoreRow,
  saveRow,
} from "./restoreRow.ts";

const TABLE_SHAPES = ["square", "rect", "round"];

/**
 * The value sits under whenNew, so it serves a row that this device does not have yet and leaves
 * the organization of a stored one alone. Rooms read theirs as a plain column instead.
 */
const firstOrganization = (value: unknown) => ({ whenNew: readText(value) });

const BRANCH: RowShape = {
  table: "branches",
  columns: {
    id: requiredText,
    organization_id: firstOrganization,
    name: requiredText,
    address: text(),
    timezone: text("America/Mexico_City"),
    created_at: (_, instants) => ({ whenNew: instants.occurredAt }),
  },
};

const ROOM: RowShape = {
  table: "rooms",
  columns: {
    id: requiredText,
    organization_id: text(),
    branch_id: requiredText,
    name: requiredText,
    sort_order: jsonNumber(0),
  },
};

const DINING_TABLE: RowShape = {
  table: "dining_tables",
  columns: {
    id: requiredText,
    organization_id: firstOrganization,
    branch_id: requiredText,
    room_id: requiredText,
    number: requiredText,
    seats: jsonNumber(4),
    status: text("free"),
    layout_x: orKept(readOptionalNumber, null),
    layout_y: orKept(readOptionalNumber, null),
    shape: orKept((value) => TABLE_SHAPES.find((shape) => shape === value) ?? null, null),
  },
};

export async function restoreBranchRecord(
  tx: LocalTransaction,
  record: MaterializedRecord,
): Promise<RestoreOutcome> {
  const branch = await admitRow(tx, BRANCH, identifiedPayload(record), record);
  if (!branch) return "skipped";
  await saveRow(tx, BRANCH, branch);
  // The migration is what gives every branch its default preparation area.
  if (!branch.local) invalidateLocalMigrationCache();
  return "applied";
}

export async function restoreRoomRecord(
  tx: LocalTransaction,
  record: MaterializedRecord,
): Promise<RestoreOutcome> {
  const room = identifiedPayload(record);
  // Only an explicit false removes the room. A record that leaves the flag out is restored like an
  // active one.
  if (room.active !== false) return restoreRow(tx, ROOM, room, record);
  // The columns are read here only as a check: a removal that lacks a required one, such as the
  // branch, is skipped and deletes nothing.
  return readColumns(ROOM.columns, room, record) ? deleteRow(tx, ROOM.table, room.id) : "skipped";
}

export async function restoreDiningTableRecord(
  tx: LocalTransaction,
  record: MaterializedRecord,
): Promise<RestoreOutcome> {
  const table = await admitRow(tx, DINING_TABLE, identifiedPayload(record), record);
  if (!table) return "skipped";
  const { layout_x, layout_y, shape, ...withoutLayout } = table.values;
  // A layout moved here and not yet pushed must survive the pull, so position and shape are left
  // out of the write. Seats, status and the other columns still follow the record.
  const hasUnsentLayout = table.local?.layout_sync_pending === 1;
  await saveRow(tx, DINING_TABLE, hasUnsentLayout ? { ...table, values: withoutLayout } : table);
  return "applied";
}
