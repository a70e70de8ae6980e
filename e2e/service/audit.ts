/*
 * Checks a device's database against the ledger, which records what was attempted and what a
 * screen confirmed. Something confirmed must be stored, while something merely attempted may be
 * stored or missing; anything beyond that is an error. The bill check needs only the database,
 * since its sums must agree among themselves. The printing check also reads the printed papers and
 * moves the page to the printers' screen.
 */
import { expect } from "@playwright/test";
import type { VirtualPrinter } from "#dev/printer/virtualPrinter.ts";
import { withoutAccents } from "#src/lib/text.ts";
import { openModule, press } from "../drivers/backoffice.ts";
import type { Device } from "../support/device.ts";
import { type Ledger, type PaymentEntry, STAGES, type Stage } from "./ledger.ts";

type Line = { table: string; product: string; quantity: number; status: Stage; sentAt: string };

/**
 * Can follow any table that has an `order_id`. The joins are inner, so rows without an order or a
 * table drop out.
 */
const OF_TABLE = "JOIN orders ON orders.id = order_id JOIN dining_tables ON dining_tables.id = table_id";

function loadLines(device: Device, condition = "TRUE"): Promise<Line[]> {
  return device.sql<Line>(
    `SELECT number AS "table", name AS product, quantity, line.status, line.sent_at AS sentAt
     FROM order_lines line ${OF_TABLE} WHERE ${condition}`,
  );
}

/** Every dish that a screen showed is there once, as far along as it was shown, and no other dish. */
export async function expectConfirmedDishes(device: Device, ledger: Ledger): Promise<void> {
  const lines = await loadLines(device);
  const isLineOf = (dish: Pick<Line, "table" | "product">) => (line: Pick<Line, "table" | "product">) =>
    line.table === dish.table && line.product === dish.product;
  // Lines that nobody ordered come first; the loop below then starts from the ledger and finds
  // missing or doubled ones.
  expect(lines.filter((line) => !ledger.dishes.some(isLineOf(line)))).toEqual([]);

  for (const dish of ledger.dishes) {
    const name = `${dish.product} at table ${dish.table}`;
    const [line, ...doubles] = lines.filter(isLineOf(dish));
    expect(doubles, `doubles of ${name}`).toEqual([]);
    // A missing line counts as 0 units, which is allowed as long as the dish was never confirmed.
    expect(line?.quantity ?? 0, `units of ${name}`).toBeLessThanOrEqual(dish.quantity);
    if (!dish.confirmed) continue;
    // The line may have moved on since it was shown: for a dish confirmed as `ready`, that stage
    // and those after it in STAGES pass. A missing line gives undefined and fails.
    expect(STAGES.slice(STAGES.indexOf(dish.confirmed)), `${name}, shown as ${dish.confirmed}`).toContain(
      line?.status,
    );
    // The exact number is required only if the ledger has one above 0; otherwise the ceiling above
    // is all that holds.
    if (dish.units > 0) expect(line?.quantity, `units of ${name}`).toBe(dish.units);
  }
}

/** Every confirmed payment is there, and none that nobody made. */
export async function expectConfirmedPayments(device: Device, ledger: Ledger): Promise<void> {
  type Payment = Omit<PaymentEntry, "isConfirmed">;
  const describe = ({ table, method, amount }: Payment) => `table ${table}, ${method}, ${amount}`;
  const rows = await device.sql<Payment>(
    `SELECT number AS "table", method, amount FROM payments ${OF_TABLE}`,
  );
  const stored = rows.map(describe);
  const confirmed = ledger.payments.filter(({ isConfirmed }) => isConfirmed).map(describe);
  // Lost payments are sought among the confirmed ones, doubled ones against all attempts. With A
  // confirmed and B only tried, storing A or A and B passes, but A twice reports A as doubled.
  const [lost, doubled] = [surplus(confirmed, stored), surplus(stored, ledger.payments.map(describe))];
  expect({ lost, doubled }, "payments").toEqual({ lost: [], doubled: [] });
}

/**
 * Each match uses up one entry of the copy, so repeats count: `["a", "a"]` against `["a"]` leaves
 * one `"a"`. `splice` returns an array, which is truthy, so its negation drops the matched item.
 */
function surplus(items: string[], others: string[]): string[] {
  const unmatched = [...others];
  return items.filter((item) => !unmatched.includes(item) || !unmatched.splice(unmatched.indexOf(item), 1));
}

/** Each bill is closed, and was paid exactly what its dishes and tips come to, into the shift. */
export async function expectEveryBillPaidOnce(device: Device): Promise<void> {
  // Separate subqueries keep the sums apart; joining lines and payments in one query would
  // multiply the rows. COALESCE gives 0 where an order has none.
  const sum = (what: string, table: string) =>
    `(SELECT COALESCE(SUM(${what}), 0) FROM ${table} WHERE order_id = orders.id)`;
  const bills = await device.sql(
    `SELECT id, status, total, ${sum("amount", "payments")} AS paid, ${sum("amount", "cash_movements")} AS booked,
       ${sum("quantity * unit_price", "order_lines")} + ${sum("tip_amount", "payments")} AS owed
     FROM orders`,
  );
  for (const { id, owed, ...bill } of bills) {
    expect(bill, `bill ${id}`).toEqual({ status: "paid", total: owed, paid: owed, booked: owed });
  }
}

/** A dish that is on no paper has a job that isn't `printed`, and the printers' screen lists all such jobs. */
export async function expectDishesPrintedOrListed(device: Device, printer: VirtualPrinter): Promise<void> {
  const papers = await printer.texts();
  const unprinted = await device.sql<{ table: string; sentAt: string; printer: string }>(
    `SELECT number AS "table", job.created_at AS sentAt, printers.name AS printer
     FROM print_jobs job JOIN printers ON printers.id = printer_id ${OF_TABLE}
     WHERE job.type = 'kitchen_ticket' AND job.status <> 'printed'`,
  );
  // Table and dish must be on the same paper. The `\b` keeps table 1 from matching `Mesa 12`, and
  // accents are removed because the papers carry none.
  const isPrinted = ({ table, product, quantity }: Line) =>
    papers.some(
      (text) =>
        new RegExp(`mesa:? ${table}\\b`, "i").test(text) &&
        text.includes(`${quantity} x ${withoutAccents(product)}`),
    );
  // A job belongs to a line if its creation time equals the line's sending time to the letter, so
  // both must get the same timestamp.
  const isQueued = (line: Line) =>
    unprinted.some(({ table, sentAt }) => table === line.table && sentAt === line.sentAt);
  const lines = await loadLines(device, "requires_preparation AND line.sent_at IS NOT NULL");
  expect(lines.filter((line) => !isPrinted(line) && !isQueued(line))).toEqual([]);

  const { page } = device;
  await openModule(page, "Impresoras");
  for (const [name, jobs] of Map.groupBy(unprinted, (job) => job.printer)) {
    const printers = page.getByRole("region", { name: "Impresoras de la sucursal" });
    await printers.getByRole("button", { name: new RegExp(`^${name}`) }).click();
    const rows = page.getByRole("group", { name: "Comanda", exact: true });
    await expect(rows.filter({ hasNotText: "Impresa" })).toHaveCount(jobs.length);
    await press(page, "Volver a Impresoras");
  }
}

/**
 * SQLite answers with the single row `ok` if it finds no damage, and otherwise with rows that
 * describe the problems.
 */
export async function expectSoundDatabase(device: Device): Promise<void> {
  expect(await device.sql("PRAGMA integrity_check")).toEqual([{ integrity_check: "ok" }]);
}
