/*
 * Gives the colours of a ticket tone for the current theme. Most tones name theme roles and need
 * one entry, while "served" has fixed colours and so one set for each mode.
 */
import type { ThemeMode } from "#src/ui/theme/tokens.ts";
import type { KdsTone } from "../../rules/kds/statusMeta.ts";

/** Colour roles, or CSS colours where the theme has no role. */
type ToneColors = { background: string; text: string; border: string; dot: string };

/**
 * Leaving out "served" makes the compiler ask for an entry here when another tone is added.
 */
const TONE_COLORS: Record<Exclude<KdsTone, "served">, ToneColors> = {
  neutral: { background: "bgChip", text: "ink2", border: "lineSoft", dot: "ink3" },
  sent: { background: "accentSoft", text: "accentPressed", border: "accent", dot: "accent" },
  preparing: { background: "warningSoft", text: "warning", border: "warning", dot: "warning" },
  ready: { background: "successSoft", text: "success", border: "success", dot: "success" },
  cancelled: { background: "dangerSoft", text: "danger", border: "danger", dot: "danger" },
};

const SERVED_COLORS: Record<ThemeMode, ToneColors> = {
  light: { background: "#E2ECF1", text: "#31566A", border: "#91ADBD", dot: "#42748B" },
  dark: { background: "#17252D", text: "#9DB8C7", border: "#31566A", dot: "#6EA4BC" },
};

/**
 * The check also narrows the tone, without which TONE_COLORS could not be indexed by it.
 */
export function resolveKdsToneColors(tone: KdsTone, mode: ThemeMode): ToneColors {
  return tone === "served" ? SERVED_COLORS[mode] : TONE_COLORS[tone];
}
