/*
 * Turns a window width into the measurements of the order screen. The content width and narrowest
 * card from the first function feed the second, which fits in as many columns as it can and keeps
 * the end of the list clear of the action bar.
 */
import { resolveSystemBottomReserve } from "#src/ui/layout/insets.ts";
import { isTabletWidth, resolveGridCardWidth } from "#src/ui/layout/metrics.ts";

const MAX_CONTENT_WIDTH = 1080;
const HORIZONTAL_PADDING = 16;
const GRID_GAP = 10;
const ACTION_BAR_HEIGHT = 112;

export type OrderScreenLayout = ReturnType<typeof resolveOrderScreenLayout>;

/** How wide the screen's content and its narrowest card are in a window. */
export function resolveOrderContentWidths(windowWidth: number) {
  if (!isTabletWidth(windowWidth)) return { screenWidth: windowWidth, minCardWidth: 150 };
  return { screenWidth: Math.min(windowWidth - 48, MAX_CONTENT_WIDTH), minCardWidth: 230 };
}

export function resolveOrderScreenLayout(input: {
  screenWidth: number;
  platform: string;
  safeAreaBottom?: number;
  hasActionBar: boolean;
  minCardWidth?: number;
}) {
  const { screenWidth, hasActionBar, minCardWidth = 150 } = input;
  const reserve = resolveSystemBottomReserve(input);
  const available = Math.max(0, Math.floor(screenWidth) - 2 * HORIZONTAL_PADDING);
  // N columns have only N - 1 gaps, so one gap is added to both sides of the division. In a window
  // of 1000, 952 - 32 leaves 920, and 930 / 240 gives 3 columns. A width too small for one card
  // still gets one column.
  const productColumns = Math.max(1, Math.floor((available + GRID_GAP) / (minCardWidth + GRID_GAP)));
  const actionBarBottom = 18 + reserve;
  return {
    horizontalPadding: HORIZONTAL_PADDING,
    productGridGap: GRID_GAP,
    productColumns,
    productCardWidth: resolveGridCardWidth(available, productColumns, GRID_GAP),
    actionBarBottom,
    productListPaddingBottom: hasActionBar ? actionBarBottom + ACTION_BAR_HEIGHT + 24 : 16 + reserve,
  };
}
