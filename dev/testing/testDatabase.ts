import type { DesktopBridgeDatabase, TolmarDesktop } from "#src/bridge/records.ts";
import { createDesktopDatabase } from "#src/store/database/desktopAdapter.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { createSerializedSqliteDatabase } from "#src/store/database/queue.ts";
import { markLocalDatabaseMigrated } from "#src/store/migration/migrationCache.ts";
import { runLocalMigrations } from "#src/store/migration/steps.ts";
import { createTestBridge, type TestBridge, type TestBridgeOptions } from "./testBridge.ts";

export const INJECTED_FAILURE = "Injected statement failure";

/** A handle like the page's own, on the host's real service, that a test can watch and sabotage. */
export interface TestDatabase extends LocalDatabase {
  host: TestBridge;
  /** The text of every statement sent so far. Set its length to 0 to start counting. */
  statements: string[];
  /** Makes one statement fail: the Nth from now (1 is the next), or the next that matches. Null disarms. */
  failStatement(which: number | RegExp | null): void;
}

/** A migrated database in memory, which needs no closing. */
export async function createTestDatabase(options?: TestBridgeOptions): Promise<TestDatabase> {
  const db = createBlankDatabase(options);
  await runLocalMigrations(db);
  markLocalDatabaseMigrated(db);
  db.statements.length = 0;
  return db;
}

/** A database without any table. */
export function createBlankDatabase(options?: TestBridgeOptions): TestDatabase {
  const host = createTestBridge(options);
  const statements: string[] = [];
  let shouldFail: ((sql: string) => boolean) | null = null;

  const bridge: TolmarDesktop = {
    ...host.bridge,
    db: interceptStatements(host.bridge.db, (sql) => {
      statements.push(sql);
      if (!shouldFail?.(sql)) return;
      shouldFail = null;
      throw new Error(INJECTED_FAILURE);
    }),
  };

  function failStatement(which: number | RegExp | null): void {
    let seen = 0;
    shouldFail = (sql) => (which instanceof RegExp ? which.test(sql) : ++seen === which);
  }

  const db = createSerializedSqliteDatabase(createDesktopDatabase(bridge));
  return Object.assign(db, { host: { ...host, bridge }, statements, failStatement });
}

/** Every row of every table that has any, for comparing a database before and after. */
export async function dumpDatabase(db: SqlHandle): Promise<Record<string, unknown[]>> {
  const tables = await db.getAllAsync<{ name: string }>(
    "SELECT name FROM sqlite_master WHERE type = 'table'",
  );
  const dump: Record<string, unknown[]> = {};
  for (const { name } of tables) {
    const rows = await db.getAllAsync(`SELECT * FROM ${name} ORDER BY rowid`);
    if (rows.length > 0) dump[name] = rows;
  }
  return dump;
}

function interceptStatements(
  db: DesktopBridgeDatabase,
  before: (sql: string) => void,
): DesktopBridgeDatabase {
  function intercept<Group extends object>(group: Group, sqlPosition: number): Group {
    const operations = Object.entries(group).map(([name, operation]) => {
      if (!name.endsWith("Async")) return [name, operation];
      const intercepted = async (...args: unknown[]) => {
        before(String(args[sqlPosition]));
        return operation(...args);
      };
      return [name, intercepted];
    });
    return Object.fromEntries(operations);
  }
  return { ...intercept(db, 0), tx: intercept(db.tx, 1) };
}
