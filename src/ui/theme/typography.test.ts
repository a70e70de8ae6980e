/*
 * Checks the edges of the font size bump and the matching of requested weights to loaded faces.
 */
import { expect, test } from "vitest";
import { comfortFontSize, displayFontFamily, uiFontFamily } from "./typography.ts";

test("only sizes between 0 and 16 grow", () => {
  expect([12, 15.5, 16, 0, -4].map(comfortFontSize)).toEqual([14, 17.5, 16, 0, -4]);
});

test("a weight takes the nearest loaded face, the heavier on a tie", () => {
  // 650 lies 50 from both 600 and 700 and takes 700; 300 and 950 fall outside the range and take
  // its ends.
  const weights = [650, 450, 300, 950, "bold", "normal", "600", undefined];
  expect(weights.map(uiFontFamily)).toEqual(
    [700, 500, 400, 800, 700, 400, 600, 400].map((face) => `Outfit_${face}`),
  );
  expect([400, 750].map(displayFontFamily)).toEqual(["BricolageGrotesque_700", "BricolageGrotesque_800"]);
});
