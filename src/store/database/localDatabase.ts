import type { SqlArguments, SqlParam, SqlRunResult } from "#src/bridge/records.ts";

/** Booleans are stored as 1 and 0, absent values as NULL. */
export type SqlValue = SqlParam;

/** The statements alone: what a read takes, so that it runs inside or outside a transaction. */
export interface SqlHandle {
  execAsync(sql: string): Promise<void>;
  runAsync(sql: string, ...params: SqlArguments): Promise<SqlRunResult>;
  getFirstAsync<Row>(sql: string, ...params: SqlArguments): Promise<Row | null>;
  getAllAsync<Row>(sql: string, ...params: SqlArguments): Promise<Row[]>;
}

/**
 * The handle of an open transaction. It cannot open another one, and the page's database cannot
 * stand in for it: either would wait forever behind the transaction that is running.
 */
export interface LocalTransaction extends SqlHandle {
  withTransactionAsync?: never;
}

/** The page's database. Open transactions on it with `withLocalTransaction`, which queues them. */
export interface LocalDatabase extends SqlHandle {
  withTransactionAsync(work: () => Promise<unknown>): Promise<void>;
  withExclusiveTransactionAsync?(work: (tx: LocalTransaction) => Promise<unknown>): Promise<void>;
}
