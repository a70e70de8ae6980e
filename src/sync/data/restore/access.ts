/*
 * Writes pulled users, device settings and device status into the local database. Users and
 * settings go through `restoreRow`, guided by a shape that names the table and gives a reader for
 * each column. A device status takes a shorter path: it is matched against this device's own
 * settings and changes a single column with a direct update.
 */
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { loadLocalDeviceSettings } from "#src/store/workspace/deviceSettings.ts";
import { readText } from "../../rules/payloadFields.ts";
import {
  type ColumnReaders,
  either,
  type FallbackInstants,
  flag,
  optionalText,
  orUpdatedAt,
  requiredText,
  requiredTrimmed,
  text,
} from "../../rules/restore/columnReaders.ts";
import type { MaterializedRecord, SyncPayload } from "../../rules/wire.ts";
import {
  identifiedPayload,
  ORGANIZATION_ROW_COLUMNS,
  type RestoreOutcome,
  type RowShape,
  restoreRow,
} from "./restoreRow.ts";

/**
 * Shared by both shapes, so that users and devices are blocked by the same three columns.
 */
const BLOCKING_COLUMNS: ColumnReaders = {
  status: either("disabled", "active"),
  blocked_at: optionalText,
  blocked_reason: text(),
};

const USER: RowShape = {
  table: "users",
  columns: {
    ...ORGANIZATION_ROW_COLUMNS,
    ...BLOCKING_COLUMNS,
    display_name: requiredTrimmed,
    role: requiredText,
    pin_enabled: flag(false),
    // Given as `whenNew` rather than as a plain value, with the record's update time as the
    // fallback.
    created_at: (value, instants) => ({ whenNew: readText(value, instants.updatedAt) }),
  },
};

const DEVICE_SETTINGS: RowShape = {
  table: "device_settings",
  columns: {
    ...ORGANIZATION_ROW_COLUMNS,
    ...BLOCKING_COLUMNS,
    device_id: optionalText,
    branch_id: optionalText,
    name: text("Tolmar"),
    type: text("terminal"),
    platform: text("unknown"),
    updated_at: orUpdatedAt,
  },
};

export function restoreUserRow(tx: LocalTransaction, row: SyncPayload, instants: FallbackInstants) {
  return restoreRow(tx, USER, row, instants);
}

export function restoreDeviceSettingsRow(tx: LocalTransaction, row: SyncPayload, instants: FallbackInstants) {
  return restoreRow(tx, DEVICE_SETTINGS, row, instants);
}

/**
 * The record serves twice: as the source of the payload and as the holder of the fallback times.
 */
export function restoreUserRecord(tx: LocalTransaction, record: MaterializedRecord) {
  return restoreUserRow(tx, identifiedPayload(record), record);
}

/** Takes over whether this device may operate. The records of other devices are not stored. */
export async function restoreDeviceStatusRecord(
  tx: LocalTransaction,
  { payload, aggregateId }: MaterializedRecord,
): Promise<RestoreOutcome> {
  // The payload's `deviceId` goes first, then its `id`, then the record's own id. With none of
  // them, or before this device has settings, the record is skipped.
  const deviceId = readText(payload.deviceId) || readText(payload.id, aggregateId);
  const thisDevice = await loadLocalDeviceSettings(tx);
  if (!deviceId || thisDevice?.id !== deviceId) return "skipped";
  // Any status other than "disabled" counts as active, an absent one included.
  const status = payload.status === "disabled" ? "disabled" : "active";
  // The last condition spares a row that already has this status from a write; the outcome is
  // "applied" all the same.
  await tx.runAsync("UPDATE device_settings SET status = ? WHERE device_id = ? AND status <> ?", [
    status,
    deviceId,
    status,
  ]);
  return "applied";
}
