/*
 * Words a batch of events as one Spanish notice. Ready tickets come first and are named by place,
 * while the other types are merely counted, in the order of `COUNTED_EVENTS`.
 */
import { countText } from "#src/lib/text.ts";
import type { AlertedTicket, KdsAlertEvent } from "./alertEvents.ts";
import type { KdsAlertType } from "./alertSettings.ts";

/**
 * Further ready tickets still count in the total, but are not named.
 */
const MAX_NAMED_TICKETS = 3;

const COUNTED_EVENTS = [
  ["overdue", "comanda atrasada", "comandas atrasadas"],
  ["recall", "recall pendiente", "recalls pendientes"],
  ["attention", "comanda requiere atencion", "comandas requieren atencion"],
] as const;

export function buildKdsAlertNotice(events: readonly KdsAlertEvent[]): string | null {
  const ticketsOf = (type: KdsAlertType) =>
    events.filter((event) => event.type === type).map((event) => event.ticket);
  const counts = COUNTED_EVENTS.map(([type, singular, plural]) => {
    const { length } = ticketsOf(type);
    // A type without events gives false, which the filter below removes before joining.
    return length > 0 && `${countText(length, singular, plural)}.`;
  });
  // An empty batch joins to an empty string, which becomes null so that the caller can tell there
  // is nothing to show.
  return [buildKdsReadyNotificationMessage(ticketsOf("ready")), ...counts].filter(Boolean).join(" ") || null;
}

function buildKdsReadyNotificationMessage(tickets: readonly AlertedTicket[]): string | null {
  const [first] = tickets;
  if (!first) return null;
  if (tickets.length === 1) return `${placeOf(first)} lista${inArea(first)}.`;
  const named = tickets.slice(0, MAX_NAMED_TICKETS).map((ticket) => placeOf(ticket) + inArea(ticket));
  // The closing full stop follows the dots, so a shortened list ends in four.
  const more = tickets.length > MAX_NAMED_TICKETS ? "..." : "";
  return `${tickets.length} comandas listas: ${named.join(", ")}${more}.`;
}

function placeOf({ tableNumber }: AlertedTicket): string {
  // A missing or blank table number reads "PV".
  return tableNumber?.trim() ? `Mesa ${tableNumber.trim()}` : "PV";
}

function inArea({ preparationAreaName }: AlertedTicket): string {
  // Brings its own leading space, so a ticket without an area leaves no gap.
  return preparationAreaName?.trim() ? ` en ${preparationAreaName.trim()}` : "";
}
