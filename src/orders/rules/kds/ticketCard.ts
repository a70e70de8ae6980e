import type { KitchenTicketStatus, OrderLineStatus } from "#src/store/rules/orderVocabulary.ts";
import { kdsTicketAge } from "../kitchen/kitchenTiming.ts";
import type { KdsTicket } from "./kdsTickets.ts";

type TimedTicket = Pick<KdsTicket, "status" | "timingState" | "createdAt" | "expectedReadyAt">;

export const URGENCY_TONES = { ok: "success", warning: "warning", late: "danger" } as const;

export function describeKdsTicket(ticket: Pick<KdsTicket, "id" | "tableNumber" | "openedByDisplayName">) {
  return {
    title: ticket.tableNumber ? `Mesa ${ticket.tableNumber}` : "Para llevar",
    number: `#${ticket.id.slice(-4).toUpperCase()}`,
    waiter: ticket.openedByDisplayName?.trim().split(/\s+/)[0] ?? "",
  };
}

/** A ticket that is cooked stops changing colour with its age, unless it is overdue. */
export function kdsAgePill(ticket: TimedTicket, nowMs: number) {
  const { createdAt: createdAtIso, expectedReadyAt: expectedReadyAtIso } = ticket;
  const { elapsedLabel: label, urgency } = kdsTicketAge({ createdAtIso, expectedReadyAtIso, nowMs });
  if (ticket.timingState === "overdue") return { label, tone: "danger" } as const;
  return { label, tone: isBeingCooked(ticket.status) ? URGENCY_TONES[urgency] : "neutral" } as const;
}

/** What a line's own button marks it as; null when it has none. */
export function nextKdsLineStep(
  ticket: KitchenTicketStatus,
  line: OrderLineStatus,
): "ready" | "served" | null {
  if (line === "ready") return "served";
  return isBeingCooked(ticket) ? "ready" : null;
}

function isBeingCooked(status: KitchenTicketStatus): boolean {
  return status === "new" || status === "cooking";
}
