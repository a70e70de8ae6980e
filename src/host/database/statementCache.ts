import type { SqlRow } from "#src/bridge/records.ts";
import type { Connection } from "./connection.ts";

const prepare = (connection: Connection, sql: string) => connection.prepare<unknown[], SqlRow>(sql);

export type Statement = ReturnType<typeof prepare>;

const MAX_STATEMENTS = 500;

/** Many pragmas act when they are prepared, not when they run, so only queries and writes are kept. */
const REUSABLE = /^\s*(?:select|insert|update|delete|replace|with)\b/i;

/** Gives a way to prepare that keeps the most recently used statements. */
export function createStatementCache(connection: Connection): (sql: string) => Statement {
  const statements = new Map<string, Statement>();
  return (sql) => {
    const statement = statements.get(sql) ?? prepare(connection, sql);
    if (!REUSABLE.test(sql)) return statement;
    statements.delete(sql);
    statements.set(sql, statement);
    if (statements.size > MAX_STATEMENTS) {
      const [leastRecent = ""] = statements.keys();
      statements.delete(leastRecent);
    }
    return statement;
  };
}
