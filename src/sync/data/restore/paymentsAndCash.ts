/*
 * Writes payments, cash shifts and cash movements from server records into the local tables. A
 * shape pairs a table's columns with the readers that take them from the payload, and a row is
 * admitted against the local copy before it is saved. A movement needs no more than that, whereas
 * a payment also replaces its lines and marks its order, and a shift sets the status of its
 * register. Everything runs in the caller's transaction.
 */
import { textOrNull } from "#src/lib/readers.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { insertRows } from "#src/store/database/sql.ts";
import { readObjects, readText } from "../../rules/payloadFields.ts";
import { linkTo, readChildRows } from "../../rules/restore/childRows.ts";
import {
  type ColumnReaders,
  int,
  optionalNumber,
  optionalText,
  orKept,
  orOccurredAt,
  readColumns,
  required,
  requiredText,
  synced,
  text,
} from "../../rules/restore/columnReaders.ts";
import { isNewerPayment, isNewerShift } from "../../rules/restore/newerState.ts";
import type { MaterializedRecord } from "../../rules/wire.ts";
import { markIfUnreconciled } from "./reconcileOrders.ts";
import {
  admitRow,
  BRANCH_ROW_COLUMNS,
  branchPayload,
  outcomeOf,
  type RestoreOutcome,
  type RowShape,
  rowApplier,
  saveRow,
} from "./restoreRow.ts";

const PAYMENT: RowShape = {
  table: "payments",
  isNewer: isNewerPayment,
  columns: {
    ...BRANCH_ROW_COLUMNS,
    order_id: requiredText,
    method: requiredText,
    status: requiredText,
    created_at: required(orOccurredAt),
    amount: int(0),
    tip_amount: int(0),
    external_reference: optionalText,
    payment_terminal_id: optionalText,
    sync_status: synced,
  },
};

/**
 * A line without a time of its own takes the payment's, which is passed on through the link.
 */
const PAYMENT_LINE_COLUMNS: ColumnReaders = {
  id: requiredText,
  order_line_id: requiredText,
  quantity: int(1),
  amount: int(0),
  created_at: orOccurredAt,
};

/**
 * The three cash figures stay null when absent rather than becoming 0, since a shift not yet
 * counted must differ from one counted at zero.
 */
const CASH_SHIFT: RowShape = {
  table: "cash_shifts",
  isNewer: isNewerShift,
  columns: {
    ...BRANCH_ROW_COLUMNS,
    cash_register_id: requiredText,
    status: requiredText,
    opened_at: required(orOccurredAt),
    opening_amount: int(0),
    expected_cash: optionalNumber,
    counted_cash: optionalNumber,
    difference: optionalNumber,
    closed_at: optionalText,
    note: text(),
    sync_status: synced,
  },
};

/**
 * Register, shift and order are optional, so a movement tied to none of them is still accepted.
 */
const CASH_MOVEMENT: RowShape = {
  table: "cash_movements",
  columns: {
    ...BRANCH_ROW_COLUMNS,
    type: requiredText,
    method: requiredText,
    created_at: required(orOccurredAt),
    cash_register_id: optionalText,
    cash_shift_id: optionalText,
    order_id: optionalText,
    amount: int(0),
    reason: orKept(textOrNull, null),
    sync_status: synced,
  },
};

export const restoreCashMovementRecord = rowApplier(CASH_MOVEMENT, branchPayload);

export async function restorePaymentRecord(
  tx: LocalTransaction,
  record: MaterializedRecord,
): Promise<RestoreOutcome> {
  const payment = await admitRow(tx, PAYMENT, branchPayload(record), record);
  if (!payment) return "skipped";
  await saveRow(tx, PAYMENT, payment);
  // This comes after the save because the check reads the stored payments: an order with tip 0 and
  // a payment with tip 50 gets marked.
  await markIfUnreconciled(tx, payment.values.order_id);
  const link = linkTo(payment.values, "payment_id", readText(payment.values.created_at));
  const lines = readChildRows(PAYMENT_LINE_COLUMNS, readObjects(record.payload.lines), link);
  // An empty or partly unreadable list must not delete the stored spread, as nothing complete
  // would replace it.
  if (lines.isComplete && lines.rows.length > 0) {
    // Two devices may each have approved the payment and spread it over lines; only one spread may count.
    await tx.runAsync("DELETE FROM payment_lines WHERE payment_id = ?", [readText(payment.values.id)]);
  }
  // When nothing was deleted, a line whose id is already stored is overwritten instead of failing
  // the insert.
  await insertRows(tx, "payment_lines", lines.rows, "replace");
  return outcomeOf(lines.isComplete);
}

/** The register follows the local shifts even when the local copy of this one wins. */
export async function restoreCashShiftRecord(
  tx: LocalTransaction,
  record: MaterializedRecord,
): Promise<RestoreOutcome> {
  const shift = branchPayload(record);
  // Checked apart from the admission below, so that an unreadable shift leaves before the register
  // is touched. From here on, a null row means that the local copy stands.
  if (!readColumns(CASH_SHIFT.columns, shift, record)) return "skipped";
  const row = await admitRow(tx, CASH_SHIFT, shift, record);
  // A count made elsewhere may replace this device's automatic close.
  if (row?.local?.counted_cash === null && row.values.counted_cash !== null) row.values.auto_closed = 0;
  if (row) await saveRow(tx, CASH_SHIFT, row);
  // Runs after the save, so the new status counts. One open shift is enough to keep the register
  // open, even if this one has just closed, and a disabled register stays disabled. The id comes
  // from the payload because there may be no admitted row.
  await tx.runAsync(
    `UPDATE cash_registers
     SET status = CASE
       WHEN EXISTS (SELECT 1 FROM cash_shifts WHERE cash_register_id = cash_registers.id AND status = 'open')
       THEN 'open' ELSE 'closed' END
     WHERE id = ? AND status <> 'disabled'`,
    [readText(shift.cashRegisterId)],
  );
  return outcomeOf(row !== null);
}
