/*
 * Completes order and payment payloads with the rows that hang on them, nested as arrays. A
 * `ChildList` describes one kind of child; `loadChildren` turns it into one statement for all
 * parents and returns a lookup from a parent to its children. Orders need two levels, so their
 * lines are read before what hangs on those lines. Nothing is written, and the payloads passed in
 * stay unchanged.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { IN_LIST, sqlList } from "#src/store/database/sql.ts";
import { readText, toPayload, toPayloadKey } from "../../rules/payloadFields.ts";
import type { SyncPayload } from "../../rules/wire.ts";

/**
 * All three members are pasted into the SQL as text, so they must be constants and not input.
 * `columns` leaves out `id`, the organization, the branch and the parent key, which `loadChildren`
 * adds.
 */
type ChildList = { table: string; parentKey: string; columns: string };

const LINES: ChildList = {
  table: "order_lines",
  parentKey: "order_id",
  columns: `menu_item_id, name, kitchen_name, customer_name, quantity, unit_price, tax_rate_bps, station,
    requires_preparation, preparation_area_id, preparation_area_name,
    COALESCE(show_on_sales_ticket, 1) AS show_on_sales_ticket, course, expected_prep_minutes, status, notes,
    created_at, sent_at, fired_at, ready_at, served_at, COALESCE(revision, 0) AS revision`,
};

const MODIFIERS: ChildList = {
  table: "order_line_modifiers",
  parentKey: "order_line_id",
  columns: "modifier_group_id, modifier_id, group_name, name, price_delta, created_at",
};

/** The server is told what was chosen, and multiplies it by what each choice brings. */
const COMBO_PARTS: ChildList = {
  table: "order_line_combo_components",
  parentKey: "order_line_id",
  columns: `combo_group_id, combo_option_id, menu_item_id, group_name, name, kitchen_name, customer_name,
    MAX(1, quantity / included_quantity) AS quantity, included_quantity, extra_price, created_at`,
};

const ADJUSTMENTS: ChildList = {
  table: "order_adjustments",
  parentKey: "order_id",
  columns: "order_line_id, type, amount, reason, created_at, sync_status",
};

const PAYMENT_LINES: ChildList = {
  table: "payment_lines",
  parentKey: "payment_id",
  columns: "order_line_id, quantity, amount, created_at",
};

export async function withOrderChildren(orders: SyncPayload[], db: SqlHandle): Promise<SyncPayload[]> {
  const linesOf = await loadChildren(db, LINES, orders);
  const lines = orders.flatMap(linesOf);
  const modifiersOf = await loadChildren(db, MODIFIERS, lines);
  const comboPartsOf = await loadChildren(db, COMBO_PARTS, lines);
  const adjustmentsOf = await loadChildren(db, ADJUSTMENTS, orders);
  return orders.map((order) => ({
    ...withoutEmptyMergeTarget(order),
    lines: linesOf(order).map((line) => ({
      ...line,
      modifiers: modifiersOf(line),
      comboComponents: comboPartsOf(line),
    })),
    adjustments: adjustmentsOf(order),
  }));
}

export async function withPaymentLines(payments: SyncPayload[], db: SqlHandle): Promise<SyncPayload[]> {
  const linesOf = await loadChildren(db, PAYMENT_LINES, payments);
  return payments.map((payment) => ({ ...payment, lines: linesOf(payment) }));
}

/**
 * A null or absent target removes the member itself instead of sending a null; an order that was
 * merged is returned as it came.
 */
function withoutEmptyMergeTarget(order: SyncPayload): SyncPayload {
  const { mergedIntoOrderId, ...unmerged } = order;
  return mergedIntoOrderId ? order : unmerged;
}

/** Reads the children of all parents at once. `rowid` settles ties: a list in another order is another key. */
async function loadChildren(db: SqlHandle, list: ChildList, parents: SyncPayload[]) {
  const rows = await db.getAllAsync<SyncPayload>(
    `SELECT id, organization_id, branch_id, ${list.parentKey}, ${list.columns} FROM ${list.table}
     WHERE ${list.parentKey} ${IN_LIST} ORDER BY created_at, rowid`,
    sqlList(parents.map((parent) => readText(parent.id))),
  );
  // The rows are grouped after `toPayload` has renamed their columns, so the key must be renamed
  // too: `order_id` is found under `orderId`. With the raw name no parent would find its children.
  const parentMember = toPayloadKey(list.parentKey);
  // Grouping keeps the row order, so the statement's sorting holds within each parent.
  const byParent = Map.groupBy(rows.map(toPayload), (child) => child[parentMember]);
  return (parent: SyncPayload): SyncPayload[] => byParent.get(parent.id) ?? [];
}
