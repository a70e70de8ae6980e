/**
 * Turns window and content widths into device classes, column counts and card widths. The
 * functions are pure: callers pass in the sizes, and the breakpoints here decide the class, which
 * in turn sets rail, padding and columns. Column counts are clamped, so odd widths still give a
 * usable grid.
 */
const TABLET_MIN_WIDTH = 900;
const PHONE_LARGE_MIN_WIDTH = 600;
export const RAIL_WIDTH = 108;
export const TABLET_CONTENT_MAX_WIDTH = 720;
const TABLE_MIN_TILE_WIDTH = 150;
export const KDS_GRID_GAP = 10;
const KDS_MIN_CARD_WIDTH = 360;
const KDS_MAX_COLUMNS = 3;
const MIN_TABLE_COLUMNS = 3;
const MAX_BRANCHES_PER_ROW = 3;

type DeviceClass = "phone" | "phone-large" | "tablet";

export function resolveDeviceClass(width: number): DeviceClass {
  // Without this an infinite width would pass for a tablet.
  if (!Number.isFinite(width)) return "phone";
  if (width >= TABLET_MIN_WIDTH) return "tablet";
  return width >= PHONE_LARGE_MIN_WIDTH ? "phone-large" : "phone";
}

export function isTabletWidth(width: number): boolean {
  return resolveDeviceClass(width) === "tablet";
}

/** Whether the device is a tablet, however it is held. */
export function isTabletDevice(width: number, height: number): boolean {
  // The longer side counts, so 600 by 1024 is a tablet even when held upright.
  return isTabletWidth(Math.max(width, height));
}

function resolveScreenPadding(width: number): number {
  return isTabletWidth(width) ? 24 : 20;
}

export function resolveContentWidth(width: number): number {
  return width - (isTabletWidth(width) ? RAIL_WIDTH : 0) - 2 * resolveScreenPadding(width);
}

function fittingColumns(contentWidth: number, minCellWidth: number, gap: number): number {
  // The last column has no gap after it, so one gap is added to the content to match the one
  // counted with each cell: 1000 gives 1010 / 160, six columns.
  return Math.floor((contentWidth + gap) / (minCellWidth + gap));
}

export function resolveTableGridColumns(
  contentWidth: number,
  windowWidth: number,
  gap = KDS_GRID_GAP,
): number {
  if (resolveDeviceClass(windowWidth) === "phone") return MIN_TABLE_COLUMNS;
  const columns = fittingColumns(contentWidth, TABLE_MIN_TILE_WIDTH, gap);
  // Math.max would pass a NaN on, so a width that is not finite gets the minimum instead.
  return Number.isFinite(columns) ? Math.max(MIN_TABLE_COLUMNS, columns) : MIN_TABLE_COLUMNS;
}

export function resolveGridCardWidth(contentWidth: number, columns: number, gap = KDS_GRID_GAP): number {
  const width = columns <= 1 ? contentWidth : (contentWidth - gap * (columns - 1)) / columns;
  // Rounded down so that the cards and their gaps never exceed the content: (1000 - 20) / 3
  // becomes 326.
  return Math.max(0, Math.floor(width));
}

export function resolveKdsColumns(width: number): number {
  if (!isTabletWidth(width)) return width >= PHONE_LARGE_MIN_WIDTH ? 2 : 1;
  const columns = fittingColumns(resolveContentWidth(width), KDS_MIN_CARD_WIDTH, KDS_GRID_GAP);
  // 1920 has room for four cards but stops at three.
  return Math.min(KDS_MAX_COLUMNS, Math.max(2, columns));
}

/** @public */
export function resolveMoreColumns(width: number): number {
  return isTabletWidth(width) ? 2 : 1;
}

/** As few rows as possible, filled as evenly as they can be in order. */
function resolveBranchesPerRow(count: number): number {
  // The inner division gives the number of rows, the outer spreads the items over them: 4 items
  // need 2 rows, so 2 each instead of 3 and 1.
  return count <= 0 ? 0 : Math.ceil(count / Math.ceil(count / MAX_BRANCHES_PER_ROW));
}

export function chunkBranchRows<Item>(items: readonly Item[]): Item[][] {
  const perRow = resolveBranchesPerRow(items.length);
  const rows: Item[][] = [];
  // An empty list makes perRow 0, but the loop then never starts, so the zero step cannot run
  // forever.
  for (let start = 0; start < items.length; start += perRow) rows.push(items.slice(start, start + perRow));
  return rows;
}
