/** Tolerates white space, misplaced padding and the URL-safe alphabet. */
export function base64ToBytes(base64: string): Uint8Array {
  const digits = base64.replace(/[\s=]/g, "");
  // Four digits carry three bytes, so a single digit left over holds six bits, too few for a byte:
  // five digits are refused.
  if (digits.length % 4 === 1) throw new Error("Base64 invalido: longitud imposible.");
  if (/[^A-Za-z0-9+/_-]/.test(digits)) throw new Error("Base64 invalido: caracter inesperado.");
  const binary = atob(digits.replaceAll("-", "+").replaceAll("_", "/"));
  return Uint8Array.from(binary, (character) => character.charCodeAt(0));
}
