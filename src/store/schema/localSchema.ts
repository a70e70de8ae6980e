import * as customers from "./areas/customers.ts";
import * as delivery from "./areas/delivery.ts";
import * as floor from "./areas/floor.ts";
import * as journals from "./areas/journals.ts";
import * as kitchen from "./areas/kitchen.ts";
import * as marketing from "./areas/marketing.ts";
import * as menu from "./areas/menu.ts";
import * as menuOptions from "./areas/menuOptions.ts";
import * as orders from "./areas/orders.ts";
import * as organization from "./areas/organization.ts";
import * as printers from "./areas/printers.ts";
import * as purchasing from "./areas/purchasing.ts";
import * as registers from "./areas/registers.ts";
import * as signIn from "./areas/signIn.ts";
import * as sync from "./areas/sync.ts";

/** Shown in diagnostics. Nothing branches on it: each migration step finds out for itself if it has work. */
export const LOCAL_SCHEMA_VERSION = 48;

/*
 * Conventions of every area: ids are TEXT; booleans are INTEGER 0 or 1; instants (`…_at`) are ISO-8601
 * UTC text with milliseconds and business dates YYYY-MM-DD; money is INTEGER cents and rates are basis
 * points; `sync_status` is 'pending', 'synced' or 'error'. Changes are only ever additive, and a new
 * column of an existing table also needs a step in the migration, because this script alters nothing.
 */
const AREAS = [
  organization,
  floor,
  menu,
  menuOptions,
  registers,
  printers,
  signIn,
  orders,
  kitchen,
  journals,
  customers,
  marketing,
  purchasing,
  delivery,
  sync,
];

/** One idempotent script that creates whatever table or index is missing. */
export function createLocalSchemaSql(): string {
  return [
    "PRAGMA foreign_keys = ON;",
    ...AREAS.map((area) => area.tables),
    ...AREAS.map((area) => area.indexes),
    `INSERT OR REPLACE INTO schema_meta (key, value) VALUES ('schema_version', '${LOCAL_SCHEMA_VERSION}');`,
  ].join("\n");
}
