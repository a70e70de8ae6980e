/*
 * Runs the database class on real encrypted files in temporary folders. The statement tests look
 * at binding, result shapes and the statement cache; the transaction tests look at the lock,
 * foreign keys, failures and the idle timeout. Many of them end with a count made without a
 * transaction id, which can answer only when the lock is free, so it proves the release as well as
 * the stored rows.
 */
import { join } from "node:path";
import Database from "better-sqlite3-multiple-ciphers";
import { afterEach, describe, expect, it, onTestFinished, vi } from "vitest";
import { captureConsole } from "#dev/testing/captureConsole.ts";
import { temporaryFolder } from "#dev/testing/temporaryFolder.ts";
import { DesktopDatabase } from "./desktopDatabase.ts";

async function openDatabase() {
  const db = new DesktopDatabase(join(temporaryFolder(), "test.db"), { keyHex: "a".repeat(64) });
  onTestFinished(() => db.close());
  // The reference is deferred, so a line without an order is accepted at first and fails at
  // COMMIT, which is how the tests below provoke a failed commit.
  await db.exec(`
    CREATE TABLE orders (id INTEGER PRIMARY KEY, note);
    CREATE TABLE lines (order_id REFERENCES orders DEFERRABLE INITIALLY DEFERRED);`);
  const count = async (table = "orders") => (await db.getFirst(`SELECT count(*) AS n FROM ${table}`, []))?.n;
  // With an id the insert joins that transaction; without one it queues for the lock.
  const addOrder = (txId?: string, note = "") => db.run("INSERT INTO orders (note) VALUES (?)", [note], txId);
  return { db, count, addOrder };
}

afterEach(() => vi.useRealTimers());

it("reads the format that devices have on their disks, and flushes every commit", async () => {
  const file = join(temporaryFolder(), "stored.db");
  const keyHex = "a".repeat(64);
  const stored = new Database(file);
  // Written with the driver directly, so a change to the class's own key settings can't go
  // unnoticed. The cipher must be chosen before the key is given.
  for (const setting of ["cipher = 'sqlcipher'", "legacy = 4", `key = "x'${keyHex}'"`])
    stored.pragma(setting);
  stored.exec("CREATE TABLE sales AS SELECT 85 AS total").close();

  const db = new DesktopDatabase(file, { keyHex });
  onTestFinished(() => db.close());
  expect(await db.getAll("SELECT total FROM sales", [])).toEqual([{ total: 85 }]);
  // 2 is SQLite's number for FULL.
  expect(await db.getFirst("PRAGMA synchronous", [])).toEqual({ synchronous: 2 });
});

describe("statements", () => {
  it("binds booleans, absent values, big integers and bytes; a number is always REAL", async () => {
    const { db } = await openDatabase();
    const row = await db.getFirst(
      "SELECT ? AS a, ? AS b, ? AS c, typeof(?) AS d, typeof(?) AS e, hex(?) AS f",
      [true, false, undefined, 5n, 5, Uint8Array.of(255)],
    );
    expect(row).toEqual({ a: 1, b: 0, c: null, d: "integer", e: "real", f: "FF" });
  });

  it("runs a read that has no result columns, and refuses two statements where one is expected", async () => {
    const { db, count } = await openDatabase();
    // An INSERT without RETURNING has no rows to read, so it is run instead and answers null, or
    // an empty list from `getAll`.
    expect(await db.getFirst("INSERT INTO orders (id) VALUES (1)", [])).toBeNull();
    expect(await db.getAll("INSERT INTO orders (id) VALUES (2)", [])).toEqual([]);
    expect(await db.getFirst("INSERT INTO orders (id) VALUES (3) RETURNING id", [])).toEqual({ id: 3 });
    await expect(db.run("DELETE FROM orders; SELECT 1", [])).rejects.toThrow();
    // Still three rows: the pair was refused before its DELETE could run.
    expect(await count()).toBe(3);
  });

  it("never answers from a kept statement with a stale schema or setting", async () => {
    const { db, addOrder } = await openDatabase();
    await addOrder();
    // Puts this statement in the cache, so the same text after the ALTER meets the kept copy.
    await db.getAll("SELECT * FROM orders", []);
    await db.exec("ALTER TABLE orders ADD COLUMN tip DEFAULT 7");
    expect(await db.getAll("SELECT * FROM orders", [])).toEqual([{ id: 1, note: "", tip: 7 }]);

    for (const value of [0, 1, 0]) {
      await db.run(`PRAGMA foreign_keys = ${value}`, []);
      expect(await db.getFirst("PRAGMA foreign_keys", [])).toEqual({ foreign_keys: value });
    }
  });
});

