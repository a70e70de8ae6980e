/*
 * Chooses the tickets that a kitchen board shows and turns a dashboard into text that can be
 * compared. A mode first selects the list, then a status filter narrows it, and the count for a
 * filter goes through that same filter. Nothing here changes a ticket, and where there is nothing
 * to leave out the caller gets its own array back, not a copy.
 */
import type { KdsDashboard, KdsTicket } from "./kdsTickets.ts";
import type { KdsTone } from "./statusMeta.ts";

export type KdsMode = "expo" | "kitchen" | "bar" | "recall";

export type KdsStatusFilter = "all" | "new" | "cooking" | "ready";

type Ticket = Pick<KdsTicket, "station" | "status">;

export const KDS_MODES: readonly { id: KdsMode; label: string; description: string }[] = [
  { id: "expo", label: "Expedidor", description: "Todas" },
  { id: "kitchen", label: "Cocina", description: "Platillos" },
  { id: "bar", label: "Barra", description: "Bebidas" },
  { id: "recall", label: "Recall", description: "Servidas" },
];

export const KDS_STATUS_FILTERS: readonly { id: KdsStatusFilter; label: string; tone: KdsTone }[] = [
  { id: "all", label: "Todas", tone: "neutral" },
  { id: "new", label: "Enviada", tone: "sent" },
  { id: "cooking", label: "En preparación", tone: "preparing" },
  { id: "ready", label: "Listos", tone: "ready" },
];

/**
 * Matched by property name at every depth of the dashboard, so a field with one of these names is
 * left out wherever it stands.
 */
const MINUTE_COUNTERS = new Set(["elapsedMinutes", "dueInMinutes", "lateMinutes"]);

/** A station is done with a ticket once it is ready; from then on only the expediter sees it. */
export function ticketsOfMode<Shown extends Ticket>(
  dashboard: { tickets: readonly Shown[]; recallTickets: readonly Shown[] },
  mode: KdsMode,
): readonly Shown[] {
  if (mode === "recall") return dashboard.recallTickets;
  if (mode === "expo") return dashboard.tickets;
  // The mode doubles as the station's name here. A ticket of a station that is neither "kitchen"
  // nor "bar" is therefore seen only under "expo".
  return dashboard.tickets.filter((ticket) => ticket.station === mode && ticket.status !== "ready");
}

export function filterTicketsByStatus<Shown extends Ticket>(
  tickets: readonly Shown[],
  filter: KdsStatusFilter,
) {
  return filter === "all" ? tickets : tickets.filter((ticket) => ticket.status === filter);
}

export function countTicketsByStatus(tickets: readonly Ticket[], filter: KdsStatusFilter): number {
  // Served tickets are not counted even under "all", so the count can be lower than the length of
  // the filtered list: one new and one served ticket give a list of 2 and a count of 1.
  return filterTicketsByStatus(tickets, filter).filter((ticket) => ticket.status !== "served").length;
}

/** Equal for two dashboards that look the same: the cards' ages follow a clock of their own. */
export function serializeKdsDashboard(dashboard: KdsDashboard): string {
  // A replacer that returns undefined makes JSON.stringify drop the property. `timingState` stays
  // in, so a ticket that turns overdue still changes the text.
  return JSON.stringify(dashboard, (key, value) => (MINUTE_COUNTERS.has(key) ? undefined : value));
}
