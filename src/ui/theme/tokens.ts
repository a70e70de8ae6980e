/**
 * Defines the colours of both modes together with the radii and shadows they share, and turns them
 * into CSS variables. The light palette sets the list of roles: the types derive from it, and the
 * dark palette must match it key for key. One function names the variables and another refers to
 * them, so both must build a role's name in the same way.
 */
export type ThemeMode = "light" | "dark";

export const lightTokens = {
  bgCanvas: "#EFE9DF",
  bgApp: "#FAF7F2",
  bgCard: "#FFFFFF",
  bgSunken: "#F5EFE6",
  bgChip: "#F5EFE6",
  ink1: "#2B2118",
  ink2: "#5C4C3C",
  ink3: "#8A7A68",
  ink4: "#B3A48F",
  inkFg: "#FFFFFF",
  line: "#EEE7DC",
  lineSoft: "#F3EDE3",
  accent: "#F67523",
  accentPressed: "#DF500C",
  accentSoft: "rgba(246,117,35,0.12)",
  accentOnDark: "#FF9B50",
  brandTx: "#BC4F00",
  brandDeep: "#DF500C",
  success: "#047857",
  successSoft: "rgba(16,185,129,0.12)",
  successDeep: "#10B981",
  successOnInk: "#6EE7B7",
  successSolid: "#10B981",
  warning: "#B45309",
  warningSoft: "rgba(245,158,11,0.14)",
  warningDeep: "#F59E0B",
  danger: "#B91C1C",
  dangerSoft: "rgba(220,38,38,0.10)",
  dangerSolid: "#DC2626",
};

/**
 * The light palette has no const assertion, so its values widen to plain strings. That lets the
 * dark palette hold other colours under the same keys.
 */
export type ThemeTokens = typeof lightTokens;
export type ColorRole = keyof ThemeTokens;

/**
 * Here ink1 turns from dark to light, so inkFg and successOnInk, which are light in the other
 * palette, turn dark.
 */
export const darkTokens: ThemeTokens = {
  bgCanvas: "#120E0C",
  bgApp: "#1A1512",
  bgCard: "#231C15",
  bgSunken: "#2B231B",
  bgChip: "#2B231B",
  ink1: "#F5F0EA",
  ink2: "#CDC2B5",
  ink3: "#A89D90",
  ink4: "#7A6F63",
  inkFg: "#2B2118",
  line: "rgba(245,240,234,0.09)",
  lineSoft: "rgba(245,240,234,0.06)",
  accent: "#F67523",
  accentPressed: "#DF500C",
  accentSoft: "rgba(246,117,35,0.18)",
  accentOnDark: "#FF9B50",
  brandTx: "#FF9B50",
  brandDeep: "#DF500C",
  success: "#6EE7B7",
  successSoft: "rgba(16,185,129,0.16)",
  successDeep: "#10B981",
  successOnInk: "#047857",
  successSolid: "#10B981",
  warning: "#FCD34D",
  warningSoft: "rgba(245,158,11,0.16)",
  warningDeep: "#F59E0B",
  danger: "#FCA5A5",
  dangerSoft: "rgba(220,38,38,0.18)",
  dangerSolid: "#DC2626",
};

/**
 * Plain numbers in pixels; the unit is added when they become variables.
 */
const radius = { sm: 12, md: 14, tile: 16, lg: 20, xl: 24, pill: 999 } as const;

const shadows = {
  sm: "0 1px 2px rgba(26,22,20,0.06)",
  md: "0 4px 8px rgba(26,22,20,0.08)",
  lg: "0 12px 24px rgba(26,22,20,0.16)",
  fab: "0 10px 24px rgba(246,117,35,0.4)",
  modal: "0 24px 64px rgba(0,0,0,0.3)",
  toast: "0 12px 32px rgba(0,0,0,0.28)",
} as const;

/** What a badge, notice or figure means; `data-tone` turns it into `--tone-text` and `--tone-fill`. */
export type Tone = "neutral" | "accent" | "success" | "warning" | "danger" | "ink";

/** A colour role, or any CSS colour. */
export type Color = ColorRole | (string & {});

/** A role becomes its variable, so the colour follows the theme without a render. */
export function cssColor(color: Color | undefined): string | undefined {
  // An own-property check keeps inherited names such as "toString" from passing as roles. "ink1"
  // gives "var(--ink1)", while "#FFF" and undefined come back unchanged.
  return color !== undefined && Object.hasOwn(lightTokens, color) ? `var(--${color})` : color;
}

/** Every token as a CSS variable: `--ink1`, `--radius-lg`, `--shadow-toast`. */
export function themeVariables(tokens: ThemeTokens): [name: string, value: string][] {
  // Radii and shadows both have sm, md and lg, so their prefixes keep them apart: the lg radius of
  // 20 becomes "--radius-lg" with "20px". Roles get no prefix, which is the form cssColor relies
  // on.
  return [
    ...Object.entries(tokens).map(([role, color]): [string, string] => [`--${role}`, color]),
    ...Object.entries(radius).map(([name, px]): [string, string] => [`--radius-${name}`, `${px}px`]),
    ...Object.entries(shadows).map(([name, shadow]): [string, string] => [`--shadow-${name}`, shadow]),
  ];
}
