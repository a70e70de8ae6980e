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
