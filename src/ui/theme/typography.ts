const COMFORT_FONT_THRESHOLD = 16;
const COMFORT_FONT_BUMP = 2;

export const fonts = { sans: "Outfit", display: "BricolageGrotesque" } as const;
export const UI_FONT_WEIGHTS = [400, 500, 600, 700, 800] as const;
export const DISPLAY_FONT_WEIGHTS = [700, 800] as const;

export type FontWeight = number | string;

/** Screens are read at arm's length, so small text is drawn larger than its nominal size. */
export function comfortFontSize(size: number): number {
  return size > 0 && size < COMFORT_FONT_THRESHOLD ? size + COMFORT_FONT_BUMP : size;
}

function numericWeight(weight: FontWeight | undefined): number {
  if (weight === "bold") return 700;
  const value = typeof weight === "string" ? Number.parseInt(weight, 10) : weight;
  return value !== undefined && Number.isFinite(value) ? value : 400;
}

/** On a tie the heavier weight wins. */
function nearestWeight(loaded: readonly number[], weight: FontWeight | undefined): number {
  const wanted = numericWeight(weight);
  return loaded.reduce((best, next) => (Math.abs(next - wanted) <= Math.abs(best - wanted) ? next : best));
}

export function normalizeUiWeight(weight?: FontWeight): number {
  return nearestWeight(UI_FONT_WEIGHTS, weight);
}

export function normalizeDisplayWeight(weight?: FontWeight): number {
  return nearestWeight(DISPLAY_FONT_WEIGHTS, weight);
}

export function uiFontFamily(weight?: FontWeight): string {
  return `${fonts.sans}_${normalizeUiWeight(weight)}`;
}

export function displayFontFamily(weight?: FontWeight): string {
  return `${fonts.display}_${normalizeDisplayWeight(weight)}`;
}

const DISPLAY_FONT_FAMILY = displayFontFamily(800);
const FALLBACK_FONTS = "system-ui, sans-serif";

/**
 * Gives style sheets the two families and the nominal sizes from 9 to 20 in half steps
 * (`--text-12`, `--text-13-5`), with the comfort rule already applied.
 */
export function installAppTypography(): void {
  const { style } = document.documentElement;
  style.setProperty("--font-sans", `${fonts.sans}, ${FALLBACK_FONTS}`);
  style.setProperty("--font-display", `${DISPLAY_FONT_FAMILY}, ${FALLBACK_FONTS}`);
  for (let size = 9; size <= 20; size += 0.5) {
    style.setProperty(`--text-${String(size).replace(".", "-")}`, `${comfortFontSize(size)}px`);
  }
}
