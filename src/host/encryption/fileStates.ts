/*
 * Works out the condition of a database and of its backup from the size, the first bytes and,
 * where those don't settle it, a trial opening. An error that proves neither a wrong key nor
 * damage is passed on to the caller, so that a file that is merely locked isn't judged bad.
 */
import { closeSync, openSync, readSync } from "node:fs";
import { isNotADatabaseError, withConnection } from "../database/connection.ts";
import { fileSize } from "../durableFiles.ts";
import { codeOf } from "../errors.ts";
import { BAK_SUFFIX, hasNonEmptyWal } from "./databaseFiles.ts";
import { assertIntegrity, IntegrityError } from "./integrity.ts";

/** `other` is an encrypted database, or no database at all. */
export type FileKind = "missing" | "plaintext" | "other";
/**
 * `orphan-wal` is a missing or empty database beside a log with content; `keyed-fail` includes the
 * case of having no key.
 */
export type MainState = "missing" | "orphan-wal" | "plaintext" | "keyed-ok" | "keyed-fail";
export type BakState = "none" | "usable" | "unusable";

const PLAINTEXT_MAGIC = Buffer.from("SQLite format 3\0", "latin1");

/**
 * An empty file counts as missing. One shorter than the 16-byte header is `other`, since the
 * comparison includes the length.
 */
function classifyHeader(size: number | null, head: Uint8Array | null): FileKind {
  if (!size || !head) return "missing";
  return PLAINTEXT_MAGIC.equals(head) ? "plaintext" : "other";
}

export function fileKind(file: string): FileKind {
  const size = fileSize(file);
  return classifyHeader(size, size ? readHead(file) : null);
}

function readHead(file: string): Uint8Array {
  const head = Buffer.alloc(PLAINTEXT_MAGIC.length);
  const descriptor = openSync(file, "r");
  try {
    // Cut to the bytes really read, so that the buffer's zero padding doesn't count as file
    // content.
    return head.subarray(0, readSync(descriptor, head));
  } finally {
    closeSync(descriptor);
  }
}

export function mainState(file: string, keyHex: string | null): MainState {
  const kind = fileKind(file);
  if (kind === "missing") return hasNonEmptyWal(file) ? "orphan-wal" : "missing";
  if (kind === "plaintext") return "plaintext";
  if (keyHex === null) return "keyed-fail";
  try {
    return withConnection(file, keyHex, () => "keyed-ok");
  } catch (error) {
    if (isNotADatabaseError(error)) return "keyed-fail";
    throw error;
  }
}

/** Only real damage makes the backup `unusable`. A passing failure is raised: it may be the only copy. */
export function bakState(file: string): BakState {
  const backup = file + BAK_SUFFIX;
  // An empty backup passes this test, as its size is 0 and not null, and is then `unusable`
  // because its kind is `missing`.
  if (fileSize(backup) === null) return "none";
  if (fileKind(backup) !== "plaintext") return "unusable";
  try {
    withConnection(backup, null, assertIntegrity);
    return "usable";
  } catch (error) {
    if (isDamage(error)) return "unusable";
    throw error;
  }
}

function isDamage(error: unknown): boolean {
  // The prefix also covers the extended codes, such as SQLITE_CORRUPT_INDEX.
  const isCorrupt = codeOf(error)?.startsWith("SQLITE_CORRUPT") ?? false;
  return error instanceof IntegrityError || isNotADatabaseError(error) || isCorrupt;
}
