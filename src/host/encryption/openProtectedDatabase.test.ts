/*
 * Runs the whole opening of the database on real files in a temporary folder and checks what is
 * served and which files remain. `dataFolder` sets the scene, and each `start` opens the database,
 * counts the sales and closes it again. Hooks and vetoed file steps break a start at a chosen
 * point, and a second start on the same folder shows whether the data survived. The veto has to be
 * lifted before a start that is meant to succeed.
 */
import fs from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { createAesCipher } from "#dev/shell/aesCipher.ts";
import { temporaryFolder } from "#dev/testing/temporaryFolder.ts";
import { openHandle, withConnection } from "../database/connection.ts";
import { fileKind } from "./fileStates.ts";
import { createKeyFileStore, generateKeyHex } from "./keyFileStore.ts";
import { openProtectedDatabase } from "./openProtectedDatabase.ts";
import type { StartupOptions } from "./startupSteps.ts";

/**
 * The count that identifies the original data; a newly created database gives 0.
 */
const SALES = 300;
const BACKUP = "pos.db.pre-encryption.bak";

function dataFolder() {
  const folder = temporaryFolder();
  const path = (name: string) => join(folder, name);
  const keyStore = createKeyFileStore(path("db-key.bin"), createAesCipher());
  const log: string[] = [];
  const names = () => fs.readdirSync(folder).sort();
  return {
    path,
    keyStore,
    log,
    names,
    /** The engine's shared-memory file is only an index, which any reader rebuilds. */
    contents: () =>
      names().flatMap((name) => (name.endsWith("-shm") ? [] : [[name, fs.readFileSync(path(name), "hex")]])),
    /** Leaves the database as a power cut would: with the sales still in the write-ahead log. */
    writeDatabase(name: string, keyHex: string | null = null, journalMode = "WAL") {
      const source = join(temporaryFolder(), "source.db");
      const connection = openHandle(source, keyHex);
      // The quote in the table name exercises the escaping in `snapshotOf`, and the version 47
      // lets a test see that it survives the encryption.
      connection.exec(`
        PRAGMA journal_mode = ${journalMode}; PRAGMA user_version = 47;
        CREATE TABLE "sa""les" AS WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n LIMIT ${SALES})
          SELECT i, 'tacos al pastor' AS item FROM n`);
      // Copied while the connection is open, because closing the last one would empty the log into
      // the database and delete it.
      for (const side of journalMode === "WAL" ? ["", "-wal"] : [""])
        fs.copyFileSync(source + side, path(name + side));
      connection.close();
    },
    /** One start of the host, and what it found. */
    async start(options: Partial<StartupOptions> = {}) {
      const defaults = {
        file: path("pos.db"),
        keyStore,
        log: (line: string) => log.push(line),
        // A fixed time makes the set-aside name predictable: `pos.db.unreadable-7`.
        now: () => 7,
      };
      const db = openProtectedDatabase({ ...defaults, ...options });
      // A new database has no such table, so the query fails and counts as 0 sales.
      const row = await db.getFirst(`SELECT count(*) AS n FROM "sa""les"`, []).catch(() => null);
      db.close();
      return { encrypted: db.encrypted, sales: row?.n ?? 0 };
    },
  };
}

type Data = ReturnType<typeof dataFolder>;

const powerCut = () => {
  throw new Error("corte de luz");
};

/** Lets `mayRun` veto each file step of the host. Gives the way to end that. */
function interceptFileSteps(mayRun: (path: string) => boolean): () => void {
  const spies = (["copyFileSync", "renameSync", "rmSync", "fsyncSync", "openSync", "statSync"] as const).map(
    (step) => {
      const real = fs[step] as (...args: unknown[]) => never;
      return vi.spyOn(fs, step).mockImplementation((...args: unknown[]) => {
        // Only the first argument is judged: the source of a copy or rename, and for `fsyncSync` a
        // descriptor number in place of a path.
        if (mayRun(String(args[0]))) return real(...args);
        throw Object.assign(new Error("error de disco"), { code: "EIO" });
      });
    },
  );
  function restore(): void {
    for (const spy of spies) spy.mockRestore();
    syncBuiltinESMExports();
  }
  syncBuiltinESMExports();
  // Registered as well as returned, so the real functions come back even if the test fails before
  // calling it.
  onTestFinished(restore);
  return restore;
}

