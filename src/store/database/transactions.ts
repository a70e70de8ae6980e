import { errorMessage } from "#src/lib/errorMessage.ts";
import type { LocalDatabase, LocalTransaction, SqlHandle } from "./localDatabase.ts";
import { rawHandleOf, runSerializedSqliteOperation } from "./queue.ts";

type Work<T> = (tx: LocalTransaction) => Promise<T>;

/**
 * Runs all the writes of one action as one transaction and hands back the work's value once it has
 * committed. The work must use only `tx`: a statement on `db` would wait behind this very call.
 * On the desktop foreign keys are not enforced inside, so nothing cascades and nothing restricts.
 */
export function withLocalTransaction<T>(db: LocalDatabase, work: Work<T>): Promise<T> {
  return runSerializedSqliteOperation(() => transact(rawHandleOf(db), work));
}

/**
 * A local transaction in which no engine enforces foreign keys, for rewriting parents under their
 * children. The switches share its turn in the queue: were another caller to turn enforcement back on
 * in between, emptying a parent table would cascade into every order.
 */
export function withForeignKeysOff<T>(db: LocalDatabase, work: Work<T>): Promise<T> {
  const raw = rawHandleOf(db);
  return runSerializedSqliteOperation(async () => {
    // SQLite ignores this setting inside a transaction.
    await raw.execAsync("PRAGMA foreign_keys = OFF;");
    try {
      return await transact(raw, async (tx) => {
        await tx.execAsync("PRAGMA defer_foreign_keys = ON;");
        return work(tx);
      });
    } finally {
      await raw.execAsync("PRAGMA foreign_keys = ON;");
    }
  });
}

async function transact<T>(raw: LocalDatabase, work: Work<T>): Promise<T> {
  let value: T | undefined;
  await inStrongestTransaction(raw, async (tx) => {
    value = await work(tx);
  });
  return value as T;
}

async function inStrongestTransaction(raw: LocalDatabase, work: Work<void>): Promise<void> {
  if (raw.withExclusiveTransactionAsync) {
    try {
      return await raw.withExclusiveTransactionAsync(work);
    } catch (error) {
      if (!isExclusiveUnsupported(error)) throw error;
    }
  }
  const statements: SqlHandle = raw;
  await raw.withTransactionAsync(() => work(statements));
}

function isExclusiveUnsupported(error: unknown): boolean {
  const message = errorMessage(error, "").toLowerCase();
  return message.includes("withexclusivetransactionasync") && message.includes("not supported");
}
