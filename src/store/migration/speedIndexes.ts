/*
 * Builds the SQL script of indexes that the migration runs once the tables and columns are there.
 * Many are partial indexes, which hold only the rows that meet their WHERE, so finished history
 * takes no room in them. SQLite uses such an index only if the query's own conditions imply that
 * WHERE. For this reason the status conditions are imported and the public order expressions are
 * exported, so that an index and its query can share one text. The statements use IF NOT EXISTS,
 * which makes repeated runs harmless to indexes already present.
 */
import { IS_IN_KITCHEN, IS_OPEN_ORDER } from "../database/statusSql.ts";
import { PUSHED_TABLES } from "../rules/aggregateTypes.ts";

/**
 * The table must have its sync_status column before this runs. A row leaves the index once its
 * status is neither pending nor error, so the index stays as small as the backlog. The text starts
 * with a line break and ends with a semicolon, which lets the results be joined without a
 * separator.
 */
const unsyncedRowsIndex = (table: string) => `
CREATE INDEX IF NOT EXISTS idx_${table}_unsynced ON ${table} (sync_status)
  WHERE sync_status IN ('pending', 'error');`;

/** A query is served by an index on an expression only when it repeats the expression exactly. */
export function publicOrderMarkerSql(column: "note" | "notes") {
  // This text becomes part of the index definitions. Changing it makes queries differ from the
  // indexes already stored, which then need new names, and notes written with the old text are no
  // longer found. It stands between single quotes in the SQL, so it can't contain one unescaped.
  const marker = "Pedido publico:";
  // instr counts from 1 and gives 0 when the marker is absent and NULL for a NULL column, so
  // neither case passes the test for more than 0. For the note "Hola Pedido publico: A12" the
  // position is 6 and the marker has 15 characters. The text is then read from 21, and ltrim
  // removes the space, leaving "A12". The characters 32, 9, 10 and 13 are space, tab, line feed
  // and carriage return. The search is case-sensitive.
  const position = `instr(${column}, '${marker}')`;
  return {
    isMarked: `${position} > 0`,
    textAfterMarker: `ltrim(substr(${column}, ${position} + ${marker.length}), char(32, 9, 10, 13))`,
  };
}

/**
 * The index name contains the table but not the column, so a table can have only one such index: a
 * second one would be skipped by IF NOT EXISTS.
 */
function publicOrderIndex(table: string, column: "note" | "notes"): string {
  // A lookup has to repeat both parts, the marker condition to qualify for the partial index and
  // the text expression to search by its key.
  const { isMarked, textAfterMarker } = publicOrderMarkerSql(column);
  return `CREATE INDEX IF NOT EXISTS idx_${table}_public_order ON ${table} (${textAfterMarker}) WHERE ${isMarked};`;
}

/**
 * Indexes that are no part of the stored format and exist only to keep a query from growing with the
 * restaurant's history. Add one here with a line on what it serves. An existing database keeps an index
 * by its name, so a changed definition needs a new name.
 */