describe("a plain database", () => {
  it("ends encrypted and whole, with no plain copy left and the key in no log", async () => {
    const data = dataFolder();
    data.writeDatabase("pos.db");
    expect(await data.start()).toEqual({ encrypted: true, sales: SALES });

    const key = data.keyStore.read();
    if (key.status !== "ok") throw new Error("No key was written.");
    // The exact list also rules out a leftover work copy or side file.
    expect(data.names()).toEqual(["db-key.bin", "pos.db"]);
    expect(fs.readFileSync(data.path("pos.db"), "latin1")).not.toContain("tacos");
    expect(
      withConnection(data.path("pos.db"), key.keyHex, (c) => c.pragma("user_version", { simple: true })),
    ).toBe(47);
    expect(data.log[0]).toBe("arranque: archivo=plaintext, respaldo=none, llave=absent -> migrate");
    expect(data.log.join()).not.toContain(key.keyHex);
  });

  // The second value lists the files set aside. Only after the swap is there an encrypted file
  // that has to give way to the backup.
  it.each([
    ["afterBackup", []],
    ["afterRekey", []],
    ["afterSwap", ["pos.db.unreadable-7"]],
  ])(
    "serves this run unencrypted after a failure at %s, and is encrypted at the next start",
    async (hook, aside) => {
      const data = dataFolder();
      data.writeDatabase("pos.db");
      expect(await data.start({ hooks: { [hook]: powerCut } })).toEqual({ encrypted: false, sales: SALES });
      expect(data.names()).toEqual(["db-key.bin", "pos.db", ...aside]);
      expect(await data.start()).toEqual({ encrypted: true, sales: SALES });
    },
  );

  // With `failing` at 3, the first rule refuses step 3 alone, so the recovery can still work; the
  // second refuses step 3 and all later ones, recovery included.
  it.each([
    ["one file step fails", (step: number, failing: number) => step !== failing],
    ["every file step fails from some point on", (step: number, failing: number) => step < failing],
  ])("loses nothing when %s, whichever it is", async (_case, mayRun) => {
    let failing = 0;
    let steps: number;
    // Each round uses a new folder and moves the failure one step further. If an undisturbed start
    // takes n steps, numbered from 0, the round with `failing` at n meets no failure, and the loop
    // ends there.
    do {
      const data = dataFolder();
      data.writeDatabase("pos.db");
      steps = 0;
      const restore = interceptFileSteps(() => mayRun(steps++, failing));
      const interrupted = await data.start().catch((error: Error) => error.name);
      restore();

      // An interrupted start may refuse to open or may serve all the sales, but it must not serve
      // a database without them.
      expect(interrupted).toBeOneOf(["DbStartupError", expect.objectContaining({ sales: SALES })]);
      expect(await data.start(), `step ${failing}`).toEqual({ encrypted: true, sales: SALES });
      expect(data.names()).not.toContain(BACKUP);
    } while (failing++ < steps);
    // `failing` ends at n + 1, so this demands at least 25 counted steps and shows that the
    // interception really reached the host's modules.
    expect(failing).toBeGreaterThan(25);
  });

  it("comes back from its backup when the recovery itself is cut short", async () => {
    const data = dataFolder();
    data.writeDatabase("pos.db");
    // Refuses steps on the staged copy only while `pos.db` is absent: the gap in which neither the
    // encrypted nor the restored database is in place.
    const restore = interceptFileSteps(
      (path) => !(path.endsWith(".restoring") && !fs.existsSync(data.path("pos.db"))),
    );
    await expect(data.start({ hooks: { afterSwap: powerCut } })).rejects.toThrow(
      "No se pudo abrir ni restaurar la base local: error de disco",
    );
    restore();
    expect(await data.start()).toEqual({ encrypted: true, sales: SALES });
  });
});

