/**
 * Names the font scales and applies them to card sizes. A stored name is first brought to one of
 * these four, then turned into a factor by which sizes are multiplied.
 */
export const KDS_FONT_SCALE_NAMES = ["sm", "md", "lg", "xl"] as const;

export type KdsFontScaleName = (typeof KDS_FONT_SCALE_NAMES)[number];

export const KDS_FONT_SCALE_LABELS: Readonly<Record<KdsFontScaleName, string>> = {
  sm: "Chica",
  md: "Normal",
  lg: "Grande",
  xl: "Enorme",
};

const KDS_FONT_SCALES: Readonly<Record<KdsFontScaleName, number>> = { sm: 0.88, md: 1, lg: 1.18, xl: 1.4 };

const DEFAULT_KDS_FONT_SCALE: KdsFontScaleName = "md";

export function normalizeKdsFontScaleName(value: unknown): KdsFontScaleName {
  // Case counts: "XL" is unknown and gives "md".
  return KDS_FONT_SCALE_NAMES.find((name) => name === value) ?? DEFAULT_KDS_FONT_SCALE;
}

export function resolveKdsFontScale(name: string): number {
  return KDS_FONT_SCALES[normalizeKdsFontScaleName(name)];
}

/** To the nearest half pixel. */
export function scaleKdsSize(size: number, factor: number): number {
  // Zero, negative and non-finite factors count as 1, so a size never vanishes or turns into NaN
  // through its factor.
  const usable = Number.isFinite(factor) && factor > 0 ? factor : 1;
  // Doubling before rounding keeps halves: 16 × 1.4 is 22.4, doubled 44.8, rounded 45, halved
  // 22.5.
  return Math.round(size * usable * 2) / 2;
}
