/*
 * Encrypts a plain database and returns it open, or finds the best database to open when that
 * fails. After an error, the kind of the main file tells whether the swap had happened: a plain
 * file is used as it is, and otherwise the backup is restored. If the restore fails too, the
 * encrypted file is tried before the start is given up.
 */
import { basename } from "node:path";
import { MUST_EXIST } from "../database/connection.ts";
import { DesktopDatabase } from "../database/desktopDatabase.ts";
import { messageOf } from "../errors.ts";
import { BAK_SUFFIX, removeWithSides, WORK_SUFFIX } from "./databaseFiles.ts";
import { bestEffort, type DbLog } from "./dbLog.ts";
import { type FileKind, fileKind } from "./fileStates.ts";
import { type MigrationHooks, migratePlaintext } from "./migratePlaintext.ts";
import { restoreFromBak } from "./restoreFromBak.ts";
import { DbStartupError } from "./startupError.ts";

interface Migration {
  file: string;
  keyHex: string;
  log: DbLog;
  hooks: MigrationHooks | undefined;
  now(): number;
}

/** When the encryption fails the till goes on with the plain database, and the next start tries again. */
export function migrateAndOpen(migration: Migration): DesktopDatabase {
  const { file, keyHex, log } = migration;
  const startedAt = Date.now();
  let database: DesktopDatabase;
  try {
    migratePlaintext(file, keyHex, migration.hooks);
    // Opened inside the try, while the backup still exists: a database that was swapped in but
    // doesn't open can then be restored.
    database = new DesktopDatabase(file, { keyHex, ...MUST_EXIST });
  } catch (error) {
    log(`ERROR: fallo la migracion a base cifrada: ${messageOf(error)}`);
    return recover(migration);
  }
  log(`base plana migrada a SQLCipher 4 en ${Date.now() - startedAt} ms`);
  // The migration stands even if this fails; the failure is only logged.
  bestEffort(log, "borrar el respaldo .pre-encryption.bak", () => {
    removeWithSides(file + BAK_SUFFIX);
    log("respaldo borrado");
  });
  return database;
}

function recover(migration: Migration): DesktopDatabase {
  const { file, log } = migration;
  bestEffort(log, "borrar la copia de trabajo", () => removeWithSides(file + WORK_SUFFIX));

  // A missing file counts as swapped too, so the backup is also tried when the main file is gone.
  const wasSwapped = examineAfterFailure(migration) !== "plaintext";
  if (wasSwapped) {
    try {
      restoreFromBak(file, migration.now(), log);
      log("base restaurada desde el respaldo");
    } catch (error) {
      // Returns before the removal below, because the backup may now be the only readable copy.
      return openDespiteFailedRestore(migration, error);
    }
  }
  // The main file is plain again or was never replaced, so the backup is spare; the next attempt
  // makes a fresh one.
  bestEffort(log, "borrar el respaldo", () => removeWithSides(file + BAK_SUFFIX));
  log("esta sesion usa la base SIN cifrar; se reintentara al abrir de nuevo");
  return new DesktopDatabase(file, MUST_EXIST);
}

/** Without seeing the file nothing is restored: that would set aside a database that may be sound. */
function examineAfterFailure({ file, log }: Migration): FileKind {
  try {
    return fileKind(file);
  } catch (error) {
    log(`ERROR: no se pudo examinar la base tras la falla (${messageOf(error)}); no se toca nada`);
    throw new DbStartupError("OPEN_FAILED", `No se pudo examinar la base local: ${messageOf(error)}`);
  }
}

function openDespiteFailedRestore({ file, keyHex, log }: Migration, restoreError: unknown): DesktopDatabase {
  const reason = messageOf(restoreError);
  log(`ERROR: no se pudo restaurar el respaldo (se conserva ${basename(file + BAK_SUFFIX)}): ${reason}`);
  try {
    const database = new DesktopDatabase(file, { keyHex, ...MUST_EXIST });
    log("se usa la base cifrada que quedo en su lugar");
    return database;
  } catch {
    // Gives the reason of the failed restore, not that of this second opening.
    throw new DbStartupError("OPEN_FAILED", `No se pudo abrir ni restaurar la base local: ${reason}`);
  }
}