describe("a database that doesn't open with the key", () => {
  // The database is encrypted with one random key and the store holds another.
  function withWrongKey() {
    const data = dataFolder();
    data.writeDatabase("pos.db", generateKeyHex());
    data.keyStore.write(generateKeyHex());
    return data;
  }

  it.each([
    [false, "Se cancelo el arranque con una base nueva.", 0],
    [true, "Se cancelo la restauracion del respaldo.", SALES],
  ])("stays untouched unless the person agrees (with a backup: %s)", async (hasBackup, declined, sales) => {
    const data = withWrongKey();
    // Outside write-ahead-log mode the backup is complete in a single file.
    if (hasBackup) data.writeDatabase(BACKUP, null, "DELETE");
    const before = data.contents();
    // No `confirmQuarantine` is passed here, which has to count as a refusal.
    await expect(data.start()).rejects.toMatchObject({ code: "QUARANTINE_DECLINED", message: declined });
    expect(data.contents()).toEqual(before);

    const confirmQuarantine = vi.fn(() => true);
    expect(await data.start({ confirmQuarantine })).toEqual({ encrypted: true, sales });
    expect(confirmQuarantine).toHaveBeenCalledExactlyOnceWith("pos.db.unreadable-7");
    const kept = before.filter(([name]) => name !== BACKUP);
    // Only the start of the name changes, so `pos.db-wal` becomes `pos.db.unreadable-7-wal`. The
    // key file passes through unrenamed and so must keep its bytes.
    const setAside = kept.map(([name, bytes]) => [name?.replace("pos.db", "pos.db.unreadable-7"), bytes]);
    expect(data.contents()).toEqual(expect.arrayContaining(setAside));
  });

  // The first case spoils the file itself, which the store reports as a status; the other two make
  // the store throw.
  it.each([
    ["KEY_UNREADABLE", "holds garbage", (data: Data) => fs.writeFileSync(data.path("db-key.bin"), "garbage")],
    [
      "OPEN_FAILED",
      "can't be read now",
      (data: Data) => vi.spyOn(data.keyStore, "read").mockImplementation(powerCut),
    ],
    [
      "NO_SECURE_STORAGE",
      "has no protection",
      (data: Data) => vi.spyOn(data.keyStore, "isAvailable").mockImplementation(powerCut),
    ],
  ])("ends the start with %s, changing nothing, when the key %s", async (code, _case, spoil) => {
    const data = withWrongKey();
    spoil(data);
    const before = data.contents();
    // Consent is given in advance, so an unchanged folder shows that it isn't enough when the key
    // can't be judged.
    await expect(data.start({ confirmQuarantine: () => true })).rejects.toMatchObject({ code });
    expect(data.contents()).toEqual(before);
  });
});

it("never takes a database that is only in use for one with another key", async () => {
  const data = dataFolder();
  const keyHex = generateKeyHex();
  data.writeDatabase("pos.db", keyHex, "DELETE");
  data.keyStore.write(keyHex);
  // The lock makes the database fail to open although the key is right. That failure must not lead
  // to quarantine, even with consent.
  const holder = openHandle(data.path("pos.db"), keyHex).exec("BEGIN EXCLUSIVE");
  await expect(data.start({ confirmQuarantine: () => true })).rejects.toMatchObject({ code: "OPEN_FAILED" });

  holder.close();
  expect(await data.start()).toEqual({ encrypted: true, sales: SALES });
});

describe("a missing database", () => {
  it("keeps an orphaned write-ahead log from the engine", async () => {
    const data = dataFolder();
    // An empty file counts as missing, and the log with content beside it makes the state
    // `orphan-wal`.
    fs.writeFileSync(data.path("pos.db"), "");
    fs.writeFileSync(data.path("pos.db-wal"), "ventas");
    expect(await data.start()).toEqual({ encrypted: true, sales: 0 });
    expect(fs.readFileSync(data.path("pos.db.unreadable-7-wal"), "utf8")).toBe("ventas");
  });

  it("is created anew beside a backup that is really damaged", async () => {
    const data = dataFolder();
    data.writeDatabase(BACKUP, null, "DELETE");
    // The header survives the cut, so the file still looks like a plain database and its damage
    // shows only once it is opened and checked.
    fs.truncateSync(data.path(BACKUP), 5000);
    expect(await data.start()).toEqual({ encrypted: true, sales: 0 });
    expect(data.log[0]).toContain("respaldo=unusable");
  });

  it("is not replaced by an empty one while its backup is only locked", async () => {
    const data = dataFolder();
    data.writeDatabase(BACKUP, null, "DELETE");
    // The refusal carries EIO, which `bakState` doesn't take for damage, so it throws and the
    // start ends.
    const unlock = interceptFileSteps((path) => !path.endsWith(BACKUP));
    await expect(data.start()).rejects.toMatchObject({ code: "OPEN_FAILED" });
    // Neither a new database nor a key may have been written.
    expect(data.names()).toEqual([BACKUP]);

    unlock();
    expect(await data.start()).toEqual({ encrypted: true, sales: SALES });
    expect(fileKind(data.path("pos.db"))).toBe("other");

    // The backup can't be examined again, but this time the main database is there and must open
    // regardless.
    interceptFileSteps((path) => !path.endsWith(BACKUP));
    expect(await data.start(), "a sound database opens all the same").toEqual({
      encrypted: true,
      sales: SALES,
    });
  });
});
