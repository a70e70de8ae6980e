/*
 * Checks where a released row rests on both sides of each distance limit (-36 stays shut, -37
 * opens; 24 stays open, 25 closes), after flicks, and when disabled.
 */
import { expect, test } from "vitest";
import { getSwipeActionTarget } from "./swipeActionGeometry.ts";

test.each([
  [{ dx: -36, speed: 0, open: false }, 0],
  [{ dx: -37, speed: 0, open: false }, -144],
  [{ dx: -10, speed: -0.4, open: false }, -144],
  [{ dx: 24, speed: 0, open: true }, -144],
  [{ dx: 25, speed: 0, open: true }, 0],
  [{ dx: 10, speed: 0.4, open: true }, 0],
  [{ dx: -100, speed: -1, open: true, disabled: true }, 0],
])("a row released with %j rests at %i", (drag, target) => {
  expect(getSwipeActionTarget(drag)).toBe(target);
});
