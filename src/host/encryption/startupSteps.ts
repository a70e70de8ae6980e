/*
 * Holds the step for each start-up action. A step opens a database, returns null after moving
 * files so that they are examined again, or throws to end the start. Steps share the `Startup`
 * object: `ensureKey` stores a new key in it and `restoreBackup` marks that a restore took place.
 * Two orders protect the data: a key is written before it encrypts anything, and the person is
 * asked before an unreadable file is moved.
 */
import { basename } from "node:path";
import { MUST_EXIST } from "../database/connection.ts";
import { DesktopDatabase } from "../database/desktopDatabase.ts";
import { NO_PROTECTION_MESSAGE } from "../secrets/keyCipher.ts";
import { asidePath, BAK_SUFFIX, moveAside, removeWithSides, WORK_SUFFIX } from "./databaseFiles.ts";
import { bestEffort, type DbLog } from "./dbLog.ts";
import type { MainState } from "./fileStates.ts";
import { generateKeyHex, type KeyReadResult, type KeyStore } from "./keyFileStore.ts";
import { migrateAndOpen } from "./migrateAndOpen.ts";
import type { MigrationHooks } from "./migratePlaintext.ts";
import { restoreFromBak } from "./restoreFromBak.ts";
import type { StartupAction } from "./startupAction.ts";
import { DbStartupError } from "./startupError.ts";

export interface StartupOptions {
  file: string;
  keyStore: KeyStore;
  log: DbLog;
  /** Given the name that the unreadable file would get aside, answers whether to go on. Absent means no. */
  confirmQuarantine?(asideName: string): boolean;
  hooks?: MigrationHooks;
  /**
   * Gives the stamp for the names of files set aside; `Date.now` is used when it is absent.
   */
  now?(): number;
}

/** One start of the host, across its passes. */
export interface Startup extends StartupOptions {
  now(): number;
  /**
   * Starts as what the store gave and turns to "ok" when `ensureKey` makes a key, so that later
   * passes examine the files with it.
   */
  key: KeyReadResult;
  /**
   * Allows one restore per start.
   */
  restored: boolean;
}

/** Gives the database, or null when the files have changed and must be examined again. */
type Step = (startup: Startup, main: MainState) => DesktopDatabase | null;

/**
 * The `Record` type makes a new action fail the type check until it has a step here.
 */
export const STARTUP_STEPS: Record<StartupAction, Step> = {
  "abort-no-secure-storage": ({ log }) => {
    log(
      "ERROR: el cifrado del sistema (DPAPI) no esta disponible; no se crea ni se abre una base sin cifrar",
    );
    throw new DbStartupError("NO_SECURE_STORAGE", NO_PROTECTION_MESSAGE);
  },
  "abort-key-unreadable": ({ log, key }) => {
    log(`ERROR: db-key.bin existe pero no se puede usar (${reasonOf(key)}); no se genera otra llave`);
    throw new DbStartupError("KEY_UNREADABLE", "La llave de la base de datos existe pero no se puede leer.");
  },
  "abort-key-io-error": ({ log, key }) => {
    log(
      `ERROR: no se pudo leer db-key.bin (${reasonOf(key)}); no se toca nada, se reintenta al abrir de nuevo`,
    );
    throw new DbStartupError("OPEN_FAILED", "No se pudo leer el archivo de la llave de la base de datos.");
  },
  "preserve-orphan-wal": preserveOrphanWal,
  "create-encrypted": createEncrypted,
  "open-encrypted": openEncrypted,
  "open-encrypted-discard-bak": openAndDiscardBackup,
  // `ensureKey` runs after the spread, so the copied `key` field may still say "absent"; `keyHex`
  // holds the key in force.
  migrate: (startup) => migrateAndOpen({ ...startup, hooks: startup.hooks, keyHex: ensureKey(startup) }),
  "restore-bak": restoreBackup,
  "quarantine-and-create": quarantineAndCreate,
};

/**
 * Null tells the examination that there is no key to try.
 */
export function currentKey({ key }: Startup): string | null {
  return key.status === "ok" ? key.keyHex : null;
}

function reasonOf(key: KeyReadResult): string {
  return "reason" in key ? key.reason : "";
}

