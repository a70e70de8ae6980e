/*
 * Opens what the host keeps on disk, in a fixed order: the folder, the secure store, then the
 * encrypted database with its key file and log. Both results are stored on the host, and the
 * database is also returned. Any exception on the way is logged, explained where there is a text
 * for it, and turned into null, so the caller has only that to test.
 */
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import type { DesktopDatabase } from "../database/desktopDatabase.ts";
import { createDbLog } from "../encryption/dbLog.ts";
import { createKeyFileStore } from "../encryption/keyFileStore.ts";
import { openProtectedDatabase } from "../encryption/openProtectedDatabase.ts";
import { quarantineMessage, startupErrorMessage } from "../encryption/startupError.ts";
import { DesktopSecureStore } from "../secrets/secureStore.ts";
import type { Host } from "./host.ts";

export const DB_FILE = "dazirero.db";
export const DB_KEY_FILE = "db-key.bin";
/**
 * These two are positions in the buttons array of confirmQuarantine and must change along with it.
 */
const QUIT = 0;
const CONTINUE = 1;

/** Opens the secure store and the database. Gives null, after telling the person, when it can't. */
export function openDataFolder(host: Host): DesktopDatabase | null {
  const { shell, dataFolder } = host;
  try {
    // With recursive set, a folder that already exists is no error.
    mkdirSync(dataFolder, { recursive: true });
    host.secureStore = new DesktopSecureStore(dataFolder, shell.cipher);
    // Logged before the database is opened, so that a failure there has the versions and the
    // cipher's state above it in the log.
    logEnvironment(host);
    host.database = openProtectedDatabase({
      file: join(dataFolder, DB_FILE),
      keyStore: createKeyFileStore(join(dataFolder, DB_KEY_FILE), shell.cipher),
      log: createDbLog(join(dataFolder, "logs", "db.log")),
      confirmQuarantine: (asideName) => confirmQuarantine(host, asideName),
    });
    console.log(`[tolmar] db: ${host.database.path} (cifrada: ${host.database.encrypted ? "si" : "NO"})`);
    return host.database;
  } catch (error) {
    reportStartupFailure(host, error);
    return null;
  }
}

export function reportStartupFailure({ shell, build, dataFolder }: Host, error: unknown): void {
  console.error("[tolmar] no se pudo abrir la base local:", error);
  const text = startupErrorMessage(error, dataFolder);
  // An error without a text gets no box. The box blocks, so the caller quits only after the person
  // has closed it.
  if (text) shell.dialogs.showErrorBlocking(build.productName, text);
}

function logEnvironment({ shell, dataFolder }: Host): void {
  const { shellVersion, webEngineVersion } = shell.facts;
  console.log(`[tolmar] shell ${shellVersion}, node ${process.versions.node}, motor web ${webEngineVersion}`);
  console.log(`[tolmar] userData: ${dataFolder}`);
  console.log(`[tolmar] cifrado del sistema disponible: ${shell.cipher.isAvailable()}`);
}

/** Setting the database aside loses what was not synchronised, so only an explicit choice does it. */
function confirmQuarantine({ shell, build }: Host, asideName: string): boolean {
  const choice = shell.dialogs.showMessageBlocking({
    type: "warning",
    title: build.productName,
    message: "La base de datos de este equipo no se puede abrir",
    detail: quarantineMessage(asideName),
    buttons: ["Salir", "Continuar con una base nueva"],
    defaultId: QUIT,
    cancelId: QUIT,
    noLink: true,
  });
  // Only button 1 agrees. Salir is both the default and the cancel button, so dismissing the box
  // keeps the database where it is.
  return choice === CONTINUE;
}
