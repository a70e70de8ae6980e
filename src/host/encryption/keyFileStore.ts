/*
 * Keeps the database key in a file encrypted by the given cipher. Reading reports failures as a
 * status, which lets the caller tell a key that was never written from one that can't be read now
 * or can't be decrypted. Writing throws instead.
 */
import { randomBytes } from "node:crypto";
import { readFileSync } from "node:fs";
import { isKeyHex } from "../database/connection.ts";
import { writeSecretFile } from "../durableFiles.ts";
import { isMissingFileError, messageOf } from "../errors.ts";
import type { KeyCipher } from "../secrets/keyCipher.ts";

export type KeyReadResult =
  | { status: "ok"; keyHex: string }
  | { status: "absent" }
  | { status: "io-error" | "unreadable"; reason: string };

export interface KeyStore {
  isAvailable(): boolean;
  read(): KeyReadResult;
  write(keyHex: string): void;
}

/**
 * 32 bytes make the 64 hex digits that a key must have.
 */
export function generateKeyHex(): string {
  return randomBytes(32).toString("hex");
}

/** The database key has a file of its own, because the page can reach the secure store. */
export function createKeyFileStore(file: string, cipher: KeyCipher): KeyStore {
  return {
    isAvailable: () => cipher.isAvailable(),
    read() {
      try {
        // `decryptKey` catches its own errors, so the catch below sees only failures to read the
        // file.
        return decryptKey(readFileSync(file), cipher);
      } catch (error) {
        if (isMissingFileError(error)) return { status: "absent" };
        return { status: "io-error", reason: `no se pudo leer el archivo: ${messageOf(error)}` };
      }
    },
    write(keyHex) {
      if (!isKeyHex(keyHex)) throw new Error("Llave invalida.");
      // Replaces the file by a rename, so an interrupted write leaves the former key in place.
      writeSecretFile(file, cipher.encrypt(keyHex));
    },
  };
}

function decryptKey(bytes: Uint8Array, cipher: KeyCipher): KeyReadResult {
  try {
    const keyHex = cipher.decrypt(bytes);
    // Decryption may succeed and still yield something that is no key.
    if (isKeyHex(keyHex)) return { status: "ok", keyHex };
    return { status: "unreadable", reason: "el contenido no es una llave de 64 hex" };
  } catch (error) {
    return { status: "unreadable", reason: `no se pudo descifrar: ${messageOf(error)}` };
  }
}
