import { base64ToBytes } from "#src/lib/base64.ts";

export interface ReceiptFile {
  /** A Base64 `data:` address. */
  uri: string;
  name: string;
  type: string;
}

/** The photo as it is uploaded. What is not plainly PNG or WebP came from the camera, as JPEG. */
export function receiptFileOf(expenseId: string, uri: string): ReceiptFile {
  const format = ["png", "webp"].find((candidate) => new RegExp(`^data:image/${candidate};`, "i").test(uri));
  return { uri, name: `nota_${expenseId}.${format ?? "jpg"}`, type: `image/${format ?? "jpeg"}` };
}

/** Decoded by hand, since the page's security policy lets `fetch` reach nothing but the server. */
export function receiptBlob({ uri, type }: ReceiptFile): Blob {
  return new Blob([base64ToBytes(uri.slice(uri.indexOf(",") + 1))], { type });
}