describe("transactions", () => {
  it("makes everyone else wait, in order of arrival", async () => {
    const { db, addOrder } = await openDatabase();
    const first = await db.begin(false);
    // Not awaited, since it can't finish until the first transaction ends. `second` then queues
    // behind it.
    const outside = addOrder(undefined, "outside");
    const second = db.begin(true);
    await addOrder(first, "rolled back");
    await db.end(first, false);
    await outside;

    expect(await second).toBe("tx2");
    // An id that has ended is refused even though another transaction is open.
    await expect(db.end(first, true)).rejects.toThrow("Transaccion tx1 no esta abierta.");
    expect(await db.getAll("SELECT note FROM orders", [], "tx2")).toEqual([{ note: "outside" }]);
    await db.end("tx2", true);
  });

  it.each([1, 0])(
    "an exclusive one runs without foreign keys and leaves the setting at %i",
    async (setting) => {
      const { db, count } = await openDatabase();
      await db.exec(`PRAGMA foreign_keys = ${setting}`);
      const txId = await db.begin(true);
      // No order 99 exists, so with foreign keys on this would fail at the commit.
      await db.run("INSERT INTO lines VALUES (99)", [], txId);
      await db.end(txId, true);
      expect(await count("lines")).toBe(1);
      expect(await db.getFirst("PRAGMA foreign_keys", [])).toEqual({ foreign_keys: setting });
    },
  );

  it("stays open after a failed statement, and leaves nothing after a failed commit", async () => {
    const { db, count, addOrder } = await openDatabase();
    const txId = await db.begin(false);
    // An error in a statement leaves the engine's transaction open, so the calls after it still
    // belong to it.
    await expect(db.exec("SELECT nothing_here", txId)).rejects.toThrow("no such column");
    await addOrder(txId);
    await db.run("INSERT INTO lines VALUES (99)", [], txId);
    // SQLite keeps the transaction open after such a COMMIT, so the class has to roll it back
    // itself.
    await expect(db.end(txId, true)).rejects.toThrow("FOREIGN KEY");
    expect(await count()).toBe(0);
  });

  it("passes the lock on and restores foreign keys when it can't begin", async () => {
    const { db } = await openDatabase();
    // Makes BEGIN IMMEDIATE fail at a point where foreign keys are already off.
    await db.exec("PRAGMA query_only = ON");
    await expect(db.begin(true)).rejects.toThrow("readonly");
    expect(await db.getFirst("PRAGMA foreign_keys", [])).toEqual({ foreign_keys: 1 });
  });

  it.each([true, false])("is all or nothing on a full disk (commit: %s)", async (commit) => {
    const { db, count, addOrder } = await openDatabase();
    await db.exec("PRAGMA max_page_count = 10");
    const txId = await db.begin(true);
    await addOrder(txId);
    // 100,000 characters can't fit in ten pages of 4,096 bytes, and the engine then rolls back by
    // itself.
    await expect(addOrder(txId, "x".repeat(100_000))).rejects.toThrow("disk is full");
    // This small row would fit, and would be committed on its own outside the lost transaction, so
    // the first error is repeated instead.
    await expect(addOrder(txId)).rejects.toThrow("disk is full");

    // A commit must report the loss, while a rollback has nothing left to undo and succeeds.
    if (commit) await expect(db.end(txId, true)).rejects.toThrow("disk is full");
    else await db.end(txId, false);
    expect(await count()).toBe(0);
  });

  it("is rolled back after 60 s without a call that carries its id", async () => {
    const { db, count, addOrder } = await openDatabase();
    const log = captureConsole();
    vi.useFakeTimers();
    const txId = await db.begin(true);
    vi.advanceTimersByTime(59_000);
    // Restarts the 60 s. The count on the next line carries no id, so it waits without extending
    // anything.
    await addOrder(txId);
    const waiting = count();
    // 118 s since the start, but 59 s since the last call with the id, so nothing has been
    // reverted yet.
    vi.advanceTimersByTime(59_000);
    expect(log).toEqual([]);

    vi.advanceTimersByTime(1000);
    expect(await waiting).toBe(0);
    expect(log).toEqual(["[tolmar-db] transaccion tx1 revertida: timeout por inactividad"]);
  });
});
