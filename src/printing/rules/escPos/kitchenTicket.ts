/*
 * Turns an order into the ESC/POS bytes of its kitchen tickets. buildKitchenTicketEscPos decides
 * how many tickets there are, and buildOneTicket writes each with its own TicketWriter, from the
 * printer's reset to the cut. The helpers append to that writer, so the order of the calls is the
 * order on paper, and an alignment holds until another is set. A correction or cancellation takes
 * the same path, but adds a banner and details and is neither split nor given a logo.
 */
import { formatDateTime, formatDayMonthTime, formatTime, localDateKey } from "#src/lib/dates.ts";
import { isBlank } from "#src/lib/formValidation.ts";
import { type ComandaTicketSettings, TICKET_SETTINGS_DEFAULTS } from "#src/store/rules/ticketSettings.ts";
import { PRINTER_STATION_LABELS } from "../printers/printerRules.ts";
import {
  ALIGN_CENTRE,
  ALIGN_LEFT,
  BUZZER,
  DOUBLE_SIZE,
  INITIALISE,
  joinBytes,
  NORMAL_SIZE,
  repeatBytes,
  TALL_SIZE,
} from "./commands.ts";
import { buildLogoBlockEscPos } from "./logoBlock.ts";
import {
  describeComboComponent,
  type KitchenOrderType,
  type KitchenTicketInput,
  type KitchenTicketLine,
  mergeEqualLines,
  orderReference,
} from "./ticketContent.ts";
import { sanitizeTicketText, wrapIndented, wrapWords } from "./ticketText.ts";
import { TicketWriter } from "./ticketWriter.ts";

const KITCHEN_ORDER_TYPE_LABELS: Readonly<Record<KitchenOrderType, string>> = {
  dine_in: "MESA",
  takeout: "PARA LLEVAR",
  delivery: "DELIVERY",
  counter: "MOSTRADOR",
};

const INDENT = "  ";

export function buildKitchenTicketEscPos(
  input: KitchenTicketInput,
  settings: ComandaTicketSettings = TICKET_SETTINGS_DEFAULTS.comanda,
): Uint8Array {
  // A notice stays whole, since its banner and reason concern all the lines it carries.
  const isSplit = settings.onePerLine && !isNotice(input) && input.lines.length > 1;
  const tickets = isSplit ? input.lines.map((line) => ({ ...input, lines: [line] })) : [input];
  // Copies of one ticket come out together: lines A and B with two copies print A, A, B, B. Each
  // ticket is complete, with its own header and cut.
  return joinBytes(tickets.map((ticket) => repeatBytes(buildOneTicket(ticket, settings), settings.copies)));
}

/** A notice tells the cook about a dish that was sent earlier. */
function isNotice(input: KitchenTicketInput): boolean {
  return Boolean(input.correction || input.cancellation);
}

function buildOneTicket(input: KitchenTicketInput, settings: ComandaTicketSettings): Uint8Array {
  const writer = new TicketWriter(input.columns);
  // The reset must come first, as it clears any size, bold or alignment that an earlier job left
  // on, and would undo such settings made before it.
  writer.bytes(INITIALISE);
  if (settings.beep) writer.bytes(BUZZER);
  if (settings.showLogo && !isNotice(input)) writer.bytes(buildLogoBlockEscPos(input.logo));

  // Set here even after a logo, because the logo block is empty when there is no valid image and
  // then centres nothing.
  writer.bytes(ALIGN_CENTRE);
  writeNoticeBanner(writer, input);
  writeHeader(writer, input, settings);
  writer.bytes(ALIGN_LEFT);
  writer.separator();

  writeNoticeDetails(writer, input);
  // For a notice, these lines stand right under the heading that writeNoticeDetails ends with, so
  // nothing may be written between the two calls.
  for (const line of mergeEqualLines(input.lines)) writeProduct(writer, line, settings);
  writeOrderNote(writer, input.note?.trim(), settings);

  writer.separator();
  writer.line(`Orden ${orderReference(input)}`);
  if (!isBlank(settings.footerText)) {
    writer.bytes(ALIGN_CENTRE);
    writer.paragraph(settings.footerText);
  }
  writer.feedAndCut(settings.cut);
  return writer.toBytes();
}

/**
 * Comes before the header so that the cook reads first that this is not a new dish.
 */
function writeNoticeBanner(writer: TicketWriter, { correction, cancellation }: KitchenTicketInput): void {
  if (correction) {
    writer.title("*** CAMBIO ***");
    writer.lines(["Corrige un platillo ya mandado.", "NO PREPARES UNO NUEVO."]);
    writer.separator();
  }
  if (cancellation) {
    writer.title("*** CANCELADO ***");
    writer.lines(["Este platillo ya NO se prepara.", "SUSPENDELO Y NO LO SIRVAS."]);
    writer.separator();
  }
}

