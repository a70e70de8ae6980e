/*
 * Checks the layout arithmetic on plain numbers, without rendering anything. The widths sit on
 * both sides of a breakpoint or column limit, and unusable input such as NaN or a negative size is
 * expected to fall back to a usable result.
 */
import { expect, test } from "vitest";
import {
  resolveBottomSafeSpacing,
  resolveBottomTabBarLayout,
  resolveFieldScrollTarget,
  resolveKeyboardInset,
} from "./insets.ts";
import {
  chunkBranchRows,
  isTabletDevice,
  resolveContentWidth,
  resolveDeviceClass,
  resolveGridCardWidth,
  resolveKdsColumns,
  resolveTableGridColumns,
} from "./metrics.ts";

test("the breakpoints", () => {
  expect([Number.NaN, Number.POSITIVE_INFINITY, -1, 599].map(resolveDeviceClass)).toEqual(
    Array(4).fill("phone"),
  );
  expect([600, 899, 900].map(resolveDeviceClass)).toEqual(["phone-large", "phone-large", "tablet"]);
  expect(isTabletDevice(600, 1024)).toBe(true);
  // 1280 loses the 108 rail and two paddings of 24; 800 loses only two paddings of 20.
  expect([1280, 800].map(resolveContentWidth)).toEqual([1124, 760]);
});

test("grids fit their columns within their limits", () => {
  // 1255 leaves 1099 of content, one short of three 360 cards with two gaps of 10; 1256 just fits
  // them.
  expect([599, 600, 900, 1255, 1256, 1920].map(resolveKdsColumns)).toEqual([1, 2, 2, 2, 3, 3]);
  expect([1000, 300, Number.NaN].map((content) => resolveTableGridColumns(content, 1280))).toEqual([6, 3, 3]);
  // The phone-sized window decides, although 1000 of content would hold six columns.
  expect(resolveTableGridColumns(1000, 599)).toBe(3);
  expect([resolveGridCardWidth(1000, 3), resolveGridCardWidth(500.5, 1), resolveGridCardWidth(5, 3)]).toEqual(
    [326, 500, 0],
  );
});

test.each([
  [0, []],
  [4, [2, 2]],
  [5, [3, 2]],
  [7, [3, 3, 1]],
])("%i branches make rows of %j", (count, lengths) => {
  expect(chunkBranchRows(Array(count).fill("b")).map((row) => row.length)).toEqual(lengths);
});

test("the bottom edge keeps clear of the system area", () => {
  expect(resolveBottomTabBarLayout({ platform: "web" })).toEqual({
    height: 90,
    paddingTop: 6,
    paddingBottom: 26,
  });
  expect(resolveBottomTabBarLayout({ platform: "web", safeAreaBottom: 20 }).height).toBe(96);
  expect(resolveBottomTabBarLayout({ platform: "android" }).height).toBe(112);
  // A negative base counts as zero rather than eating into the reserve.
  expect(resolveBottomSafeSpacing({ platform: "web", safeAreaBottom: 34, base: -5 })).toBe(34);
});

test("only the part of the keyboard that covers the content is made up for", () => {
  const inset = (currentHeight: number) =>
    resolveKeyboardInset({ keyboardHeight: 300, baseHeight: 700, currentHeight });
  // At 350 the container has already shrunk by more than the keyboard; a height of 0 counts as not
  // measured, so the full 300 applies.
  expect([700, 500, 350, 0].map(inset)).toEqual([300, 100, 0, 300]);

  const target = (top: number) =>
    resolveFieldScrollTarget({ top, height: 50, viewportHeight: 400, scrollOffset: 100 });
  // 345 ends 5 above the lower edge, within the margin of 12, so it scrolls to 100 - 5 + 24.
  expect([345, 300, -20].map(target)).toEqual([119, null, 68]);
});
