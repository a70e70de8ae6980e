import { createLock } from "#src/lib/createLock.ts";
import type { LocalDatabase, SqlHandle } from "./localDatabase.ts";

const rawHandles = new WeakMap<SqlHandle, LocalDatabase>();

/** Background work that has given way goes on after this long, however busy the screens are. */
const MAX_GIVE_WAY_MS = 250;

const inTurn = createLock();
let unsettledOperations = 0;

/** Runs the operation once all earlier ones have settled. A failure reaches only its own caller. */
export function runSerializedSqliteOperation<Result>(operation: () => Promise<Result>): Promise<Result> {
  unsettledOperations += 1;
  return inTurn(operation).finally(() => {
    unsettledOperations -= 1;
  });
}

/** Tells the operation whose turn it is whether it is holding up another. */
export function isAnotherOperationWaiting(): boolean {
  return unsettledOperations > 1;
}

/**
 * For long background work, between two of its turns. A tap is a chain of statements that each join the
 * end of the queue, so work that queued up again at once would delay every one of them.
 */
export async function giveWayToOtherOperations(): Promise<void> {
  const deadline = performance.now() + MAX_GIVE_WAY_MS;
  while (unsettledOperations > 0 && performance.now() < deadline) {
    await new Promise((wake) => setTimeout(wake));
  }
}

/** Puts a handle's statements behind the page's queue. Its transaction operations stay its own. */
export function createSerializedSqliteDatabase(raw: LocalDatabase): LocalDatabase {
  const serialized: LocalDatabase = {
    ...raw,
    execAsync: (sql) => runSerializedSqliteOperation(() => raw.execAsync(sql)),
    runAsync: (sql, ...params) => runSerializedSqliteOperation(() => raw.runAsync(sql, ...params)),
    getFirstAsync: (sql, ...params) => runSerializedSqliteOperation(() => raw.getFirstAsync(sql, ...params)),
    getAllAsync: (sql, ...params) => runSerializedSqliteOperation(() => raw.getAllAsync(sql, ...params)),
  };
  rawHandles.set(serialized, raw);
  return serialized;
}

/** The unqueued handle behind a serialized one, for work that already holds the queue's turn. */
export function rawHandleOf(db: LocalDatabase): LocalDatabase {
  return rawHandles.get(db) ?? db;
}

/**
 * Gives `reads` one turn of the queue. No write falls between them, and those started side by side go to
 * the host at once, which answers them in order while the page is drawing. They must use only the handle
 * that they are given: a statement on the page's would wait behind this very call.
 */
export function readTogether<Result>(
  db: SqlHandle,
  reads: (db: SqlHandle) => Promise<Result>,
): Promise<Result> {
  const raw = rawHandles.get(db);
  // Any other handle belongs to a transaction or to reads that already hold the turn.
  if (!raw) return reads(db);
  return runSerializedSqliteOperation(async () => {
    const handle: SqlHandle = { ...raw };
    try {
      return await reads(handle);
    } finally {
      // One failed read ends the turn while those beside it go on: from here they queue like any other.
      Object.assign(handle, db);
    }
  });
}

type Read = () => Promise<unknown>;
type ReadResults<Reads extends readonly Read[]> = {
  -readonly [Index in keyof Reads]: Awaited<ReturnType<Reads[Index]>>;
};

/** Issues the reads one after another; after a failure no further read starts. */
export async function runSqliteReadsSequentially<const Reads extends readonly Read[]>(
  reads: Reads,
): Promise<ReadResults<Reads>> {
  const results: unknown[] = [];
  for (const read of reads) results.push(await read());
  return results as ReadResults<Reads>;
}
