/*
 * Writes the blocks that the paid ticket and the bill have in common, from the business header to
 * the self-invoicing QR. Each block takes the same Receipt and appends to its writer, so the
 * caller's order of calls decides the layout. Most blocks print in whatever alignment is current;
 * only writeSelfInvoice sets its own, and it ends on the left. Amounts are in cents until they are
 * formatted.
 */
import { formatDate, formatTime } from "#src/lib/dates.ts";
import { isBlank } from "#src/lib/formValidation.ts";
import { sumBy } from "#src/lib/numbers.ts";
import {
  DEFAULT_RECEIPT_FOOTER_MESSAGE,
  DEFAULT_SELF_INVOICE_TEXT,
  type ReceiptTicketSettings,
} from "#src/store/rules/ticketSettings.ts";
import { ALIGN_CENTRE, ALIGN_LEFT } from "./commands.ts";
import { buildQrRasterEscPos } from "./qrRaster.ts";
import { orderReference, type SalesTicketInput } from "./ticketContent.ts";
import { formatTicketDiscount, formatTicketMoney, sanitizeTicketText, twoColumns } from "./ticketText.ts";
import type { TicketWriter } from "./ticketWriter.ts";

/** A receipt that is being written. */
export interface Receipt {
  /**
   * Shared by all the blocks of one receipt, which is how they add to the same ticket.
   */
  writer: TicketWriter;
  input: SalesTicketInput;
  settings: ReceiptTicketSettings;
}

/** Prices include IVA, and the breakdown assumes the general rate. */
const IVA_DIVISOR = 1.16;

export function writeBusinessHeader({ writer, input, settings }: Receipt): void {
  const { commercialName, taxId, phone } = settings;
  // Null means that no commercial name was set, so the restaurant's name stands in. A blank one is
  // a choice to print no name at all.
  if (commercialName === null) writer.bold(() => writer.line(input.restaurantName));
  else if (!isBlank(commercialName)) writer.bold(() => writer.paragraph(commercialName));
  if (settings.showBranchName) writer.line(input.branchName);
  writer.paragraph(settings.legalName);
  if (!isBlank(taxId)) writer.paragraph(`RFC: ${taxId.trim()}`);
  writer.paragraph(settings.address);
  if (!isBlank(phone)) writer.paragraph(`Tel: ${phone.trim()}`);
  for (const line of settings.extraLines) writer.paragraph(line);
}

export function writeOrderBlock({ writer, input, settings }: Receipt): void {
  const { createdAt } = input;
  const waiterName = input.waiterName?.trim();
  // A missing count is treated as 0, and neither prints a line.
  const guestCount = input.guestCount ?? 0;
  writer.line(`MESA: ${input.tableLabel}`);
  writer.line(`FOLIO: ${orderReference(input)}`);
  if (input.pickup) writer.line(`CUENTA: ${input.pickup.billNumber}`);
  if (input.pickup?.customerName) writer.paragraph(`CLIENTE: ${input.pickup.customerName}`);
  if (settings.showWaiter && waiterName) writer.line(`MESERO: ${waiterName}`);
  if (settings.showGuestCount && guestCount > 0) writer.line(`PERSONAS: ${guestCount}`);
  writer.line(`FECHA: ${formatDate(createdAt, createdAt)}`);
  writer.line(`HORA: ${formatTime(createdAt, createdAt)}`);
}

/**
 * The discount comes first because the subtotal is already net of it, and without what was taken off under a
 * dish, so that the column adds up.
 */
export function writeTotals({ writer, input, settings }: Receipt): void {
  const { lines, tip, total } = input;
  // With 5000 off in all and 2000 of it shown under a dish, 3000 is left for this line. If the
  // dishes account for all of it, the line is dropped.
  const discount = (input.discount ?? 0) - sumBy(lines, ({ discountAmount = 0 }) => discountAmount);
  const subtotal = Math.max(0, input.subtotal);
  // A subtotal of 11600 gives 10000 before tax and 1600 of IVA. Only the first is rounded and the
  // IVA is the remainder, so the two always add up to the subtotal: 1000 gives 862 and 138.
  // Without the breakdown both values are equal and no IVA line prints.
  const beforeTax = settings.showTaxBreakdown ? Math.round(subtotal / IVA_DIVISOR) : subtotal;

  if (discount > 0) writer.line(twoColumns("DESCUENTO:", formatTicketDiscount(discount), writer.width));
  writeAmount(writer, "SUBTOTAL:", beforeTax);
  if (subtotal > beforeTax) writeAmount(writer, "IVA:", subtotal - beforeTax);
  if (tip > 0) writeAmount(writer, "PROPINA:", tip);
  writer.bold(() => writeAmount(writer, "TOTAL:", total));
}

export function writeBalance({ writer, input }: Receipt): void {
  // A missing paid amount counts as paid in full, so nothing prints. With 10000 paid of 30000,
  // both lines appear, and 20000 is due. With 0 paid, only the amount due does.
  const { total, paid = total } = input;
  if (paid >= total) return;
  if (paid > 0) writeAmount(writer, "PAGADO:", paid);
  writer.bold(() => writeAmount(writer, "POR PAGAR:", total - paid));
}

export function writeSuggestedTips({ writer, input, settings }: Receipt): void {
  if (settings.suggestedTipPercents.length === 0) return;
  writer.separator();
  writer.line("PROPINA SUGERIDA");
  for (const percent of settings.suggestedTipPercents) {
    // Taken from the subtotal, so a tip already in the total doesn't raise the suggestion: 15% of
    // 25000 is 3750.
    writeAmount(writer, `${percent}%:`, (Math.max(0, input.subtotal) * percent) / 100);
  }
}

export function writeFooterMessage({ writer, settings }: Receipt): void {
  writeMessage(writer, settings.footerMessage, DEFAULT_RECEIPT_FOOTER_MESSAGE);
}

/** Tells whether it printed anything. */
export function writeSelfInvoice({ writer, input, settings }: Receipt): boolean {
  const url = input.selfInvoiceUrl?.trim();
  if (!url || !settings.showSelfInvoiceQr) return false;
  writer.separator();
  writer.bytes(ALIGN_CENTRE);
  writeMessage(writer, settings.selfInvoiceText, DEFAULT_SELF_INVOICE_TEXT);
  // This adds no bytes when the address is too long for a legible QR. The address printed below it
  // then still lets the customer get there.
  writer.bytes(buildQrRasterEscPos(sanitizeTicketText(url), writer.width));
  writer.wrappedLine(url);
  // Undoes the centring for whatever follows, so a caller that wants centred text afterwards must
  // set it again.
  writer.bytes(ALIGN_LEFT);
  return true;
}

function writeAmount(writer: TicketWriter, label: string, cents: number): void {
  writer.line(twoColumns(label, formatTicketMoney(cents), writer.width));
}

/** The stock wording keeps to one line; the restaurant's own is wrapped. */
function writeMessage(writer: TicketWriter, text: string, stockText: string): void {
  if (text === stockText) writer.line(text);
  else writer.paragraph(text);
}
