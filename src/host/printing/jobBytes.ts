/**
 * Decodes a job from base64 and refuses one that isn't text, holds no bytes or exceeds 2,097,152
 * decoded bytes.
 */
const MAX_BYTES = 2 * 1024 * 1024;

export function decodeBase64(base64: unknown): Uint8Array {
  if (typeof base64 !== "string") throw new Error("Los bytes deben venir en base64.");
  const bytes = Buffer.from(base64, "base64");
  if (bytes.length === 0) throw new Error("No hay bytes que imprimir.");
  if (bytes.length > MAX_BYTES) throw new Error("El trabajo de impresion excede 2 MB.");
  return bytes;
}
