/*
 * Holds the ordered steps that bring a database of any age to the current structure and then fill
 * the gaps in its rows. Old tables first get their missing columns, then the schema script creates
 * what is absent, further columns and indexes follow, and the backfills come last.
 * runLocalMigrations is the way in and keeps no record of progress, so a repeated run starts from
 * the first step. The handle is passed from step to step, and the database itself is the only
 * state they share.
 */
import type { SqlHandle } from "../database/localDatabase.ts";
import { createLocalSchemaSql } from "../schema/localSchema.ts";
import {
  backfillCredentialStamps,
  backfillDeviceAndBranchAccess,
  backfillLineNames,
  backfillOwnCashRegister,
  backfillPreparationAreas,
  backfillRejections,
  seedLoyaltyPrograms,
} from "./backfills.ts";
import { addMissingColumns, type ColumnDeclarations } from "./columns.ts";
import { SPEED_INDEXES } from "./speedIndexes.ts";

/** Every step finds out for itself whether it has work, so a run cut anywhere can simply be repeated. */
type Step = (db: SqlHandle) => Promise<void>;

/**
 * SQLite refuses to add a NOT NULL column to an existing table without a default that is not NULL,
 * so such declarations here carry one.
 */
const TEXT_OR_EMPTY = "TEXT NOT NULL DEFAULT ''";
/**
 * Rows that existed before the column count as waiting to be synced, since the unsynced indexes
 * include 'pending'.
 */
const SYNC_STATUS = "TEXT NOT NULL DEFAULT 'pending'";
/**
 * The fallback is also what existing rows get: integer(1600) for tax_rate_bps gives old order
 * lines a rate of 1600.
 */
const integer = (fallback: number) => `INTEGER NOT NULL DEFAULT ${fallback}`;
/**
 * The check has to name its own column, so the argument must equal the key it is stored under. The
 * default of 12 meets the check, as it must for existing rows.
 */
const minutes = (column: string) => `${integer(12)} CHECK (${column} > 0)`;
/**
 * As with minutes, the argument must repeat the key. The default has to be one of the listed
 * values.
 */
const course = (column: string) =>
  `TEXT NOT NULL DEFAULT 'main' CHECK (${column} IN ('beverage', 'appetizer', 'main', 'dessert', 'other'))`;

/**
 * Shared by device_settings and users. The check names status, so the declaration only works under
 * that key.
 */
const BLOCKING = {
  status: "TEXT NOT NULL DEFAULT 'active' CHECK (status IN ('active', 'disabled'))",
  blocked_at: "TEXT",
  blocked_reason: TEXT_OR_EMPTY,
};

/**
 * Columns that tables left by an older version may lack. They go in before the schema script, whose
 * indexes name some of them; a table that doesn't exist yet gets them all from the script.
 */
