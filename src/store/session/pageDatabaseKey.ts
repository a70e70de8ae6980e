// No screen leads here.

import { getSecret, setSecret } from "./secrets.ts";

const SECRET_KEY = "tolmar.localDb.encryptionKey";
const KEY_BYTES = 32;

/** The key of a database held by the page itself. The desktop's database is keyed by the host instead. */
export async function loadOrCreateLocalDbEncryptionKey(): Promise<string> {
  return (await getSecret(SECRET_KEY)) || rotateLocalDbEncryptionKey();
}

export async function rotateLocalDbEncryptionKey(): Promise<string> {
  const bytes = crypto.getRandomValues(new Uint8Array(KEY_BYTES));
  const key = Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
  await setSecret(SECRET_KEY, key);
  return key;
}
