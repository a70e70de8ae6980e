import type { KdsAllDayItem } from "../kitchen/kitchenSummary.ts";
import { deriveKitchenTicketStatus } from "../kitchen/kitchenTicketStatus.ts";
import { calculateKdsTiming, type KdsTiming } from "../kitchen/kitchenTiming.ts";
import type { KitchenTicketRecord, OrderLine } from "../orderRecords.ts";

/**
 * `customerName` tells orders to go apart, and is blank for a table. `customerNote` is what an online customer wrote for
 * all his dishes.
 */
type NamedTicket = KitchenTicketRecord & { customerName: string; customerNote: string };

/** A ticket as the kitchen sees it: its status comes from its lines, and identical lines are one. */
export type KdsTicket = NamedTicket & {
  elapsedMinutes: number;
  dueInMinutes: number | null;
  lateMinutes: number;
  timingState: KdsTiming["state"];
  lines: OrderLine[];
};

export type KdsDashboard = {
  tickets: KdsTicket[];
  recallTickets: KdsTicket[];
  allDay: KdsAllDayItem[];
};

const RESTORED_TICKET_PREFIX = "restore_ticket_";
const MERGED_ID_SEPARATOR = "+";

/** Gives each ticket its lines out of `lines`; a ticket left with none is dropped. */
export function buildKdsTickets(
  tickets: readonly NamedTicket[],
  lines: readonly OrderLine[],
  lineIdsByTicket: ReadonlyMap<string, readonly string[]>,
  now: string,
): KdsTicket[] {
  const linesByOrder = Map.groupBy(lines, (line) => line.orderId);
  return tickets.flatMap((ticket) => {
    const ownIds = lineIdsByTicket.get(ticket.id) ?? [];
    const own = (linesByOrder.get(ticket.orderId) ?? []).filter((line) => ownIds.includes(line.id));
    if (own.length === 0) return [];
    const { createdAt, expectedReadyAt } = ticket;
    const { state, ...minutes } = calculateKdsTiming({ createdAt, expectedReadyAt, now });
    const status = deriveKitchenTicketStatus(own.map((line) => line.status));
    return [{ ...ticket, ...minutes, status, timingState: state, lines: mergeIdenticalKdsLines(own) }];
  });
}

export type TicketIdentity = Pick<
  KitchenTicketRecord,
  "id" | "orderId" | "station" | "preparationAreaId" | "course" | "createdAt"
>;

/** A pull rebuilds tickets from an order's lines, also those that this device already holds. */
export function dropRestoredDuplicates<Ticket extends TicketIdentity>(tickets: readonly Ticket[]): Ticket[] {
  const originals = new Set(tickets.filter((ticket) => !isRestored(ticket)).map(ticketIdentity));
  return tickets.filter((ticket) => !isRestored(ticket) || !originals.has(ticketIdentity(ticket)));
}

/** Its id is made of the order's parts, and is no number to call it by. */
export function isRestored({ id }: { id: string }): boolean {
  return id.startsWith(RESTORED_TICKET_PREFIX);
}

function ticketIdentity(ticket: TicketIdentity): string {
  const place = ticket.preparationAreaId ?? `station:${ticket.station}`;
  return JSON.stringify([ticket.orderId, place, ticket.course, ticket.createdAt]);
}

/** A merged line's id names all its lines; `splitMergedLineId` gives them back. */
function mergeIdenticalKdsLines(lines: readonly OrderLine[]): OrderLine[] {
  const merged = new Map<string, OrderLine>();
  for (const line of lines) {
    const dish = dishIdentity(line);
    const earlier = merged.get(dish);
    merged.set(dish, earlier ? joinLines(earlier, line) : line);
  }
  return [...merged.values()];
}

function joinLines(first: OrderLine, next: OrderLine): OrderLine {
  return {
    ...first,
    id: first.id + MERGED_ID_SEPARATOR + next.id,
    quantity: first.quantity + next.quantity,
    revision: first.revision + next.revision,
  };
}

export function splitMergedLineId(mergedId: string): string[] {
  return mergedId
    .split(MERGED_ID_SEPARATOR)
    .map((id) => id.trim())
    .filter((id) => id !== "");
}

function dishIdentity(line: OrderLine): string {
  return JSON.stringify([
    line.menuItemId,
    line.kitchenName,
    line.station,
    line.preparationAreaId,
    line.course,
    line.status,
    line.notes ?? "",
    line.modifiers.map(({ groupId, modifierId, name, priceDelta }) => [
      groupId,
      modifierId,
      name,
      priceDelta,
    ]),
    line.comboComponents.map((part) => [
      part.groupId,
      part.optionId,
      part.menuItemId,
      part.kitchenName,
      part.quantity,
      part.extraPrice,
    ]),
  ]);
}
