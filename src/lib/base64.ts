/** Spreading more bytes than this into one call could overflow the stack. */
const SLICE_BYTES = 32_768;
const BYTE_ORDER_MARK = "\uFEFF";

export function bytesToBase64(bytes: Uint8Array): string {
  let binary = "";
  for (let start = 0; start < bytes.length; start += SLICE_BYTES) {
    binary += String.fromCharCode(...bytes.subarray(start, start + SLICE_BYTES));
  }
  return btoa(binary);
}

/** The text's UTF-8 bytes; spreadsheets need `bom` to show the accents of a CSV file. */
export function textToBase64(text: string, { bom = false }: { bom?: boolean } = {}): string {
  return bytesToBase64(new TextEncoder().encode(bom ? BYTE_ORDER_MARK + text : text));
}

/** Tolerates white space, misplaced padding and the URL-safe alphabet. */
export function base64ToBytes(base64: string): Uint8Array<ArrayBuffer> {
  const digits = base64.replace(/[\s=]/g, "");
  if (digits.length % 4 === 1) throw new Error("Base64 invalido: longitud imposible.");
  if (/[^A-Za-z0-9+/_-]/.test(digits)) throw new Error("Base64 invalido: caracter inesperado.");
  const binary = atob(digits.replaceAll("-", "+").replaceAll("_", "/"));
  return Uint8Array.from(binary, (character) => character.charCodeAt(0));
}
