/*
 * Checks the lock on both sides of the 600 limit, which itself turns freely. With the height at
 * 844, each numeric width is the shortest side.
 */
import { expect, test } from "vitest";
import { getDarvoOrientationLock } from "./orientation.ts";

test.each([
  ["web", 390, "default"],
  ["ios", 390, "portrait"],
  ["ios", 600, "default"],
  ["android", Number.NaN, "portrait"],
])("%s at a width of %d locks to %s", (platform, width, lock) => {
  expect(getDarvoOrientationLock({ platform, width, height: 844 })).toBe(lock);
});
