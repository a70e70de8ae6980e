/*
 * Sends one row of each listed table through a push and a pull and compares every column on both
 * devices. `buildRow` fills a row from the table's real columns, and `ROWS` then overrides what
 * the rules or the links between rows fix. The sender must keep all its values, the receiver only
 * those that leave a device. A second test compares the catalog and staff stored at sign-in with
 * what a later sync leaves.
 */
import { expect, test } from "vitest";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { pairDevice, settle, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { rowsOf } from "#dev/testing/testOrders.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow, type SqlRow } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import type {
  OperationalAggregateType,
  PUSHED_TABLES,
  RestoredAggregateType,
} from "#src/store/rules/aggregateTypes.ts";

type Column = { name: string; type: string };

const IN_KITCHEN = { preparation_area_id: DEMO.kitchenAreaId, course: "dessert" };

/**
 * As `ROWS` is a Record over these names, a table that becomes both pushed and pulled fails the
 * type check until it gets a row. Child tables are listed by hand.
 */
type EchoedTable = (typeof PUSHED_TABLES)[OperationalAggregateType & RestoredAggregateType];
type ChildTable =
  `order_${"lines" | "line_modifiers" | "line_combo_components" | "adjustments"}` | "payment_lines";

/** One row of every table that is both pushed and pulled, with only what its rules fix. */
const ROWS: Record<EchoedTable | ChildTable, SqlRow> = {
  orders: {
    id: "order",
    table_id: demoId("table", "1"),
    merged_into_order_id: null,
    source: "rappi",
    folio: 9,
    unreconciled: 0,
  },
  order_lines: {
    id: "line",
    order_id: "order",
    ...IN_KITCHEN,
    requires_preparation: 1,
    show_on_sales_ticket: 0,
  },
  order_line_modifiers: { order_line_id: "line" },
  order_line_combo_components: { order_line_id: "line", quantity: 6, included_quantity: 2 },
  order_adjustments: { order_id: "order", order_line_id: "line", type: "discount" },
  kitchen_tickets: IN_KITCHEN,
  payments: { id: "payment" },
  payment_lines: { payment_id: "payment" },
  cash_shifts: { auto_closed: 1, stale_authorized_by_user_id: DEMO_STAFF.owner.id },
  cash_movements: {},
  inventory_movements: {},
  staff_shifts: { status: "closed" },
  staff_breaks: {},
  customers: { active: 0 },
  loyalty_programs: { active: 0 },
  customer_loyalty_accounts: {},
  loyalty_ledger: { type: "redeem" },
  gift_cards: { status: "void" },
  gift_card_movements: { type: "adjust" },
  promotions: { type: "fixed_order", active: 0, requires_authorization: 1 },
  promotion_redemptions: {},
  customer_marketing_consents: { email_opt_in: 1, sms_opt_in: 0, whatsapp_opt_in: 1 },
  customer_tags: {},
  engagement_campaigns: { channel: "sms", status: "paused" },
  engagement_campaign_recipients: { channel: "email", status: "failed" },
  table_qr_codes: { active: 0 },
};

/** What never leaves a device. */
const DEVICE_ONLY = /^(folio|folio_date|source|birthday|auto_closed|stale_authorized_.*)$/;

/** A value of its own for every column, so that one that is dropped, reset or swapped shows. */
async function buildRow(db: SqlHandle, table: keyof typeof ROWS): Promise<SqlRow> {
  // Reading the columns from the database brings a newly added column under test without a change
  // here.
  const columns = await db.getAllAsync<Column>(`PRAGMA table_info(${table})`);
  const distinctValue = ({ name, type }: Column, position: number) => {
    // The position becomes the minute: column 5 gets 2026-03-10T18:05:00.000Z, since months count
    // from 0. Positions above 59 run on into the next hour and stay distinct.
    if (name.endsWith("_at")) return new Date(Date.UTC(2026, 2, 10, 18, position)).toISOString();
    if (type === "TEXT") return `${table}.${name}`;
    // The half shows whether a REAL column gets rounded on its way.
    return type === "REAL" ? position + 0.5 : position;
  };
  const row = Object.fromEntries(
    columns.map((column, position) => [column.name, distinctValue(column, position)]),
  );
  const fixed: SqlRow = {
    organization_id: DEMO.organizationId,
    branch_id: DEMO.branchId,
    sync_status: "pending",
  };
  // Only columns that the table has are set, or the insert would name an unknown one.
  for (const column of Object.keys(fixed).filter((name) => name in row)) row[column] = String(fixed[column]);
  // `ROWS` comes last, so its ids win. The line's id is "line" and not "order_lines.id", and the
  // child rows that point to "line" find it.
  return { ...row, ...ROWS[table] };
}

test.for([false, true])(
  "push then pull changes no value, here or elsewhere (verbatim echo: %s)",
  async (verbatimEcho) => {
    const server = await startDemoServer({ verbatimEcho });
    const [sender, receiver] = [await pairDevice(server, "device_a"), await pairDevice(server, "device_b")];
    // Small pages make the pull cross page borders, where a row and the one it refers to can
    // arrive apart.
    server.settings.pageSize = 2;
    const written = new Map<string, SqlRow>();
    await withLocalTransaction(sender.db, async (tx) => {
      // Keys keep the order in which `ROWS` lists them, so orders and payments are inserted before
      // their children.
      for (const table of Object.keys(ROWS) as (keyof typeof ROWS)[]) {
        const row = await buildRow(tx, table);
        await insertRow(tx, table, row);
        written.set(table, row);
      }
    });
    await settle(sender, receiver);

    // `id` isn't compared; a row is recognised by its other values, among whatever else the table
    // holds.
    for (const [table, { id, sync_status, ...values }] of written) {
      // For the consents table even the names in `DEVICE_ONLY` are compared, so its `source` must
      // reach the receiver.
      const shared = Object.entries(values).filter(
        ([column]) => table.includes("consents") || !DEVICE_ONLY.test(column),
      );
      // Tables without a `sync_status` column get no such expectation. In the others "pending"
      // must have turned into "synced".
      const echoed = { ...values, ...(sync_status && { sync_status: "synced" }) };
      expect(await rowsOf(sender.db, table), table).toContainEqual(expect.objectContaining(echoed));
      expect(await rowsOf(receiver.db, table), table).toContainEqual(
        expect.objectContaining(Object.fromEntries(shared)),
      );
    }
  },
);

test("a replay over a stored workspace leaves the catalog and the staff as the workspace has them", async () => {
  const server = await startDemoServer();
  const device = await pairDevice(server, "device_a");
  const tables = [
    "users",
    "branches",
    "rooms",
    "dining_tables",
    "menu_categories",
    "menu_items",
    "modifier_groups",
    "modifiers",
  ];
  // `Promise.all` keeps the order of `tables`, so two loads can be compared place by place.
  const load = async () => {
    const rows = await Promise.all(tables.map((table) => rowsOf(device.db, table)));
    // A stored workspace has times of its own and no sizes; those come only with the records.
    const isComparable = ([column]: [string, unknown]) => !/^(created_at|updated_at|variant_)/.test(column);
    return rows.flat().map((row) => Object.entries(row).filter(isComparable));
  };
  await device.signIn();
  // Taken after sign-in and before the sync, so it shows the workspace without any pulled record.
  const stored = await load();
  await settle(device);

  expect(await load()).toEqual(stored);
  // One credential for each member of staff: the replay may neither drop nor double them.
  expect(await rowsOf(device.db, "local_auth_credentials")).toHaveLength(Object.keys(DEMO_STAFF).length);
});
