/*
 * Covers the two readers of a guest count: one forces a number into a range, the other rejects
 * what names no guest.
 */
import { expect, test } from "vitest";
import { clampGuestCount, readGuestsParam } from "./guestCount.ts";

test("the prompt starts at a whole number within its limits", () => {
  expect([0, 55, 3.7, Number.NaN].map((guests) => clampGuestCount(guests, 1, 40))).toEqual([1, 40, 3, 1]);
});

test("a route's guests count only when they are at least one", () => {
  expect(["4", "3.7"].map(readGuestsParam)).toEqual([4, 3]);
  for (const text of ["0", "-2", "muchos", "Infinity", "", undefined])
    expect(readGuestsParam(text)).toBeNull();
});
