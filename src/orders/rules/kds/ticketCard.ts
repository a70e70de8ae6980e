import type { KitchenTicketStatus, OrderLineStatus } from "#src/store/rules/orderVocabulary.ts";
import { kdsTicketAge } from "../kitchen/kitchenTiming.ts";
import { billNumber } from "../orderFolio.ts";
import { isRestored, type KdsTicket } from "./kdsTickets.ts";

type TimedTicket = Pick<KdsTicket, "status" | "timingState" | "createdAt" | "expectedReadyAt">;

export const URGENCY_TONES = { ok: "success", warning: "warning", late: "danger" } as const;

type HeadedTicket = Pick<
  KdsTicket,
  "id" | "orderId" | "tableNumber" | "openedByDisplayName" | "customerName"
>;

/** `pickup` is what an order to go shares with its paper and with every other device. */
export function describeKdsTicket(ticket: HeadedTicket) {
  const { id, orderId, tableNumber, openedByDisplayName, customerName } = ticket;
  return {
    title: tableNumber ? `Mesa ${tableNumber}` : "Para llevar",
    number: isRestored(ticket) ? "" : `#${id.slice(-4).toUpperCase()}`,
    waiter: openedByDisplayName?.trim().split(/\s+/)[0] ?? "",
    pickup: tableNumber ? "" : [customerName, `Cuenta ${billNumber(orderId)}`].filter(Boolean).join(" · "),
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
  return line !== "served" && isBeingCooked(ticket) ? "ready" : null;
}

function isBeingCooked(status: KitchenTicketStatus): boolean {
  return status === "new" || status === "cooking";
}
