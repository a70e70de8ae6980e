import { applyKey, withConnection } from "../database/connection.ts";
import { copyDurable, moveFile } from "../durableFiles.ts";
import {
  BAK_SUFFIX,
  hasNonEmptyWal,
  removeFiles,
  removeWithSides,
  SIDE_FILES,
  WORK_SUFFIX,
} from "./databaseFiles.ts";
import { fileKind } from "./fileStates.ts";
import { assertIntegrity, snapshotOf } from "./integrity.ts";

/** Run right after those steps; an error counts as a failure of the migration at that point. */
export interface MigrationHooks {
  afterBackup?(): void;
  afterRekey?(): void;
  afterSwap?(): void;
}

/** Encrypts a copy and swaps it in by one rename, so that a power cut at any point loses nothing. */
export function migratePlaintext(file: string, keyHex: string, hooks: MigrationHooks = {}): void {
  const work = file + WORK_SUFFIX;
  removeWithSides(work);
  const before = checkpointAndSnapshot(file);

  copyDurable(file, file + BAK_SUFFIX);
  hooks.afterBackup?.();

  copyDurable(file, work);
  encryptInPlace(work, keyHex);
  hooks.afterRekey?.();
  verifyWorkCopy(work, keyHex, before);

  removeFiles(work, ["-wal", "-shm"]);
  // The plain database's empty side files must not accompany the encrypted one.
  removeFiles(file, SIDE_FILES);
  moveFile(work, file);
  hooks.afterSwap?.();
}

/** Afterwards the database file alone holds all the data, so that a copy of it is complete. */
function checkpointAndSnapshot(file: string): string {
  const snapshot = withConnection(file, null, (connection) => {
    const busy = connection.pragma("wal_checkpoint(TRUNCATE)", { simple: true });
    if (busy) throw new Error("no se pudo vaciar el WAL (checkpoint ocupado)");
    return snapshotOf(connection);
  });
  if (hasNonEmptyWal(file)) throw new Error("el WAL no quedo vacio tras el checkpoint");
  return snapshot;
}

function encryptInPlace(work: string, keyHex: string): void {
  withConnection(work, null, (connection) => {
    // The key of a database in write-ahead-log mode can't be changed.
    connection.pragma("journal_mode = DELETE");
    applyKey(connection, "rekey", keyHex);
  });
}

function verifyWorkCopy(work: string, keyHex: string, before: string): void {
  if (fileKind(work) !== "other") throw new Error("la copia de trabajo sigue en texto plano tras el rekey");
  withConnection(work, keyHex, (connection) => {
    assertIntegrity(connection);
    const after = snapshotOf(connection);
    if (after !== before) {
      throw new Error(`las cuentas no coinciden tras cifrar (antes ${before}, despues ${after})`);
    }
    connection.pragma("journal_mode = WAL");
  });
}
