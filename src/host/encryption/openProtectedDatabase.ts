/*
 * Runs the start-up loop of the encrypted local database. The key is read once; each pass then
 * classifies the database file and its backup, turns those states and the key's status into one
 * action, and runs the step for it. A step that returns a database ends the loop, while null means
 * that files have moved and the next pass must look again. One `Startup` object lives through the
 * passes and carries the key and the mark of a finished restore.
 */
import type { DesktopDatabase } from "../database/desktopDatabase.ts";
import { messageOf } from "../errors.ts";
import { removeWithSides, STAGE_SUFFIX } from "./databaseFiles.ts";
import { bestEffort } from "./dbLog.ts";
import { type BakState, bakState, type MainState, mainState } from "./fileStates.ts";
import type { KeyReadResult, KeyStore } from "./keyFileStore.ts";
import { decideStartupAction } from "./startupAction.ts";
import { DbStartupError } from "./startupError.ts";
import { currentKey, STARTUP_STEPS, type Startup, type StartupOptions } from "./startupSteps.ts";

/**
 * Setting a log aside, restoring a backup and migrating it can take three passes. The bound ends a
 * start whose files never settle.
 */
const MAX_PASSES = 4;

/**
 * Opens the database from whatever state the data folder is in: examine, decide, act, and look again.
 * The result is encrypted, except for a run after a failed migration. Fails with `DbStartupError`.
 */
export function openProtectedDatabase(options: StartupOptions): DesktopDatabase {
  const available = isProtectionAvailable(options.keyStore);
  // Without protection "absent" is only a filler: the decision aborts on availability before it
  // looks at the status.
  const key: KeyReadResult = available ? readKey(options.keyStore) : { status: "absent" };
  const startup: Startup = { ...options, now: options.now ?? Date.now, key, restored: false };

  // `restoreFromBak` clears the same stage file before it copies, so no later step depends on this
  // removal.
  if (available) {
    bestEffort(options.log, "limpiar la copia de restauracion huerfana", () =>
      removeWithSides(options.file + STAGE_SUFFIX),
    );
  }
  for (let pass = 0; pass < MAX_PASSES; pass++) {
    const database = runPass(startup, available);
    if (database) return database;
  }
  throw new DbStartupError("OPEN_FAILED", "No se pudo abrir la base local.");
}

function isProtectionAvailable(keyStore: KeyStore): boolean {
  try {
    return keyStore.isAvailable();
  } catch {
    return false;
  }
}

/**
 * A throw counts as "io-error", which aborts. Treating it as "absent" could lead to a second key
 * beside an existing one.
 */
function readKey(keyStore: KeyStore): KeyReadResult {
  try {
    return keyStore.read();
  } catch (error) {
    return { status: "io-error", reason: messageOf(error) };
  }
}

function runPass(startup: Startup, available: boolean): DesktopDatabase | null {
  const { status } = startup.key;
  // With any other status the decision aborts before it reads the file states. The log then shows
  // "missing" and "none" for files that nobody looked at.
  const mayExamine = available && (status === "ok" || status === "absent");
  let stage = "examinar";
  try {
    const main = mayExamine ? mainState(startup.file, currentKey(startup)) : "missing";
    const backup = mayExamine ? examineBackup(startup.file, main) : "none";
    const action = decideStartupAction(available, status, main, backup);
    stage = action;
    startup.log(`arranque: archivo=${main}, respaldo=${backup}, llave=${status} -> ${action}`);
    return STARTUP_STEPS[action](startup, main);
  } catch (error) {
    // Keeps the code that a step chose, since the error box is picked by it; other errors become
    // OPEN_FAILED.
    if (error instanceof DbStartupError) throw error;
    startup.log(`ERROR: no se pudo abrir la base (${stage}): ${messageOf(error)}`);
    throw new DbStartupError("OPEN_FAILED", `No se pudo abrir la base local: ${messageOf(error)}`);
  }
}

/** A backup that can't be examined stops the start only when the database itself is not sound. */
function examineBackup(file: string, main: MainState): BakState {
  try {
    return bakState(file);
  } catch (error) {
    // Beside a "plaintext" database the start goes on to migrate. Beside a "missing" one the error
    // is rethrown, because going on would create an empty database while a backup may still hold
    // data.
    if (main === "keyed-ok" || main === "plaintext") return "unusable";
    throw error;
  }
}
