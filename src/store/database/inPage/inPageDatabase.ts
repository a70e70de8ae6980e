import type { Database, SqlValue as EngineValue } from "sql.js";
// The build without WebAssembly, which the page's content security policy does not allow.
import initSqlJs from "sql.js/dist/sql-asm-memory-growth.js";
import type { SqlArguments } from "#src/bridge/records.ts";
import type { LocalDatabase, SqlValue } from "../localDatabase.ts";
import type { ImageStore } from "./imageStore.ts";

/** SQLite in the page's memory. A commit resolves only once the whole file is in the image store. */
export async function createInPageDatabase(images: ImageStore): Promise<LocalDatabase> {
  const sqlite = await initSqlJs();
  let engine = new sqlite.Database(await images.load());
  let savedState = changeMark(engine);
  let inTransaction = false;

  async function saveIfChanged(): Promise<void> {
    if (inTransaction || changeMark(engine) === savedState) return;
    const foreignKeys = firstValue(engine, "PRAGMA foreign_keys");
    try {
      await images.save(engine.export());
    } catch (error) {
      // The caller is told that the write failed, so it must not linger in memory either.
      const lastSaved = await images.load();
      engine.close();
      engine = new sqlite.Database(lastSaved);
      throw error;
    } finally {
      // Exporting reopens the connection, which forgets its settings.
      engine.exec(`PRAGMA foreign_keys = ${foreignKeys}`);
      savedState = changeMark(engine);
    }
  }

  async function committed<T>(statement: () => T): Promise<T> {
    try {
      return statement();
    } finally {
      await saveIfChanged();
    }
  }

  return {
    execAsync: (sql) => committed(() => void engine.exec(sql)),
    runAsync: (sql, ...params) =>
      committed(() => {
        engine.run(sql, bindable(params));
        const lastInsertRowId = Number(firstValue(engine, "SELECT last_insert_rowid()"));
        return { changes: engine.getRowsModified(), lastInsertRowId };
      }),
    getFirstAsync: <Row>(sql: string, ...params: SqlArguments) =>
      committed(() => selectRows<Row>(engine, sql, params, 1)[0] ?? null),
    getAllAsync: (sql, ...params) => committed(() => selectRows(engine, sql, params)),
    async withTransactionAsync(work) {
      engine.exec("BEGIN");
      inTransaction = true;
      try {
        await work();
        engine.exec("COMMIT");
      } catch (error) {
        rollBack(engine);
        throw error;
      } finally {
        inTransaction = false;
      }
      await saveIfChanged();
    },
    withExclusiveTransactionAsync: () =>
      Promise.reject(new Error("withExclusiveTransactionAsync is not supported by the in-page engine")),
  };
}

function selectRows<Row>(engine: Database, sql: string, params: SqlArguments, limit = Infinity): Row[] {
  const statement = engine.prepare(sql);
  try {
    statement.bind(bindable(params));
    const rows: Row[] = [];
    while (rows.length < limit && statement.step()) rows.push(statement.getAsObject() as Row);
    return rows;
  } finally {
    statement.free();
  }
}

function bindable(params: SqlArguments): EngineValue[] {
  const values = (Array.isArray(params[0]) ? params[0] : params) as SqlValue[];
  return values.map((value) => {
    if (typeof value === "boolean") return Number(value);
    // As text a big integer keeps every digit, and an INTEGER column converts it back.
    return typeof value === "bigint" ? String(value) : (value ?? null);
  });
}

/** Differs after any change to rows or schema. */
function changeMark(engine: Database): string {
  return `${firstValue(engine, "SELECT total_changes()")}:${firstValue(engine, "PRAGMA schema_version")}`;
}

function firstValue(engine: Database, sql: string): EngineValue | undefined {
  return engine.exec(sql)[0]?.values[0]?.[0];
}

function rollBack(engine: Database): void {
  try {
    engine.exec("ROLLBACK");
  } catch {
    // Some failures end the transaction themselves; the caller needs that first error, not this one.
  }
}
