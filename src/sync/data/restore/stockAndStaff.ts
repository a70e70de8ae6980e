/*
 * Restores inventory movements, staff shifts and staff breaks, one record type to each exported
 * function. A shape names the table and gives a reader for each column, and rowApplier joins it to
 * branchPayload to make the function. The movement shape is exported too, because the snapshot
 * shapes start from it and replace some of its readers.
 */
import {
  either,
  int,
  num,
  optionalText,
  orOccurredAt,
  orUpdatedAt,
  required,
  requiredText,
  requiredTrimmed,
  synced,
  text,
} from "../../rules/restore/columnReaders.ts";
import { BRANCH_ROW_COLUMNS, branchPayload, type RowShape, rowApplier } from "./restoreRow.ts";

/**
 * The snapshot's movement spreads these columns, so one that is added or changed here is also read
 * that way from a snapshot, unless the shape there names it again.
 */
export const INVENTORY_MOVEMENT: RowShape = {
  table: "inventory_movements",
  columns: {
    ...BRANCH_ROW_COLUMNS,
    ingredient_id: requiredText,
    type: requiredText,
    unit: requiredTrimmed,
    created_at: required(orOccurredAt),
    order_id: optionalText,
    order_line_id: optionalText,
    quantity_delta: num(0),
    unit_cost: int(0),
    reason: text("Restaurado desde respaldo"),
    sync_status: synced,
  },
};

const STAFF_SHIFT: RowShape = {
  table: "staff_shifts",
  columns: {
    ...BRANCH_ROW_COLUMNS,
    user_id: requiredText,
    clock_in_at: required(orOccurredAt),
    status: either("closed", "open"),
    clock_out_at: optionalText,
    opened_by_user_id: optionalText,
    closed_by_user_id: optionalText,
    notes: text(),
    created_at: orOccurredAt,
    updated_at: orUpdatedAt,
    sync_status: synced,
  },
};

const STAFF_BREAK: RowShape = {
  table: "staff_breaks",
  columns: {
    ...BRANCH_ROW_COLUMNS,
    staff_shift_id: requiredText,
    user_id: requiredText,
    started_at: required(orOccurredAt),
    ended_at: optionalText,
    reason: text(),
    created_at: orOccurredAt,
    updated_at: orUpdatedAt,
    sync_status: synced,
  },
};

export const restoreInventoryMovementRecord = rowApplier(INVENTORY_MOVEMENT, branchPayload);
export const restoreStaffShiftRecord = rowApplier(STAFF_SHIFT, branchPayload);
export const restoreStaffBreakRecord = rowApplier(STAFF_BREAK, branchPayload);
