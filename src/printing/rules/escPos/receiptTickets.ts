/*
 * Puts together the two receipts of a sale, the ticket given after paying and the bill shown
 * before it. Both begin with startReceipt, which resets the printer and leaves it centred, and
 * share writeBody for everything from the business header to the totals. They differ in what comes
 * after: the payment method on one, the suggested tips on the other. The cut must come last, just
 * before the bytes are taken from the writer.
 */
import type { PaymentMethod } from "#src/store/rules/orderVocabulary.ts";
import { type ReceiptTicketSettings, TICKET_SETTINGS_DEFAULTS } from "#src/store/rules/ticketSettings.ts";
import { ALIGN_CENTRE, ALIGN_LEFT, INITIALISE, repeatBytes } from "./commands.ts";
import { buildLogoBlockEscPos } from "./logoBlock.ts";
import {
  type Receipt,
  writeBalance,
  writeBusinessHeader,
  writeFooterMessage,
  writeOrderBlock,
  writeSelfInvoice,
  writeSuggestedTips,
  writeTotals,
} from "./receiptBlocks.ts";
import { writeReceiptItems } from "./receiptItems.ts";
import type { SalesTicketInput } from "./ticketContent.ts";
import { TicketWriter } from "./ticketWriter.ts";

/**
 * The Record type makes a new payment method fail to compile until it has a label here.
 */
const PAYMENT_LABELS: Record<PaymentMethod, string> = {
  cash: "EFECTIVO",
  external_card: "TERMINAL EXTERNA",
  integrated_card: "TERMINAL INTEGRADA",
  gift_card: "GIFT CARD",
  transfer: "TRANSFERENCIA",
};
/** A job may name a method that this version doesn't know. */
const labelOfMethod = new Map<string | undefined, string>(Object.entries(PAYMENT_LABELS));

/** The ticket that the customer takes after paying. */
export function buildCustomerTicketEscPos(
  input: SalesTicketInput,
  settings: ReceiptTicketSettings = TICKET_SETTINGS_DEFAULTS.receipt,
): Uint8Array {
  const receipt = startReceipt("TICKET DE VENTA", input, settings);
  const { writer } = receipt;
  writeBody(receipt);
  // With its only payment annulled, the ticket must not pass for that of a paid bill.
  writeBalance(receipt);
  writer.separator();
  // A missing or unknown method is printed as TRANSFERENCIA.
  writer.line(`PAGO: ${labelOfMethod.get(input.paymentMethod) ?? PAYMENT_LABELS.transfer}`);

  writer.bytes(ALIGN_CENTRE);
  writeFooterMessage(receipt);
  if (settings.showFiscalDisclaimer) writer.line("ESTE NO ES COMPROBANTE FISCAL");
  const hasSelfInvoice = writeSelfInvoice(receipt);
  if (settings.showTolmarFooter) {
    // The QR block ends aligned to the left, so the centring has to be set again. Without that
    // block, the centring from before the footer message still holds.
    if (hasSelfInvoice) {
      writer.bytes(ALIGN_CENTRE);
      writer.feed(2);
    }
    writer.line("Tolmar");
  }
  // Being part of the repeated bytes, the cut separates each copy from the next.
  writer.feedAndCut();
  return repeatBytes(writer.toBytes(), settings.copies);
}

/** The bill that the table sees before paying. It prints once, whatever `copies` says. */
export function buildAccountTicketEscPos(
  input: SalesTicketInput,
  settings: ReceiptTicketSettings = TICKET_SETTINGS_DEFAULTS.receipt,
): Uint8Array {
  const receipt = startReceipt("CUENTA", input, settings);
  const { writer } = receipt;
  // Printed before the body, while the title's centring is still on.
  if (settings.showFiscalDisclaimer) writer.line("NO ES COMPROBANTE FISCAL");
  writeBody(receipt);
  // With nothing paid yet, the amount due would only repeat the total.
  if (input.paid) writeBalance(receipt);
  writeSuggestedTips(receipt);
  // Its result isn't needed here, because the centring is set again in any case.
  writeSelfInvoice(receipt);

  writer.bytes(ALIGN_CENTRE);
  writeFooterMessage(receipt);
  if (settings.showTolmarFooter) writer.line("Tolmar");
  writer.feedAndCut();
  return writer.toBytes();
}

function startReceipt(title: string, input: SalesTicketInput, settings: ReceiptTicketSettings): Receipt {
  const writer = new TicketWriter(input.columns);
  writer.bytes(INITIALISE);
  // Comes after the reset, which would otherwise cancel the logo's centring. It adds nothing if
  // the logo is missing or invalid.
  if (settings.showLogo) writer.bytes(buildLogoBlockEscPos(input.logo));
  writer.bytes(ALIGN_CENTRE);
  writer.title(title);
  return { writer, input, settings };
}

/**
 * Expects the printer to be centred, as startReceipt leaves it. The business header uses that, and
 * from the order block on the text is aligned to the left, which the columns of the table and
 * totals count on.
 */
function writeBody(receipt: Receipt): void {
  const { writer, input, settings } = receipt;
  writeBusinessHeader(receipt);
  writer.bytes(ALIGN_LEFT);
  writer.separator("=");
  writeOrderBlock(receipt);
  writer.separator("=");
  writeReceiptItems(writer, input.lines, settings.showItemNotes);
  writer.separator("=");
  writeTotals(receipt);
}
