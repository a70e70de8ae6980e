/*
 * Pins down PIN cleaning, validation and generation.
 */
import { expect, test } from "vitest";
import { generateNumericPin, isValidPin, normalizePinInput } from "./pin.ts";

test("a PIN is exactly six ASCII digits", () => {
  expect(normalizePinInput("0a1-2 3x4567")).toBe("012345");
  // `\D` also matches the Arabic digit, so that six-character text fails.
  expect(["012345", "12345", "1234567", "12345a", "12345\n", "12345٦"].filter(isValidPin)).toEqual([
    "012345",
  ]);
});

test("a generated PIN has six digits at both ends of the range", () => {
  // A draw of 1 would give the seven-digit 1000000 without the clamp; 0.0123456 needs its leading
  // zero padded.
  expect([0, 0.0123456, 1].map((draw) => generateNumericPin(() => draw))).toEqual([
    "000000",
    "012345",
    "999999",
  ]);
  expect(generateNumericPin()).toMatch(/^\d{6}$/);
});
