/*
 * Runs the two layout functions in a chain, as a window height first picks the base pad and the
 * full window size then settles the final sizes.
 */
import { expect, test } from "vitest";
import { resolvePinScale, resolveStartupScreenLayout } from "./startupLayout.ts";

// At height 632 the growth is (632 - 578) / (686 - 578) = 0.5, so the key font is 24.5 and rounds
// up to 25.
test.each([
  [1366, 500, { keyHeight: 56, keyFont: 22, blockWidth: 420 }],
  [1366, 632, { keyHeight: 68, keyFont: 25 }],
  [2560, 1440, { keyHeight: 80, keyFont: 27, blockWidth: 500 }],
  [400, 719, { keyHeight: 56, dotSize: 15, keypadWidth: 320 }],
  [400, 720, { keyHeight: 64, dotSize: 18 }],
])("the PIN pad fits a window of %i by %i", (width, height, sizes) => {
  const { pad } = resolveStartupScreenLayout({ screen: "pin", screenHeight: height, platform: "web" });
  expect(resolvePinScale(width, height, pad)).toMatchObject(sizes);
});
