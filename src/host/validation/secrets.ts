/*
 * Checks secure-store keys and values by type and length, returning them unchanged; a value may be
 * empty, a key may not.
 */
import { isTextOfLength } from "./text.ts";

const MAX_KEY_LENGTH = 512;
const MAX_VALUE_LENGTH = 1_000_000;

export function assertSecureKey(key: unknown): string {
  if (!isTextOfLength(key, 1, MAX_KEY_LENGTH)) throw new Error("Llave del almacen seguro invalida.");
  return key;
}

export function assertSecureValue(value: unknown): string {
  if (!isTextOfLength(value, 0, MAX_VALUE_LENGTH)) throw new Error("Valor del almacen seguro invalido.");
  return value;
}