export const SPEED_INDEXES = `
-- The migration's backfills, which run at every online sign-in. These hold only rows still to be filled.
CREATE INDEX IF NOT EXISTS idx_order_lines_without_area ON order_lines (branch_id)
  WHERE requires_preparation = 1 AND preparation_area_id IS NULL;
CREATE INDEX IF NOT EXISTS idx_order_lines_without_names ON order_lines (order_id)
  WHERE min(coalesce(kitchen_name, ''), coalesce(customer_name, '')) = '';

-- The orders that a finished pull has yet to check.
CREATE INDEX IF NOT EXISTS idx_orders_unreconciled ON orders (unreconciled) WHERE unreconciled = 1;

-- The next folio of a business day.
CREATE INDEX IF NOT EXISTS idx_orders_folio ON orders (branch_id, folio_date, folio);

-- An order's tickets, when it is served, corrected, merged or paid.
CREATE INDEX IF NOT EXISTS idx_kitchen_tickets_order ON kitchen_tickets (order_id);

-- The floor and the day close, past the delivery platforms' orders: being prepaid, they stay open for ever.
CREATE INDEX IF NOT EXISTS idx_orders_own_open ON orders (branch_id)
  WHERE status ${IS_OPEN_ORDER} AND COALESCE(source, '') NOT IN ('uber', 'rappi');
CREATE INDEX IF NOT EXISTS idx_orders_open_at_table ON orders (branch_id, status, table_id)
  WHERE table_id IS NOT NULL AND status ${IS_OPEN_ORDER};
CREATE INDEX IF NOT EXISTS idx_kitchen_tickets_unserved ON kitchen_tickets (order_id)
  WHERE status NOT IN ('served', 'cancelled');

-- The kitchen display: what is being cooked, and the last served tickets of a branch or of some areas.
CREATE INDEX IF NOT EXISTS idx_order_lines_in_kitchen ON order_lines (order_id)
  WHERE status ${IS_IN_KITCHEN};
CREATE INDEX IF NOT EXISTS idx_kitchen_tickets_served
  ON kitchen_tickets (branch_id, status, COALESCE(served_at, created_at));
CREATE INDEX IF NOT EXISTS idx_kitchen_tickets_served_by_area
  ON kitchen_tickets (branch_id, status, preparation_area_id, COALESCE(served_at, created_at));

-- The cash gate of every payment, and the shifts of the cash screen and of one day.
CREATE INDEX IF NOT EXISTS idx_cash_shifts_open ON cash_shifts (opened_at) WHERE status = 'open';
CREATE INDEX IF NOT EXISTS idx_cash_shifts_opened ON cash_shifts (opened_at);

-- What a shift close and a day close look for: unconfirmed terminal payments and lines never served.
CREATE INDEX IF NOT EXISTS idx_payments_unconfirmed ON payments (branch_id, created_at)
  WHERE status = 'pending_integrated';
CREATE INDEX IF NOT EXISTS idx_order_lines_unserved ON order_lines (order_id)
  WHERE status NOT IN ('served', 'cancelled');

-- What annulling a payment gives back: its order's points and its gift card's balance.
CREATE INDEX IF NOT EXISTS idx_loyalty_ledger_order ON loyalty_ledger (order_id);
CREATE INDEX IF NOT EXISTS idx_gift_card_movements_payment ON gift_card_movements (payment_id);

-- The outbox and the sync status, which look every few seconds for rows that wait to be pushed.
${Object.values(PUSHED_TABLES).map(unsyncedRowsIndex).join("")}

-- The newest rows of the two histories that grow with every sale, for the workspace snapshot.
CREATE INDEX IF NOT EXISTS idx_inventory_movements_created ON inventory_movements (created_at);
CREATE INDEX IF NOT EXISTS idx_loyalty_ledger_created ON loyalty_ledger (created_at);

-- The local order that an online order has already become.
${publicOrderIndex("orders", "note")}
${publicOrderIndex("order_delivery_details", "notes")}

-- The customers' visits and spending, for their segments, read without touching an order's row.
CREATE INDEX IF NOT EXISTS idx_orders_paid_by_customer ON orders (customer_id, total, closed_at)
  WHERE status = 'paid' AND customer_id IS NOT NULL;

-- The reports, which read a day or a week of each history.
CREATE INDEX IF NOT EXISTS idx_payments_created ON payments (created_at);
CREATE INDEX IF NOT EXISTS idx_orders_closed ON orders (closed_at) WHERE closed_at IS NOT NULL;
CREATE INDEX IF NOT EXISTS idx_orders_deliveries_opened ON orders (opened_at) WHERE service_type = 'delivery';
CREATE INDEX IF NOT EXISTS idx_order_adjustments_created ON order_adjustments (created_at);
CREATE INDEX IF NOT EXISTS idx_kitchen_tickets_created ON kitchen_tickets (created_at);
CREATE INDEX IF NOT EXISTS idx_print_jobs_created ON print_jobs (created_at);
CREATE INDEX IF NOT EXISTS idx_cash_shifts_closed ON cash_shifts (closed_at);

-- The print queue: the jobs still waiting, oldest first, and an order's jobs when it is merged or invoiced.
CREATE INDEX IF NOT EXISTS idx_print_jobs_waiting ON print_jobs (created_at)
  WHERE status IN ('pending', 'retrying');
CREATE INDEX IF NOT EXISTS idx_print_jobs_order ON print_jobs (order_id);
`;
