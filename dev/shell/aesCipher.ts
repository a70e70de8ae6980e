/*
 * Encrypts text with AES-256-GCM under one key. The result holds all that `decrypt` needs besides
 * that key: nonce, ciphertext and tag, so 5 bytes of text become 12 + 5 + 16 = 33.
 */
import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import type { KeyCipher } from "#src/host/secrets/keyCipher.ts";

const ALGORITHM = "aes-256-gcm";
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

/** Stands in for the operating system's protection; another `key` behaves like another Windows user. */
export function createAesCipher(key: Uint8Array = randomBytes(32)): KeyCipher {
  return {
    isAvailable: () => true,
    encrypt(text) {
      // GCM loses its protection if a nonce repeats under one key.
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv(ALGORITHM, key, nonce);
      return Buffer.concat([nonce, cipher.update(text, "utf8"), cipher.final(), cipher.getAuthTag()]);
    },
    decrypt(bytes) {
      const decipher = createDecipheriv(ALGORITHM, key, bytes.subarray(0, NONCE_BYTES));
      decipher.setAuthTag(bytes.subarray(-TAG_BYTES));
      const text = decipher.update(bytes.subarray(NONCE_BYTES, -TAG_BYTES));
      // `final` throws when the tag doesn't match, as with another key.
      return Buffer.concat([text, decipher.final()]).toString("utf8");
    },
  };
}
