import { centsToDecimalText } from "#src/lib/money.ts";
import { signedWhole } from "#src/lib/numbers.ts";

/** Printable ASCII only: accents are split from their letters and dropped with everything else. */
export function sanitizeTicketText(text: string): string {
  return text.normalize("NFD").replace(/[^\x20-\x7e]/g, "");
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
