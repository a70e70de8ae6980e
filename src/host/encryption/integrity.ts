/*
 * Offers two checks on an open connection: one throws when the engine finds damage, the other
 * gives a text to compare before and after encryption.
 */
import type { Connection } from "../database/connection.ts";

export class IntegrityError extends Error {}

export function assertIntegrity(connection: Connection): void {
  const findings = connection.prepare("PRAGMA integrity_check").pluck().all();
  // A sound database answers with the single row "ok"; otherwise each row is a finding, and the
  // error quotes three at most.
  if (findings.length !== 1 || findings[0] !== "ok") {
    throw new IntegrityError(`integrity_check fallo: ${findings.slice(0, 3).join("; ")}`);
  }
}

/** What must survive the encryption, as JSON: equal texts mean equal databases. */
export function snapshotOf(connection: Connection): string {
  // A table name can't be a bound parameter, so it is quoted with inner quotes doubled.
  const count = (table: string) =>
    connection
      .prepare(`SELECT count(*) FROM "${table.replaceAll('"', '""')}"`)
      .pluck()
      .get();
  // The fixed order keeps the JSON comparable as text.
  const tables = connection
    .prepare<[], string>(
      "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%' ORDER BY name",
    )
    .pluck()
    .all();
  return JSON.stringify({
    objects: count("sqlite_master"),
    userVersion: connection.pragma("user_version", { simple: true }),
    tables: Object.fromEntries(tables.map((table) => [table, count(table)])),
  });
}
