const ANDROID_BOTTOM_SYSTEM_RESERVE = 36;

/** Windows draws the application as a web page. */
export const PLATFORM = "web";

/** How far the new-order button rises above the bottom bar. */
export const FAB_OVERHANG = 22;

interface BottomEdge {
  platform: string;
  safeAreaBottom?: number;
}

export function resolveSystemBottomReserve({ platform, safeAreaBottom = 0 }: BottomEdge): number {
  return Math.max(safeAreaBottom, platform === "android" ? ANDROID_BOTTOM_SYSTEM_RESERVE : 0);
}

export function resolveBottomTabBarLayout(edge: BottomEdge) {
  const reserve = Math.max(resolveSystemBottomReserve(edge), edge.platform === "android" ? 0 : 14);
  const paddingBottom = 12 + reserve;
  return { height: 64 + paddingBottom, paddingTop: 6, paddingBottom };
}

export function resolveBottomSafeSpacing({ base = 0, ...edge }: BottomEdge & { base?: number }): number {
  return Math.max(0, base) + resolveSystemBottomReserve(edge);
}

interface KeyboardGeometry {
  keyboardHeight: number;
  baseHeight: number;
  currentHeight: number;
}

/** The part of the keyboard that still covers a container which may already have shrunk for it. */
export function resolveKeyboardInset({
  keyboardHeight,
  baseHeight,
  currentHeight,
}: KeyboardGeometry): number {
  if (!(keyboardHeight > 0)) return 0;
  const measured = baseHeight > 0 && currentHeight > 0;
  const shrunk = measured ? Math.max(0, baseHeight - currentHeight) : 0;
  return Math.max(0, Math.round(keyboardHeight - shrunk));
}

interface FieldInViewport {
  top: number;
  height: number;
  viewportHeight: number;
  scrollOffset: number;
}

/** Where to scroll so that a focused field is clear of both edges; null when it already is. */
export function resolveFieldScrollTarget({ top, height, viewportHeight, scrollOffset }: FieldInViewport) {
  if (viewportHeight <= 0) return null;
  const overflow = top + height - viewportHeight;
  if (overflow > -12) return Math.max(0, scrollOffset + overflow + 24);
  return top < 0 ? Math.max(0, scrollOffset + top - 12) : null;
}
