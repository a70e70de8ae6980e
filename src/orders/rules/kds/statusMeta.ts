export type KdsTone = "neutral" | "sent" | "preparing" | "ready" | "served" | "cancelled";

export type KdsStatusMeta = { label: string; tone: KdsTone };

/**
 * Partial, so the type makes each lookup allow for a status that is not listed.
 */
type MetaByStatus = Readonly<Partial<Record<string, KdsStatusMeta>>>;

const TICKET_STATUSES: MetaByStatus = {
  new: { label: "Enviada", tone: "sent" },
  cooking: { label: "En preparación", tone: "preparing" },
  ready: { label: "Listos todos", tone: "ready" },
  served: { label: "Servidos todos", tone: "served" },
};

const LINE_STATUSES: MetaByStatus = {
  draft: { label: "Borrador", tone: "neutral" },
  sent: { label: "Enviada", tone: "sent" },
  in_preparation: { label: "En preparación", tone: "preparing" },
  ready: { label: "Listo", tone: "ready" },
  served: { label: "Servido", tone: "served" },
  cancelled: { label: "Cancelado", tone: "cancelled" },
};

export function getKdsTicketStatusMeta(status: string): KdsStatusMeta {
  return TICKET_STATUSES[status] ?? unknownStatus(status);
}

export function getKdsLineStatusMeta(status: string): KdsStatusMeta {
  return LINE_STATUSES[status] ?? unknownStatus(status);
}

function unknownStatus(status: string): KdsStatusMeta {
  // An unlisted status is shown as it stands, and an empty one as "Sin estado".
  return { label: status || "Sin estado", tone: "neutral" };
}
