import Database from "better-sqlite3-multiple-ciphers";
import { codeOf } from "../errors.ts";

export type Connection = InstanceType<typeof Database>;

export interface OpenOptions {
  /** Without it the engine creates an empty database in place of a missing file. */
  mustExist?: boolean;
}

/** For every open but an explicit creation, so that no path silently starts on an empty database. */
export const MUST_EXIST = { mustExist: true } as const;

const KEY_HEX = /^[0-9a-f]{64}$/;

export function isKeyHex(value: unknown): value is string {
  return typeof value === "string" && KEY_HEX.test(value);
}

/** The one failure that means a wrong key or a damaged file; any other may be gone at the next start. */
export function isNotADatabaseError(error: unknown): boolean {
  return codeOf(error) === "SQLITE_NOTADB";
}

export function openHandle(path: string, keyHex: string | null, options: OpenOptions = {}): Connection {
  if (keyHex !== null && !isKeyHex(keyHex)) throw new Error("Llave de base de datos invalida.");
  const connection = new Database(path, { fileMustExist: options.mustExist ?? false });
  try {
    if (keyHex !== null) applyKey(connection, "key", keyHex);
    // The engine verifies a key only when it reads, and that must not wait for the page's first query.
    connection.prepare("SELECT count(*) FROM sqlite_master").get();
    return connection;
  } catch (error) {
    closeQuietly(connection);
    throw error;
  }
}

/** Gives the key in SQLCipher 4's raw form, which spares the key derivation at every open. */
export function applyKey(connection: Connection, setting: "key" | "rekey", keyHex: string): void {
  connection.pragma("cipher = 'sqlcipher'");
  connection.pragma("legacy = 4");
  connection.pragma(`${setting} = "x'${keyHex}'"`);
}

function closeQuietly(connection: Connection): void {
  try {
    connection.close();
  } catch {
    // The caller needs the error that made the open fail, not this one.
  }
}

/** Runs `work` on an existing database and closes it again, whatever happens. */
export function withConnection<Result>(
  path: string,
  keyHex: string | null,
  work: (connection: Connection) => Result,
): Result {
  const connection = openHandle(path, keyHex, MUST_EXIST);
  try {
    return work(connection);
  } finally {
    connection.close();
  }
}
