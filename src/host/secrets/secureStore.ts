import { readFileSync } from "node:fs";
import { join } from "node:path";
import { writeSecretFile } from "../durableFiles.ts";
import { isMissingFileError } from "../errors.ts";
import { type KeyCipher, NO_PROTECTION_MESSAGE } from "./keyCipher.ts";

/** From each key to the base64 of its protected value. */
type Entries = ReadonlyMap<string, string>;

/** The page's small secrets, each protected by the operating system, in one file of the data folder. */
export class DesktopSecureStore {
  readonly #file: string;
  readonly #cipher: KeyCipher;
  #cache: Entries | null = null;

  constructor(dataFolder: string, cipher: KeyCipher) {
    this.#file = join(dataFolder, "secure-store.json");
    this.#cipher = cipher;
  }

  isAvailable(): boolean {
    return this.#cipher.isAvailable();
  }

  /** A value that can't be read or decrypted now counts as absent, and stays in the file. */
  getItem(key: string): string | null {
    try {
      const stored = this.#entries().get(key);
      return stored === undefined ? null : this.#cipher.decrypt(Buffer.from(stored, "base64"));
    } catch {
      return null;
    }
  }

  setItem(key: string, value: string): void {
    if (!this.isAvailable()) throw new Error(NO_PROTECTION_MESSAGE);
    const stored = Buffer.from(this.#cipher.encrypt(value)).toString("base64");
    // Before the writing, which may fail: until the next start the page then goes on with this value.
    this.#cache = new Map(this.#entries()).set(key, stored);
    this.#write(this.#cache);
  }

  /** The value is gone only once it is gone from the file, or a second try would leave it there. */
  deleteItem(key: string): void {
    const entries = new Map(this.#entries());
    if (!entries.delete(key)) return;
    this.#write(entries);
    this.#cache = entries;
  }

  #entries(): Entries {
    this.#cache ??= readEntries(this.#file);
    return this.#cache;
  }

  #write(entries: Entries): void {
    writeSecretFile(this.#file, JSON.stringify(Object.fromEntries(entries)));
  }
}

/** A file that is only locked for a moment must not count as empty: the next write would wipe it. */
function readEntries(file: string): Entries {
  try {
    const parsed: unknown = JSON.parse(readFileSync(file, "utf8"));
    const members = typeof parsed === "object" && parsed !== null ? Object.entries(parsed) : [];
    return new Map(members.filter(([, value]) => typeof value === "string"));
  } catch (error) {
    if (error instanceof SyntaxError || isMissingFileError(error)) return new Map();
    throw error;
  }
}
