/*
 * Builds one short page whose centred heading carries the names and the time, with fixed text
 * under a rule. Alignment is a state of the printer, so `ALIGN_LEFT` must precede the lines that
 * it governs.
 */
import { formatDateTime } from "#src/lib/dates.ts";
import { ALIGN_CENTRE, ALIGN_LEFT, INITIALISE } from "./commands.ts";
import type { TestPageInput } from "./ticketContent.ts";
import { TicketWriter } from "./ticketWriter.ts";

export function buildTestPageEscPos(input: TestPageInput): Uint8Array {
  const writer = new TicketWriter(input.columns);
  writer.bytes(INITIALISE, ALIGN_CENTRE);
  writer.bold(() => writer.line("PRUEBA DE IMPRESION"));
  writer.lines([input.restaurantName, input.branchName, input.printerName]);
  writer.line(formatDateTime(input.createdAt, input.createdAt));
  writer.bytes(ALIGN_LEFT);
  writer.separator();
  writer.lines(["ESC/POS LAN OK", "Tolmar"]);
  writer.feedAndCut();
  return writer.toBytes();
}
