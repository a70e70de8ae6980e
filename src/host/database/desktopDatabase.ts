import type { SqlParam, SqlRow, SqlRunResult } from "#src/bridge/records.ts";
import { type Connection, type OpenOptions, openHandle } from "./connection.ts";
import { createFifoLock, type Release } from "./fifoLock.ts";
import { createStatementCache, type Statement } from "./statementCache.ts";

const TX_IDLE_TIMEOUT_MS = 60_000;

interface OpenTransaction {
  id: string;
  restoreForeignKeys: boolean;
  idleTimer: NodeJS.Timeout;
  release: Release;
  /** Set when the engine rolled the transaction back by itself, as it does on a full disk. */
  lost?: { error: unknown };
}

/**
 * The host's one connection. It adds what a shared connection lacks: a first-in first-out lock, so that
 * nobody's statement runs inside another's transaction, and transactions that span many requests.
 */
export class DesktopDatabase {
  readonly path: string;
  readonly encrypted: boolean;
  readonly #connection: Connection;
  readonly #prepare: (sql: string) => Statement;
  readonly #acquire = createFifoLock();
  #tx: OpenTransaction | null = null;
  #nextTxId = 1;

  constructor(path: string, options: OpenOptions & { keyHex?: string | null } = {}) {
    const keyHex = options.keyHex ?? null;
    this.path = path;
    this.encrypted = keyHex !== null;
    this.#connection = openHandle(path, keyHex, options);
    this.#prepare = createStatementCache(this.#connection);
    this.#connection.pragma("foreign_keys = ON");
    // A committed sale must survive a power cut, whatever the engine's compiled default.
    this.#connection.pragma("synchronous = FULL");
  }

  exec(sql: string, txId?: string): Promise<void> {
    return this.#withLock(txId, () => {
      this.#connection.exec(sql);
    });
  }

  run(sql: string, params: readonly SqlParam[], txId?: string): Promise<SqlRunResult> {
    return this.#withLock(txId, () => {
      const { changes, lastInsertRowid } = this.#prepare(sql).run(normalize(params));
      return { changes, lastInsertRowId: Number(lastInsertRowid) };
    });
  }

  getFirst(sql: string, params: readonly SqlParam[], txId?: string): Promise<SqlRow | null> {
    return this.#withLock(txId, () => {
      const statement = this.#prepare(sql);
      if (statement.reader) return statement.get(normalize(params)) ?? null;
      statement.run(normalize(params));
      return null;
    });
  }

  getAll(sql: string, params: readonly SqlParam[], txId?: string): Promise<SqlRow[]> {
    return this.#withLock(txId, () => {
      const statement = this.#prepare(sql);
      if (statement.reader) return statement.all(normalize(params));
      statement.run(normalize(params));
      return [];
    });
  }

  /** The transaction holds the lock until it finishes. An exclusive one runs with foreign keys off. */
  async begin(exclusive: boolean): Promise<string> {
    const release = await this.#acquire();
    try {
      const restoreForeignKeys = this.#startTransaction(exclusive);
      const id = `tx${this.#nextTxId++}`;
      this.#tx = { id, restoreForeignKeys, release, idleTimer: this.#startIdleTimer() };
      return id;
    } catch (error) {
      release();
      throw error;
    }
  }

  async end(txId: string, commit: boolean): Promise<void> {
    this.#finish(this.#assertTx(txId), commit);
  }

  /** Rolls back the open transaction, if any, on behalf of a page that no longer can. */
  async abort(reason: string): Promise<void> {
    this.#abortNow(reason);
  }

  close(): void {
    try {
      this.#abortNow("cierre de la base");
    } finally {
      this.#connection.close();
    }
  }

  async #withLock<Result>(txId: string | undefined, work: () => Result): Promise<Result> {
    if (txId !== undefined) return this.#inTransaction(this.#assertTx(txId), work);
    const release = await this.#acquire();
    try {
      return work();
    } finally {
      release();
    }
  }

  #inTransaction<Result>(tx: OpenTransaction, work: () => Result): Result {
    clearTimeout(tx.idleTimer);
    tx.idleTimer = this.#startIdleTimer();
    // Outside the engine's transaction each further statement would commit on its own.
    if (tx.lost) throw tx.lost.error;
    try {
      return work();
    } catch (error) {
      if (!this.#connection.inTransaction) tx.lost = { error };
      throw error;
    }
  }

  #assertTx(txId: string): OpenTransaction {
    if (this.#tx?.id !== txId) throw new Error(`Transaccion ${txId} no esta abierta.`);
    return this.#tx;
  }

  /** Answers whether foreign keys must be switched on again afterwards. */
  #startTransaction(exclusive: boolean): boolean {
    const restoreForeignKeys = exclusive && this.#connection.pragma("foreign_keys", { simple: true }) === 1;
    // The setting has no effect inside a transaction, so it changes first.
    if (exclusive) this.#connection.exec("PRAGMA foreign_keys = OFF;");
    try {
      this.#connection.exec(exclusive ? "BEGIN IMMEDIATE" : "BEGIN");
    } catch (error) {
      if (restoreForeignKeys) this.#connection.exec("PRAGMA foreign_keys = ON;");
      throw error;
    }
    return restoreForeignKeys;
  }

  #startIdleTimer(): NodeJS.Timeout {
    return setTimeout(() => {
      this.abort("timeout por inactividad").catch(logFailedRollback);
    }, TX_IDLE_TIMEOUT_MS);
  }

  #abortNow(reason: string): void {
    if (!this.#tx) return;
    console.warn(`[tolmar-db] transaccion ${this.#tx.id} revertida: ${reason}`);
    this.#finish(this.#tx, false);
  }

  #finish(tx: OpenTransaction, commit: boolean): void {
    clearTimeout(tx.idleTimer);
    try {
      if (commit && tx.lost) throw tx.lost.error;
      if (!tx.lost) this.#connection.exec(commit ? "COMMIT" : "ROLLBACK");
    } catch (error) {
      this.#rollBackQuietly();
      throw error;
    } finally {
      this.#tx = null;
      tx.release();
      if (tx.restoreForeignKeys) this.#connection.exec("PRAGMA foreign_keys = ON;");
    }
  }

  #rollBackQuietly(): void {
    try {
      this.#connection.exec("ROLLBACK");
    } catch {
      // The caller needs the error that ended the transaction, not this one.
    }
  }
}

export function logFailedRollback(error: unknown): void {
  console.error("[tolmar-db] no se pudo revertir la transaccion:", error);
}

function normalize(params: readonly SqlParam[]): unknown[] {
  return Array.from(params, (value) => (typeof value === "boolean" ? Number(value) : (value ?? null)));
}
