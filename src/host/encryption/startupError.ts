/*
 * Turns a failed start into words for the person. Start-up code throws `DbStartupError` with a
 * code, and `startupErrorMessage` maps that code to the paragraphs of the error box. A full disk
 * is not a code that can be thrown: it is found out when the message is built.
 */
import { isDiskFull } from "../durableFiles.ts";

type DbStartupCode = "NO_SECURE_STORAGE" | "KEY_UNREADABLE" | "OPEN_FAILED" | "QUARANTINE_DECLINED";

export class DbStartupError extends Error {
  /**
   * Gives logs and stack traces this name instead of the plain "Error" that is inherited.
   */
  override readonly name = "DbStartupError";
  readonly code: DbStartupCode;

  constructor(code: DbStartupCode, message: string) {
    super(message);
    this.code = code;
  }
}

/**
 * Each pair says what happened and then what to do. The `Record` type demands an entry for each
 * code, and null stands for a code that shows no box.
 */
const BOX_PARAGRAPHS: Record<DbStartupCode | "DISK_FULL", [string, string] | null> = {
  QUARANTINE_DECLINED: null,
  NO_SECURE_STORAGE: [
    "No se puede proteger la base de datos local porque el cifrado de Windows (DPAPI) no esta disponible para este usuario.",
    "Inicia sesion en Windows con tu usuario normal y abre Tolmar de nuevo. Si el problema continua, contacta a soporte.",
  ],
  KEY_UNREADABLE: [
    "No se pudo leer la llave de cifrado de la base de datos de este equipo con este usuario de Windows. No se modifico nada.",
    "Inicia sesion con el usuario de Windows con el que se instalo Tolmar. Si el problema continua, contacta a soporte antes de hacer cualquier otra cosa.",
  ],
  DISK_FULL: [
    "No se pudo abrir la base de datos local porque el disco de este equipo está lleno.",
    "Libera espacio y abre Tolmar de nuevo. Tus ventas siguen guardadas.",
  ],
  OPEN_FAILED: [
    "No se pudo abrir la base de datos local.",
    "Cierra Tolmar y vuelve a abrirlo. Si el problema continua, contacta a soporte.",
  ],
};

/** The text of the error box; none when the person chose to quit. */
export function startupErrorMessage(error: unknown, dataFolder: string): string | null {
  // An error of another type is treated as a general failure to open.
  const code = error instanceof DbStartupError ? error.code : "OPEN_FAILED";
  // The disk is looked at only for OPEN_FAILED, so a key or protection problem keeps its own
  // advice even on a full disk.
  const cause = code === "OPEN_FAILED" && isDiskFull(dataFolder) ? "DISK_FULL" : code;
  return BOX_PARAGRAPHS[cause]?.join("\n\n") ?? null;
}

/**
 * `asideName` is worked out before the file moves, so the person can read where the old data will
 * go while the answer still matters.
 */
export function quarantineMessage(asideName: string): string {
  return `No se pudo abrir la base de datos de este equipo con su llave. Si continúas, se guardará aparte (${asideName}) y este equipo empezará con una base nueva: perderás las ventas que no se hayan sincronizado y tendrás que volver a vincularlo. Contacta a soporte antes de continuar.`;
}

export const UNENCRYPTED_SESSION_NOTICE =
  "La base de datos local no se pudo cifrar en este arranque. Tolmar sigue funcionando y lo intentara de nuevo al abrirse. Si se repite, contacta a soporte.";