const COLUMNS_OF_OLDER_TABLES: Readonly<Record<string, ColumnDeclarations>> = {
  organizations: { business_day_cutoff_hour: "INTEGER", cash_auto_close_enabled: "INTEGER" },
  branches: { deleted_at: "TEXT" },
  device_settings: BLOCKING,
  users: BLOCKING,
  dining_tables: {
    layout_x: "REAL",
    layout_y: "REAL",
    shape: "TEXT CHECK (shape IS NULL OR shape IN ('square', 'rect', 'round'))",
  },
  preparation_areas: { station: "TEXT NOT NULL DEFAULT 'kitchen'" },
  menu_items: {
    kitchen_name: TEXT_OR_EMPTY,
    customer_name: TEXT_OR_EMPTY,
    public_name: TEXT_OR_EMPTY,
    default_course: course("default_course"),
    prep_time_minutes: minutes("prep_time_minutes"),
    variant_group_id: "TEXT",
    variant_label: TEXT_OR_EMPTY,
    variant_sort_order: integer(0),
    sort_order: integer(0),
    preparation_area_id: "TEXT",
    requires_preparation: integer(1),
    show_on_sales_ticket: integer(1),
  },
  ingredients: {
    stock_quantity: "REAL NOT NULL DEFAULT 0",
    min_stock_quantity: "REAL NOT NULL DEFAULT 0",
    track_stock: integer(1),
  },
  modifier_groups: { category_id: "TEXT" },
  modifier_ingredients: { sort_order: integer(0) },
  cash_shifts: {
    sync_status: SYNC_STATUS,
    stale_authorized_at: "TEXT",
    stale_authorized_by_user_id: "TEXT",
    stale_authorized_reason: "TEXT",
    auto_closed: integer(0),
  },
  printers: { paper_width_mm: integer(80), chars_per_line: integer(48), preparation_area_id: "TEXT" },
  local_auth_credentials: { synced_at: TEXT_OR_EMPTY, must_change: integer(0) },
  orders: {
    folio: "INTEGER",
    folio_date: "TEXT",
    opened_by_user_id: "TEXT",
    customer_id: "TEXT",
    source: "TEXT",
    merged_into_order_id: "TEXT",
    unreconciled: integer(0),
    sync_status: SYNC_STATUS,
  },
  order_lines: {
    kitchen_name: "TEXT",
    customer_name: "TEXT",
    course: course("course"),
    expected_prep_minutes: minutes("expected_prep_minutes"),
    fired_at: "TEXT",
    ready_at: "TEXT",
    served_at: "TEXT",
    revision: integer(0),
    requires_preparation: integer(1),
    show_on_sales_ticket: integer(1),
    preparation_area_id: "TEXT",
    preparation_area_name: "TEXT",
    tax_rate_bps: integer(1600),
  },
  payments: {
    tip_amount: integer(0),
    status: "TEXT NOT NULL DEFAULT 'approved'",
    external_reference: "TEXT",
    sync_status: SYNC_STATUS,
    payment_terminal_id: "TEXT",
  },
  kitchen_tickets: {
    course: course("course"),
    expected_ready_at: "TEXT",
    started_at: "TEXT",
    ready_at: "TEXT",
    served_at: "TEXT",
    recalled_at: "TEXT",
    sync_status: SYNC_STATUS,
    preparation_area_id: "TEXT",
    preparation_area_name: "TEXT",
  },
  kds_alert_settings: { sound_repeat: integer(1), font_scale: "TEXT NOT NULL DEFAULT 'md'" },
  cash_movements: { cash_shift_id: "TEXT", reason: "TEXT", sync_status: SYNC_STATUS },
  audit_events: { sync_status: SYNC_STATUS },
  inventory_movements: { sync_status: SYNC_STATUS },
  customers: { birthday: TEXT_OR_EMPTY },
  expenses: { tax_amount: integer(0), receipt_uri: TEXT_OR_EMPTY },
  sync_outbox: { rejected_by: "TEXT" },
  sync_applied_records: { payload_json: "TEXT", applied_at: "TEXT" },
};

/**
 * These are added after the script because addMissingColumns passes over tables that don't exist.
 * On a new database an earlier attempt would find no tables, and the columns would be missing when
 * the run ended.
 */
const COLUMNS_BEYOND_THE_SCRIPT = {
  dining_tables: { layout_sync_pending: integer(0) },
  order_lines: { sync_status: SYNC_STATUS },
};

/** What no database gets from the schema script. */
const BEYOND_THE_SCRIPT = `
CREATE INDEX IF NOT EXISTS idx_payments_terminal ON payments (payment_terminal_id, created_at);
CREATE INDEX IF NOT EXISTS idx_orders_opened_by_user ON orders (opened_by_user_id, closed_at);
CREATE INDEX IF NOT EXISTS idx_orders_customer ON orders (customer_id, closed_at);
CREATE INDEX IF NOT EXISTS idx_orders_source ON orders (branch_id, source, status);
CREATE TABLE IF NOT EXISTS tenant_feature_flags_cache (
  organization_id TEXT PRIMARY KEY NOT NULL,
  payload TEXT NOT NULL,
  fetched_at TEXT NOT NULL
);
`;

/**
 * The order matters. The indexes need the columns added before them, and the backfills need both
 * the columns and the partial indexes that lead them to unfilled rows. A new step must be
 * repeatable, because it also runs on databases where it has already done its work.
 */
const STEPS: readonly Step[] = [
  (db) => addMissingColumns(db, COLUMNS_OF_OLDER_TABLES),
  (db) => db.execAsync(createLocalSchemaSql()),
  (db) => addMissingColumns(db, COLUMNS_BEYOND_THE_SCRIPT),
  (db) => db.execAsync(BEYOND_THE_SCRIPT),
  (db) => db.execAsync(SPEED_INDEXES),
  backfillDeviceAndBranchAccess,
  backfillPreparationAreas,
  backfillLineNames,
  seedLoyaltyPrograms,
  backfillCredentialStamps,
  backfillRejections,
  backfillOwnCashRegister,
];

/** Runs every step once. There is no surrounding transaction: each statement commits by itself. */
export async function runLocalMigrations(db: SqlHandle): Promise<void> {
  // One step at a time, as later ones build on earlier ones. The first failure ends the loop and
  // reaches the caller, while the work already committed stays. migrateLocalDatabase then leaves
  // the handle unmarked, so its next call goes through the steps again.
  for (const step of STEPS) await step(db);
}