/** A new key is on the disk before anything is encrypted with it. */
function ensureKey(startup: Startup): string {
  // An existing key is reused, since files encrypted with it could not be opened with another.
  if (startup.key.status === "ok") return startup.key.keyHex;
  const keyHex = generateKeyHex();
  // If the write throws, `startup.key` stays as it was and the caller never reaches the
  // encryption.
  startup.keyStore.write(keyHex);
  startup.key = { status: "ok", keyHex };
  startup.log("llave de base creada y guardada (db-key.bin, cifrada con DPAPI)");
  return keyHex;
}

/** The engine would discard the log as soon as it opened the empty database. */
function preserveOrphanWal({ file, log, now }: Startup): null {
  const aside = asidePath(file, now());
  moveAside(file, aside);
  log(`ERROR: la base esta vacia pero hay un -wal con datos; se aparto como ${basename(aside)}-wal`);
  // With the files out of the way, the next pass can restore a usable backup or create a new
  // database.
  return null;
}

function createEncrypted(startup: Startup): DesktopDatabase {
  return new DesktopDatabase(startup.file, { keyHex: ensureKey(startup) });
}

/**
 * Used for a file that already opened with this key during the examination, so it passes
 * `MUST_EXIST`, which `createEncrypted` leaves out.
 */
function openEncrypted(startup: Startup): DesktopDatabase {
  return new DesktopDatabase(startup.file, { keyHex: currentKey(startup), ...MUST_EXIST });
}

function openAndDiscardBackup(startup: Startup): DesktopDatabase {
  const { file, log } = startup;
  // The database opens before anything is deleted. If the constructor throws, the backup is still
  // there.
  const database = openEncrypted(startup);
  bestEffort(log, "borrar el respaldo .pre-encryption.bak sobrante", () => {
    removeWithSides(file + BAK_SUFFIX);
    // Comes after the removal, so a removal that throws is not logged as done.
    log("se borro un respaldo .pre-encryption.bak sobrante: la base cifrada abre bien");
  });
  bestEffort(log, "borrar la copia de trabajo sobrante", () => removeWithSides(file + WORK_SUFFIX));
  return database;
}

function restoreBackup(startup: Startup, main: MainState): null {
  const { file, log } = startup;
  // Without this check a restored file that still fails would be restored again on each pass. The
  // throw becomes OPEN_FAILED in `runPass`.
  if (startup.restored) throw new Error("la base sigue ilegible despues de restaurar el respaldo");
  // One stamp serves both the question and the move, so the name that the person approves is the
  // name that the file gets.
  const stamp = startup.now();
  // The backup is older than the encrypted file, so restoring it discards what was sold since.
  if (main === "keyed-fail") {
    const name = basename(asidePath(file, stamp));
    log(
      `ERROR: la base cifrada no abre con la llave y hay un respaldo plano anterior; se pide confirmacion para restaurarlo (la actual se aparta como ${name})`,
    );
    requireConfirmation(startup, name, "Se cancelo la restauracion del respaldo.");
  }
  restoreFromBak(file, stamp, log);
  // Set only after the restore has succeeded. The next pass should then find a plain database and
  // migrate it.
  startup.restored = true;
  log("se restauro la base plana desde el respaldo .pre-encryption.bak; se reintenta cifrar");
  return null;
}

function quarantineAndCreate(startup: Startup): DesktopDatabase {
  const { file, log } = startup;
  // Computed once, for the same reason as in `restoreBackup`: the name shown is the name used.
  const aside = asidePath(file, startup.now());
  const name = basename(aside);
  log(
    `ERROR: la base cifrada no abre con la llave y no hay respaldo valido; se pide confirmacion para apartarla como ${name}`,
  );
  requireConfirmation(startup, name, "Se cancelo el arranque con una base nueva.");
  // Must precede `createEncrypted`, which opens the same path and would otherwise meet the
  // unreadable file.
  moveAside(file, aside);
  log(`la base ilegible se aparto como ${name} y se crea una nueva`);
  return createEncrypted(startup);
}

/**
 * Callers ask before they move anything, so a refusal leaves the files as they were.
 */
function requireConfirmation(startup: Startup, asideName: string, declinedMessage: string): void {
  if (startup.confirmQuarantine?.(asideName)) return;
  startup.log("la persona decidio no continuar; no se toco ningun archivo");
  // This code has no text in the error box, so a person who declined is not shown a failure.
  throw new DbStartupError("QUARANTINE_DECLINED", declinedMessage);
}
