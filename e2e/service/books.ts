/*
 * Compares the synced tables of every device with the server's records. Both sides are reduced to
 * the same form, a sorted list of strings per table built from the columns in SHARED, so that
 * plain equality decides. The whole comparison is repeated until it holds or time runs out,
 * because devices may still be exchanging changes.
 */
import { expect } from "@playwright/test";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import { type Json, objectsOf } from "#dev/server/http/input.ts";
import type { StandInServer } from "#dev/server/standInServer.ts";
import { toPayloadKey } from "#src/sync/rules/payloadFields.ts";
import type { Device } from "../support/device.ts";
import type { Station } from "./station.ts";

/**
 * Waits in milliseconds between tries; the last one is reused for every further try, up to three
 * minutes in all.
 */
const SETTLING = { timeout: 180_000, intervals: [700, 700, 1500] };

/** The columns on which everyone must agree, by table. Folios are each device's own. */
const SHARED = {
  orders: ["id", "table_id", "status", "closed_at", "subtotal", "tip", "total"],
  order_lines: ["id", "order_id", "name", "quantity", "unit_price", "status", "sent_at"],
  payments: ["id", "order_id", "method", "amount", "tip_amount", "status"],
  cash_movements: ["id", "cash_shift_id", "order_id", "type", "method", "amount"],
  cash_shifts: ["id", "status", "opening_amount", "counted_cash", "difference"],
};

type Table = keyof typeof SHARED;

const TABLES = Object.keys(SHARED) as Table[];

/** Waits until no device has anything left to send and all of them hold what the server holds. */
export async function expectBooksToAgree(server: StandInServer, stations: Station[]): Promise<void> {
  await expect(async () => {
    await Promise.all(stations.map((station) => station.hurrySync()));
    const agreed = booksOfServer(server);
    for (const { device } of stations) {
      const name = device.shellOptions.hostname;
      expect(await unsentOf(device), `unsent at ${name}`).toEqual([]);
      expect(await booksOfDevice(device), `${name} against the server`).toEqual(agreed);
    }
    // The server is read again because a record that arrived while the devices were being read
    // would make `agreed` out of date.
    expect(booksOfServer(server), "the server at rest").toEqual(agreed);
  }).toPass(SETTLING);
}

/**
 * Lines have no entry of their own here; on the server they are part of their order's payload.
 */
function unsentOf(device: Device) {
  const roots = ["orders", "payments", "kitchen_tickets", "cash_movements", "cash_shifts", "audit_events"];
  return device.sql(
    roots.map((table) => `SELECT id FROM ${table} WHERE sync_status <> 'synced'`).join(" UNION ALL "),
  );
}

async function booksOfDevice(device: Device) {
  const books: Record<string, string[]> = {};
  for (const table of TABLES) {
    const rows = await device.sql(`SELECT ${SHARED[table].join(", ")} FROM ${table}`);
    // Values are joined in the order of the SELECT, which the server side must follow too. NULL
    // becomes an empty text, just as a missing payload key does. Sorting removes differences in
    // row order.
    books[table] = rows.map((row) => Object.values(row).join(" ")).sort();
  }
  return books;
}

function booksOfServer(server: StandInServer) {
  const payloads = (type: string) => server.records(DEMO.organizationId, type).map(({ payload }) => payload);
  const rows: Record<Table, Json[]> = {
    orders: payloads("order"),
    order_lines: payloads("order").flatMap((order) => objectsOf(order.lines)),
    payments: payloads("payment"),
    cash_movements: payloads("cash_movement"),
    cash_shifts: payloads("cash_shift"),
  };
  const describe = (table: Table, row: Json) =>
    SHARED[table].map((name) => row[toPayloadKey(name)]).join(" ");
  return Object.fromEntries(
    TABLES.map((table) => [table, rows[table].map((row) => describe(table, row)).sort()]),
  );
}
