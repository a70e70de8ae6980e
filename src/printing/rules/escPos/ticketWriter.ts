import { resolvePrinterColumns } from "#src/store/rules/paperProfiles.ts";
import {
  BOLD_OFF,
  BOLD_ON,
  CUTS,
  DOUBLE_SIZE,
  joinBytes,
  LINE_FEED,
  NORMAL_SIZE,
  TALL_SIZE,
} from "./commands.ts";
import { cutIntoPieces, sanitizeTicketText, wrapWords } from "./ticketText.ts";

/** The paper must move this far for the last line to clear the cutter. */
const LINES_BEFORE_CUT = 4;

const encoder = new TextEncoder();

/**
 * Collects a ticket's bytes. Text reaches them only through `line`, whose filter is what keeps a
 * product's name or a guest's note from acting as a printer command.
 */
export class TicketWriter {
  readonly width: number;
  readonly #parts: ArrayLike<number>[] = [];

  constructor(columns?: number) {
    this.width = resolvePrinterColumns(columns);
  }

  bytes(...commands: ArrayLike<number>[]): void {
    this.#parts.push(...commands);
  }

  /** One line, cut at the width. */
  line(text: string): void {
    this.bytes(encoder.encode(sanitizeTicketText(text).slice(0, this.width)), [LINE_FEED]);
  }

  lines(texts: readonly string[]): void {
    for (const text of texts) this.line(text);
  }

  /** Wrapped between words; nothing for a blank text. */
  paragraph(text: string): void {
    this.lines(wrapWords(sanitizeTicketText(text), this.width));
  }

  /** Continued on the next line wherever the width ends. */
  wrappedLine(text: string): void {
    this.lines(cutIntoPieces(sanitizeTicketText(text), this.width));
  }

  /** One line at double size, or only at double height where it would not fit the paper. */
  title(text: string): void {
    this.bytes(sanitizeTicketText(text).length * 2 <= this.width ? DOUBLE_SIZE : TALL_SIZE);
    this.line(text);
    this.bytes(NORMAL_SIZE);
  }

  bold(write: () => void): void {
    this.bytes(BOLD_ON);
    write();
    this.bytes(BOLD_OFF);
  }

  separator(character: "-" | "=" = "-"): void {
    this.line(character.repeat(this.width));
  }

  feed(count: number): void {
    this.bytes(new Uint8Array(count).fill(LINE_FEED));
  }

  feedAndCut(cut: keyof typeof CUTS = "full"): void {
    this.feed(LINES_BEFORE_CUT);
    this.bytes(CUTS[cut]);
  }

  toBytes(): Uint8Array {
    return joinBytes(this.#parts);
  }
}
