import { DEMO } from "#dev/demo/demoRestaurant.ts";
import type { Connection } from "#src/host/database/connection.ts";
import { localDateKey, MINUTE_MS, nowIso, startOfLocalDay } from "#src/lib/dates.ts";

export const SALES_A_DAY = 274;
/** Half a day's. A new restaurant has them too, so that the past is all that tells the two apart. */
export const SALES_TODAY = SALES_A_DAY / 2;

const OPENING_HOUR = 12;
const MINUTES_BETWEEN_SALES = 2;
const ONE_CUSTOMER_EVERY = 3;

const OF_THE_ORDER = "model.order_id = :orderId";
const ITS_PAYMENTS = "(SELECT id FROM payments WHERE order_id = :orderId)";

/** Where the rows that one sale leaves behind are found. */
const ROWS_OF_A_SALE = {
  orders: "model.id = :orderId",
  order_lines: OF_THE_ORDER,
  kitchen_tickets: OF_THE_ORDER,
  payments: OF_THE_ORDER,
  payment_lines: `model.payment_id IN ${ITS_PAYMENTS}`,
  cash_movements: OF_THE_ORDER,
  print_jobs: OF_THE_ORDER,
  audit_events: `model.entity_id IN ${ITS_PAYMENTS}`,
};

const IDS_WITHIN_A_SALE = ["id", "order_id", "order_line_id", "payment_id", "entity_id"];
const COLUMNS_OF_THE_COPY = ["table_id", "customer_id", "cash_shift_id", "folio", "folio_date"];

interface Copy {
  at: string;
  folio: number;
  /** Absent for today's sales, which stay in the shift that is open. */
  pastShiftId?: string;
}

/**
 * Multiplies the one paid sale of a database until it has `sales` of them, going back from today.
 * The copies are thus exactly what the product writes, and a year of them takes seconds.
 */
export function multiplySale(connection: Connection, sales: number): void {
  const orderId = connection.prepare("SELECT id FROM orders WHERE status = 'paid'").pluck().get();
  const copies = planCopies(sales - 1);
  // Nothing here needs to survive a power cut, and the indexes are built much faster in memory.
  connection.exec(`PRAGMA journal_mode = MEMORY; PRAGMA synchronous = OFF; PRAGMA foreign_keys = OFF;
                   PRAGMA cache_size = -500000; PRAGMA temp_store = MEMORY;`);
  connection.transaction(() => {
    storeCopies(connection, copies);
    insertPastShifts(connection);
    for (const [table, ofTheSale] of Object.entries(ROWS_OF_A_SALE)) {
      connection.prepare(copyStatement(connection, table, ofTheSale)).run({ orderId });
    }
  })();
  connection.exec("PRAGMA journal_mode = WAL");
}

/** Oldest first, as they would have been written. */
function planCopies(count: number): Copy[] {
  const now = nowIso();
  // Their folios follow those of the orders that are open.
  const today = Array.from({ length: SALES_TODAY - 1 }, (_, index) => ({ at: now, folio: 100 + index }));
  const past = Array.from({ length: count - today.length }, (_, index) => {
    const day = startOfLocalDay(now, -1 - Math.floor(index / SALES_A_DAY));
    const folio = SALES_A_DAY - (index % SALES_A_DAY);
    const at = new Date(day.setHours(OPENING_HOUR) + folio * MINUTES_BETWEEN_SALES * MINUTE_MS);
    return { at: at.toISOString(), folio, pastShiftId: `shift_${localDateKey(day)}` };
  });
  return [...past.toReversed(), ...today];
}

function storeCopies(connection: Connection, copies: Copy[]): void {
  const idsOf = (sql: string) => connection.prepare(sql).pluck().all();
  const tableIds = idsOf(`SELECT id FROM dining_tables WHERE branch_id = '${DEMO.branchId}'`);
  const customerIds = idsOf("SELECT id FROM customers");
  const [openShiftId] = idsOf("SELECT id FROM cash_shifts WHERE status = 'open'");

  connection.exec(`CREATE TEMP TABLE copy (prefix, at, ${COLUMNS_OF_THE_COPY.join(", ")})`);
  const insert = connection.prepare("INSERT INTO copy VALUES (?, ?, ?, ?, ?, ?, ?)");
  for (const [index, { at, folio, pastShiftId }] of copies.entries()) {
    const prefix = `${String(index).padStart(6, "0")}_`;
    const tableId = tableIds[index % tableIds.length];
    const customerId = index % ONE_CUSTOMER_EVERY === 0 ? customerIds[index % customerIds.length] : null;
    insert.run(prefix, at, tableId, customerId, pastShiftId ?? openShiftId, folio, localDateKey(at));
  }
}

function insertPastShifts(connection: Connection): void {
  connection.exec(`
    INSERT INTO cash_shifts (id, organization_id, branch_id, cash_register_id, status, opening_amount,
      expected_cash, counted_cash, difference, opened_at, closed_at, sync_status)
    SELECT copy.cash_shift_id, model.organization_id, model.branch_id, model.cash_register_id, 'closed',
      model.opening_amount, 0, 0, 0, MIN(copy.at), MAX(copy.at), 'synced'
    FROM copy JOIN cash_shifts model ON model.id <> copy.cash_shift_id
    GROUP BY copy.cash_shift_id`);
}

function copyStatement(connection: Connection, table: string, ofTheSale: string): string {
  const columns = connection.prepare<[string], string>("SELECT name FROM pragma_table_info(?)").pluck();
  return `
    WITH sale AS MATERIALIZED (SELECT * FROM ${table} model WHERE ${ofTheSale})
    INSERT INTO ${table} SELECT ${columns.all(table).map(copiedValue).join(", ")} FROM copy CROSS JOIN sale`;
}

function copiedValue(column: string): string {
  if (IDS_WITHIN_A_SALE.includes(column)) return `copy.prefix || sale.${column}`;
  if (COLUMNS_OF_THE_COPY.includes(column)) return `copy.${column}`;
  if (column.endsWith("_at")) return `iif(sale.${column} IS NULL, NULL, copy.at)`;
  return column === "sync_status" ? "'synced'" : `sale.${column}`;
}
