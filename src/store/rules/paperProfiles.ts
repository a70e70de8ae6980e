/*
 * Turns a printer's paper width and column count into a known paper profile and into the column
 * widths of a receipt. Unknown or absent settings end in a usable default instead of an error. The
 * profile lookup and the layout are independent: the layout accepts column counts that no profile
 * has.
 */
import { clampNumber } from "#src/lib/numbers.ts";
import * as read from "#src/lib/readers.ts";

export const DEFAULT_PRINTER_PAPER_WIDTH_MM = 80;
export const DEFAULT_PRINTER_COLUMNS = 48;

const MIN_COLUMNS = 24;
const MAX_COLUMNS = 96;

export interface PrinterPaperProfile {
  id: string;
  widthMm: number;
  columns: number;
  label: string;
  hint: string;
}

const STANDARD_PROFILE: PrinterPaperProfile = {
  id: "80mm",
  widthMm: 80,
  columns: 48,
  label: "80 mm",
  hint: "48 columnas. El estandar de caja.",
};

export const PRINTER_PAPER_PROFILES: readonly PrinterPaperProfile[] = [
  { id: "58mm", widthMm: 58, columns: 32, label: "58 mm", hint: "32 columnas. Portatiles y bluetooth." },
  {
    id: "76mm",
    widthMm: 76,
    columns: 40,
    label: "76 mm",
    hint: "40 columnas. Matricial de cocina (TM-U220).",
  },
  {
    id: "80mm-42",
    widthMm: 80,
    columns: 42,
    label: "80 mm (angosta)",
    hint: "42 columnas. Modelos de 80 mm de 512 puntos.",
  },
  STANDARD_PROFILE,
];

/** The widths, in characters, of a receipt's three columns. */
export interface ReceiptLayout {
  columns: number;
  qtyWidth: number;
  amountWidth: number;
  descriptionWidth: number;
}

export function findPrinterPaperProfile(
  widthMm?: number | null,
  columns?: number | null,
): PrinterPaperProfile {
  // Several profiles can share a width, so the column count picks among them. Without an exact
  // match the first one listed wins, which makes the list's order matter: 80 mm with 44 columns
  // gives "80mm-42". An unlisted width gives the standard profile.
  const ofWidth = PRINTER_PAPER_PROFILES.filter((profile) => profile.widthMm === widthMm);
  return ofWidth.find((profile) => profile.columns === columns) ?? ofWidth[0] ?? STANDARD_PROFILE;
}

export function resolvePrinterColumns(value: unknown): number {
  const columns = read.numberOrNull(value) ?? DEFAULT_PRINTER_COLUMNS;
  // Fractions are dropped before the limits apply: 48.9 gives 48, 10 gives 24 and 200 gives 96.
  return clampNumber(MIN_COLUMNS, Math.trunc(columns), MAX_COLUMNS);
}

export function resolveReceiptLayout(value: unknown): ReceiptLayout {
  const columns = resolvePrinterColumns(value);
  const isNarrow = columns < 40;
  const qtyWidth = isNarrow ? 4 : 5;
  const amountWidth = isNarrow ? 9 : 10;
  // The description takes what the other two columns leave: 48 columns give 5 + 10 + 33, and 32
  // give 4 + 9 + 19.
  return { columns, qtyWidth, amountWidth, descriptionWidth: Math.max(8, columns - qtyWidth - amountWidth) };
}