function writeHeader(writer: TicketWriter, input: KitchenTicketInput, settings: ComandaTicketSettings): void {
  // A station takes precedence over the area's name. With neither, or with a blank name, the title
  // below falls back to "Cocina".
  const title = input.station ? PRINTER_STATION_LABELS[input.station] : input.preparationAreaName?.trim();
  const waiterName = input.waiterName?.trim();
  const guestCount = input.guestCount ?? 0;

  writer.title((title || "Cocina").toUpperCase());
  writer.lines(input.headerLines ?? []);
  if (settings.showRestaurantName) writer.line(input.restaurantName);
  if (settings.showBranchName) writer.line(input.branchName);
  if (settings.showOrderType && input.orderType) writer.title(KITCHEN_ORDER_TYPE_LABELS[input.orderType]);
  writer.line(input.tableLabel);
  if (input.pickup?.customerName) writer.paragraph(`Cliente: ${input.pickup.customerName}`);
  if (input.pickup) writer.line(`Cuenta ${input.pickup.billNumber}`);
  if (settings.showWaiter && waiterName) writer.line(`Mesero: ${waiterName}`);
  if (settings.showGuestCount && guestCount > 0) writer.line(`Personas: ${guestCount}`);
  writer.line(formatDateTime(input.createdAt, input.createdAt));
}

function writeNoticeDetails(writer: TicketWriter, input: KitchenTicketInput): void {
  const { correction, cancellation, dishSentAt } = input;
  if (isNotice(input) && dishSentAt) {
    // The time alone is enough for a dish sent on the day of the notice. For an earlier day the
    // date is added, or the cook would look for the wrong ticket.
    const isSameDay = localDateKey(dishSentAt) === localDateKey(input.createdAt);
    const sent = isSameDay ? `DE LAS ${formatTime(dishSentAt)}` : `DEL ${formatDayMonthTime(dishSentAt)}`;
    writer.line(`COMANDA ${sent}`);
  }
  if (correction) {
    writer.line("CAMBIO:");
    writeIndented(writer, correction.summary);
    if (!isBlank(correction.reason)) writeIndented(writer, `Motivo: ${correction.reason}`);
    writer.separator();
    // Heads the dish as it stands after the change, which buildOneTicket writes next.
    writer.line("QUEDA ASI:");
  }
  if (cancellation) {
    if (!isBlank(cancellation.reason)) {
      writer.line("MOTIVO:");
      writeIndented(writer, cancellation.reason);
      writer.separator();
    }
    writer.line("SE CANCELA:");
  }
}

function writeIndented(writer: TicketWriter, text: string): void {
  // Wrapped to the width less the indent, so that each piece still fits once the indent is added:
  // on 32 columns a piece has at most 30 characters.
  const pieces = wrapWords(sanitizeTicketText(text), writer.width - INDENT.length);
  writer.lines(pieces.map((piece) => INDENT + piece));
}

function writeProduct(writer: TicketWriter, line: KitchenTicketLine, settings: ComandaTicketSettings): void {
  const { modifiers = [], comboComponents = [] } = line;
  // Modifiers and combo components print alike, one per line, with the modifiers first.
  const extras = [...modifiers.map(({ name }) => name), ...comboComponents.map(describeComboComponent)];
  const notes = line.notes?.trim();
  const size = settings.productTextSize;

  writeProductText(writer, `${line.quantity} x ${line.name}`, { size });
  for (const extra of extras) writeProductText(writer, `${INDENT}+ ${extra}`, { size });
  // Only the note may be bold, so it stands out from the dish and its extras.
  if (notes) writeProductText(writer, `${INDENT}Nota: ${notes}`, { size, bold: settings.highlightNotes });
}

function writeOrderNote(
  writer: TicketWriter,
  note: string | undefined,
  settings: ComandaTicketSettings,
): void {
  // Without a note the separator is left out too.
  if (!note) return;
  writer.separator();
  // The note is free text and may hold line breaks or runs of spaces, so it is wrapped even if it
  // would fit.
  const style = { size: settings.productTextSize, bold: settings.highlightNotes, alwaysWrap: true };
  writeProductText(writer, `Nota del pedido: ${note}`, style);
}

interface ProductTextStyle {
  size: ComandaTicketSettings["productTextSize"];
  bold?: boolean;
  /** Wrapping also closes up runs of spaces, which a text that fits otherwise keeps. */
  alwaysWrap?: boolean;
}

/** Never cut at the paper's edge: the end of a note may be an allergy. */
function writeProductText(
  writer: TicketWriter,
  text: string,
  { size, bold, alwaysWrap }: ProductTextStyle,
): void {
  const isEnlarged = size !== "normal";
  // Double size also doubles the width of each letter, so 32 columns hold only 16. Tall letters
  // keep their width and the full line.
  const width = size === "double" ? Math.floor(writer.width / 2) : writer.width;
  // The length is taken after sanitising, which may change the number of characters.
  const wraps = isEnlarged || alwaysWrap || sanitizeTicketText(text).length > width;
  // Kept as a function so that writer.bold can run it between switching bold on and off.
  const write = () => writer.lines(wraps ? wrapIndented(text, width) : [text]);

  if (isEnlarged) writer.bytes(size === "double" ? DOUBLE_SIZE : TALL_SIZE);
  if (bold) writer.bold(write);
  else write();
  // The size stays on in the printer until it is changed, so without this the separator and footer
  // would be enlarged too.
  if (isEnlarged) writer.bytes(NORMAL_SIZE);
}
