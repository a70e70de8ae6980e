/*
 * Checks the encoders against Node's `Buffer`.
 */
import { expect, it } from "vitest";
import { bytesToBase64, textToBase64 } from "./base64.ts";

it("encodes input of several slices as if in one piece", () => {
  // Seven slices, the last of 3,393 bytes. Since 32,768 is no multiple of 3, encoding slices
  // separately would put padding mid-text.
  const bytes = Uint8Array.from({ length: 200_001 }, (_, index) => index % 251);
  expect(bytesToBase64(bytes)).toBe(Buffer.from(bytes).toString("base64"));
});

it("encodes text as UTF-8, with the byte order mark only on request", () => {
  const hex = (base64: string) => Buffer.from(base64, "base64").toString("hex");
  expect([hex(textToBase64("ñ")), hex(textToBase64("ñ", { bom: true }))]).toEqual(["c3b1", "efbbbfc3b1"]);
});
