/*
 * Checks how transactions, grouped reads and single statements share the page's one queue. The
 * shared suite runs on each engine, opening a serialized handle over a raw one and starting
 * several operations without awaiting them, so that they really compete. Timer pauses inside the
 * work give other statements a chance to slip in, and the ids in `sales` then show what was
 * committed and in which order. The tests after the suite cover refused transactions, sequential
 * reads and the shared open.
 */
import { describe, expect, it, vi } from "vitest";
import { createTestBridge } from "#dev/testing/testBridge.ts";
import { createBlankDatabase, INJECTED_FAILURE } from "#dev/testing/testDatabase.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { createDesktopDatabase } from "./desktopAdapter.ts";
import { createInPageDatabase } from "./inPage/inPageDatabase.ts";
import type { LocalDatabase, SqlHandle } from "./localDatabase.ts";
import { openDarvoDatabase } from "./openDatabase.ts";
import { createSerializedSqliteDatabase, readTogether, runSqliteReadsSequentially } from "./queue.ts";
import { selectValue } from "./sql.ts";
import { withForeignKeysOff, withLocalTransaction } from "./transactions.ts";

/**
 * The second entry hides the exclusive method, which sends `inStrongestTransaction` down its
 * `withTransactionAsync` path.
 */
const ENGINES: [string, () => Promise<LocalDatabase>][] = [
  ["the host", async () => createDesktopDatabase(createTestBridge().bridge)],
  [
    "the host without exclusive transactions",
    async () => ({
      ...createDesktopDatabase(createTestBridge().bridge),
      withExclusiveTransactionAsync: undefined,
    }),
  ],
  ["the in-page engine", () => createInPageDatabase({ load: async () => undefined, save: async () => {} })],
];

const addSale = (db: SqlHandle, id: string) => db.runAsync("INSERT INTO sales VALUES (?, ?)", id, "shift");
/**
 * Lists the ids in insertion order; `group_concat` over no rows gives NULL, so an empty table
 * reads as null.
 */
const sales = (db: SqlHandle) => selectValue(db, "SELECT group_concat(id ORDER BY rowid) FROM sales");

