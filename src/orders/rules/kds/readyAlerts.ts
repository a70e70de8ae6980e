/*
 * Picks out the tickets that are ready and gives the vibration that announces them. The pattern is
 * shared with the general alerts, so changing it here changes both.
 */
import type { KitchenTicketStatus } from "#src/store/rules/orderVocabulary.ts";

type Ticket = { id: string; status: KitchenTicketStatus };

export const KDS_READY_VIBRATION_PATTERN: readonly number[] = [0, 70, 50, 90];

function shouldNotifyKdsStatusChange(status: KitchenTicketStatus): boolean {
  return status === "ready";
}

/** @public */
export function getKdsReadyNotificationPattern(status: KitchenTicketStatus): readonly number[] | null {
  // Null for other statuses means there is nothing to announce.
  return shouldNotifyKdsStatusChange(status) ? KDS_READY_VIBRATION_PATTERN : null;
}

/** @public */
export function getReadyKdsTicketIds(tickets: readonly Ticket[]): Set<string> {
  // With no known ids, all ready tickets count as new, and the set holds a repeated id once.
  return new Set(getNewKdsReadyTickets(new Set(), tickets).map((ticket) => ticket.id));
}

/**
 * Generic, so callers get their own ticket type back.
 */
function getNewKdsReadyTickets<Shown extends Ticket>(
  knownIds: ReadonlySet<string>,
  tickets: readonly Shown[],
): Shown[] {
  return tickets.filter((ticket) => ticket.status === "ready" && !knownIds.has(ticket.id));
}
