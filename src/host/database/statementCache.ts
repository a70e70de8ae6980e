import type Database from "better-sqlite3-multiple-ciphers";
import type { SqlRow } from "../../bridge/records.ts";
import type { Connection } from "./connection.ts";

export type Statement = Database.Statement<unknown[], SqlRow>;

const MAX_STATEMENTS = 500;

/** Many pragmas act when they are prepared, not when they run, so only queries and writes are kept. */
const REUSABLE = /^\s*(?:select|insert|update|delete|replace|with)\b/i;

/** Gives `prepare`, which keeps the most recently used statements. */
export function createStatementCache(connection: Connection): (sql: string) => Statement {
  const statements = new Map<string, Statement>();
  return (sql) => {
    const statement = statements.get(sql) ?? connection.prepare<unknown[], SqlRow>(sql);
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
