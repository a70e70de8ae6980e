/*
 * Checks the grid arithmetic from window width to card width at three sizes; the padding of 154 is
 * 18 + 112 + 24 with no system reserve.
 */
import { expect, test } from "vitest";
import { resolveOrderContentWidths, resolveOrderScreenLayout } from "./orderScreenLayout.ts";

test.each([
  [400, 2, 179],
  [1000, 3, 300],
  [1920, 4, 254],
])("a window of %i has %i columns of %i", (width, productColumns, productCardWidth) => {
  const layout = resolveOrderScreenLayout({
    ...resolveOrderContentWidths(width),
    platform: "web",
    hasActionBar: true,
  });
  expect(layout).toMatchObject({ productColumns, productCardWidth, productListPaddingBottom: 154 });
});
