import { centsToDecimalText } from "#src/lib/money.ts";
import { signedWhole } from "#src/lib/numbers.ts";

const FRACTION = /(\d?)([¼-¾⅐-⅞])/g;
const BREAKS_AND_ODD_SPACES = /[^\S ]+/g;
const DASHES = /[\u2010-\u2015\u2212]/g;

/**
 * Printable ASCII only. What changes the meaning when it is lost, such as the sign in "2×1" or "10–12", is
 * written out; accents are split from their letters and dropped with everything else.
 */
export function sanitizeTicketText(text: string): string {
  return text
    .replace(
      FRACTION,
      (_, whole: string, fraction: string) => (whole && `${whole} `) + spellFraction(fraction),
    )
    .replace(BREAKS_AND_ODD_SPACES, " ")
    .replace(DASHES, "-")
    .replaceAll("×", "x")
    .normalize("NFD")
    .replace(/[^\x20-\x7e]/g, "");
}

/** "½" decomposes into its digits around a fraction slash. */
function spellFraction(fraction: string): string {
  return fraction.normalize("NFKD").replace("\u2044", "/");
}

export function cutIntoPieces(text: string, width: number): string[] {
  const count = Math.ceil(text.length / width);
  return Array.from({ length: count }, (_, index) => text.slice(index * width, (index + 1) * width));
}

export function splitWords(text: string): string[] {
  return text.split(/\s+/).filter(Boolean);
}

/** A word longer than the width is cut into pieces of its own. */
export function wrapWords(text: string, width = 46): string[] {
  const pieces: string[] = [];
  let current = "";
  for (const word of splitWords(text)) {
    const joined = current ? `${current} ${word}` : word;
    if (joined.length <= width) {
      current = joined;
      continue;
    }
    if (current) pieces.push(current);
    if (word.length > width) pieces.push(...cutIntoPieces(word, width));
    current = word.length > width ? "" : word;
  }
  return current ? [...pieces, current] : pieces;
}

/** Repeats the text's leading spaces before every piece. */
export function wrapIndented(text: string, width: number): string[] {
  const printable = sanitizeTicketText(text);
  const indent = " ".repeat(printable.length - printable.trimStart().length);
  const pieces = wrapWords(printable, Math.max(1, width - indent.length));
  return pieces.length > 0 ? pieces.map((piece) => indent + piece) : [""];
}

export function twoColumns(label: string, value: string, width: number): string {
  return label + " ".repeat(Math.max(1, width - label.length - value.length)) + value;
}

/** "$1234.50": always with cents and never grouped, so that a column of amounts lines up. */
export function formatTicketMoney(cents: number): string {
  return `$${centsToDecimalText(signedWhole(cents))}`;
}

export function formatTicketDiscount(cents: number): string {
  return `-${formatTicketMoney(cents)}`;
}
