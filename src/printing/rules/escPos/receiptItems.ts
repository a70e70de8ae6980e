/*
 * Writes the receipt's table of dishes, with the details of each below its row. The column widths
 * come from the writer's paper width, and tableRow pads every cell to them. Names are therefore
 * fitted to their column first, while details run across the whole width.
 */
import { type ReceiptLayout, resolveReceiptLayout } from "#src/store/rules/paperProfiles.ts";
import { describeComboComponent, mergeEqualLines, type SalesTicketLine } from "./ticketContent.ts";
import {
  formatTicketDiscount,
  formatTicketMoney,
  sanitizeTicketText,
  splitWords,
  twoColumns,
  wrapIndented,
  wrapWords,
} from "./ticketText.ts";
import type { TicketWriter } from "./ticketWriter.ts";

const INDENT = "     ";

/** The table of what was consumed. */
export function writeReceiptItems(
  writer: TicketWriter,
  lines: readonly SalesTicketLine[],
  showItemNotes: boolean,
): void {
  const layout = resolveReceiptLayout(writer.width);
  writer.line(tableRow(layout, "CANT", "DESCRIPCION", "IMPORTE"));
  writer.separator();
  // The rows show merged lines, so the quantity of a row may come from several lines of the order.
  for (const line of mergeEqualLines(lines)) {
    writer.lines(productRows(layout, line));
    writeDetails(writer, line, showItemNotes);
  }
}

function productRows(layout: ReceiptLayout, { name, quantity, unitPrice }: SalesTicketLine): string[] {
  // A word longer than the column is cut to it, since tableRow pads but never shortens and the
  // amount would be pushed out of place.
  const words = splitWords(sanitizeTicketText(name)).map((word) => word.slice(0, layout.descriptionWidth));
  // A name that leaves no text to print still gets a row, so that its amount isn't lost.
  const [first = "Producto", ...rest] = wrapWords(words.join(" "), layout.descriptionWidth);
  // The quantity and amount stand only on the first row: 3 at 4500 shows 13500 there, and the rest
  // of a long name continues below between blank cells.
  return [
    tableRow(layout, String(quantity), first, formatTicketMoney(quantity * unitPrice)),
    ...rest.map((piece) => tableRow(layout, "", piece, "")),
  ];
}

function writeDetails(writer: TicketWriter, line: SalesTicketLine, showItemNotes: boolean): void {
  const { modifiers = [], comboComponents = [], discountAmount = 0 } = line;
  const notes = line.notes?.trim();
  // The setting hides modifiers and notes. Combo components and the discount print regardless.
  if (showItemNotes) {
    for (const { name, priceDelta } of modifiers) writeExtra(writer, name, priceDelta);
  }
  for (const component of comboComponents) {
    writeExtra(writer, describeComboComponent(component), component.extraPrice);
  }
  if (discountAmount > 0)
    writer.line(twoColumns("DESC.", formatTicketDiscount(discountAmount), writer.width));
  if (showItemNotes && notes) writeDetail(writer, `Nota: ${notes}`);
}

function writeExtra(writer: TicketWriter, description: string, price: number): void {
  // An extra that costs nothing, or lowers the price, is listed without an amount.
  const priceText = price > 0 ? ` ${formatTicketMoney(price)}` : "";
  writeDetail(writer, `+ ${description}${priceText}`);
}

/** Continued between words: a price cut in two would read as a smaller one. */
function writeDetail(writer: TicketWriter, text: string): void {
  writer.lines(wrapIndented(INDENT + text, writer.width));
}

/**
 * With widths of 5, 17 and 10, a row fills 32 columns: the text starts at the left of its cell and
 * the amount ends at the paper's right edge.
 */
function tableRow(layout: ReceiptLayout, quantity: string, description: string, amount: string): string {
  return (
    quantity.padEnd(layout.qtyWidth) +
    description.padEnd(layout.descriptionWidth) +
    amount.padStart(layout.amountWidth)
  );
}