describe.each(ENGINES)("a local transaction on %s", (_engine, createRaw) => {
  async function open(): Promise<LocalDatabase> {
    const db = createSerializedSqliteDatabase(await createRaw());
    await db.execAsync(`
      PRAGMA foreign_keys = ON;
      CREATE TABLE shifts (id TEXT PRIMARY KEY);
      CREATE TABLE sales (id TEXT PRIMARY KEY, shift_id TEXT REFERENCES shifts(id) ON DELETE CASCADE);
      INSERT INTO shifts VALUES ('shift');`);
    return db;
  }

  it("commits before any later statement runs, and hands back its value", async () => {
    const db = await open();
    // Left unawaited, so that "c" is queued while the transaction still holds the turn.
    const transaction = withLocalTransaction(db, async (tx) => {
      await addSale(tx, "a");
      await new Promise((resolve) => setTimeout(resolve));
      await addSale(tx, "b");
      return sales(tx);
    });
    await addSale(db, "c");
    expect(await transaction).toBe("a,b");
    expect(await sales(db)).toBe("a,b,c");
  });

  it("rolls back only its own writes, and the queue goes on", async () => {
    const db = await open();
    const refusal = new Error("Sin saldo");
    // All three are queued before the first settles: a failed transaction and a failed statement
    // must each free the turn for the next.
    const outcomes = await Promise.allSettled([
      withLocalTransaction(db, async (tx) => {
        await addSale(tx, "lost");
        throw refusal;
      }),
      db.runAsync("INSERT INTO nowhere VALUES (1)"),
      addSale(db, "kept"),
    ]);
    expect(outcomes).toMatchObject([{ reason: refusal }, { status: "rejected" }, { value: { changes: 1 } }]);
    expect(await sales(db)).toBe("kept");
  });

  it("waits for reads made together, which nest and never see it halfway", async () => {
    const db = await open();
    const reads = readTogether(db, async (db) => {
      const before = await sales(db);
      await new Promise((resolve) => setTimeout(resolve));
      // The inner `db` is the handle lent for this turn, not a serialized one, so the nested call
      // runs its reads at once. Queued instead, it would wait for the turn that its own caller
      // holds.
      return [before, ...(await readTogether(db, (db) => Promise.all([sales(db), sales(db)])))];
    });
    // Queued behind the reads, so all three of them still find the table empty.
    const insideTransaction = withLocalTransaction(db, async (tx) => {
      await addSale(tx, "a");
      return readTogether(tx, sales);
    });
    expect(await reads).toEqual([null, null, null]);
    expect(await insideTransaction).toBe("a");
  });

  it("is not seen halfway by reads that go on after the one beside them has failed", async () => {
    const db = await open();
    const halfway = Promise.withResolvers<void>();
    let lateRead: Promise<unknown> | undefined;
    const reads = readTogether(db, (db) => {
      // This read starts only once the transaction has written "a". By then the failed read beside
      // it has ended the turn and `readTogether` has put the queued methods into the handle, so
      // the read waits for the commit and sees "a,b" instead of "a".
      lateRead = halfway.promise.then(() => sales(db));
      return Promise.all([db.getAllAsync("SELECT * FROM nowhere"), lateRead]);
    });
    const transaction = withLocalTransaction(db, async (tx) => {
      await addSale(tx, "a");
      halfway.resolve();
      await new Promise((resolve) => setTimeout(resolve));
      await addSale(tx, "b");
    });
    await expect(reads).rejects.toThrow("no such table");
    await transaction;
    expect(await lateRead).toBe("a,b");
  });

  it("with foreign keys off cascades nothing, whatever is queued beside it, and turns them back on", async () => {
    const db = await open();
    await addSale(db, "a");
    // The second statement has to wait until the whole switch is over. Run between the switch and
    // the delete, it would restore the cascade and sale "a" would vanish with its shift.
    await Promise.all([
      withForeignKeysOff(db, (tx) => tx.runAsync("DELETE FROM shifts")),
      db.execAsync("PRAGMA foreign_keys = ON"),
    ]);
    expect(await sales(db)).toBe("a");

    await expect(withForeignKeysOff(db, () => Promise.reject(new Error("Sin red")))).rejects.toThrow(
      "Sin red",
    );
    // The shift was deleted above, so this insert is refused only if enforcement came back on even
    // though the work had failed.
    await expect(addSale(db, "orphan")).rejects.toThrow(/FOREIGN KEY/);
  });
});

it("tries no plain transaction when the host refuses to begin an exclusive one", async () => {
  const { bridge } = createTestBridge();
  const beginTransaction = vi.fn(() => Promise.reject(new Error("database is locked")));
  const db = createDesktopDatabase({ db: { ...bridge.db, beginTransaction } });
  await expect(withLocalTransaction(db, async () => {})).rejects.toThrow("database is locked");
  // Only an error saying that the exclusive method is not supported leads to the plain
  // transaction; a fallback here would show as a second call.
  expect(beginTransaction.mock.calls).toEqual([[true]]);
});

it("starts no further read after one fails", async () => {
  const third = vi.fn(async () => 3);
  // The reads are passed as functions, so the third does not begin until the loop reaches it.
  const reads = [async () => 1, () => Promise.reject(new Error("Sin tabla")), third];
  await expect(runSqliteReadsSequentially(reads)).rejects.toThrow("Sin tabla");
  expect(third).not.toHaveBeenCalled();
});

it("opens again after a failed open, and then shares one open among all callers", async () => {
  const db = createBlankDatabase();
  installTestPage(db);
  db.failStatement(1);
  await expect(openDarvoDatabase()).rejects.toThrow(INJECTED_FAILURE);

  db.statements.length = 0;
  const [first, second] = await Promise.all([openDarvoDatabase(), openDarvoDatabase()]);
  expect(first).toBe(second);
  expect(db.statements).toEqual(["PRAGMA busy_timeout = 5000;", "PRAGMA journal_mode = WAL;"]);
});
