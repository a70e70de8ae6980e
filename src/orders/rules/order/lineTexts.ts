import { ADMIN_CATALOG_STATION_LABELS, isAdminCatalogStation } from "#src/catalog/rules/catalogStations.ts";
import type { OrderLineStatus } from "#src/store/rules/orderVocabulary.ts";

const LINE_STATUS_PILLS = {
  draft: { label: "Sin enviar", tone: "warning" },
  sent: { label: "Enviada", tone: "accent" },
  in_preparation: { label: "Preparando", tone: "accent" },
  ready: { label: "Lista", tone: "success" },
  served: { label: "Servido", tone: "success" },
  cancelled: { label: "Cancelada", tone: "danger" },
} as const satisfies Record<OrderLineStatus, unknown>;

// The fallbacks cover statuses that a newer device may have synced.
export function lineStatusLabel(status: OrderLineStatus): string {
  return LINE_STATUS_PILLS[status]?.label ?? status;
}

export function lineStatusTone(status: OrderLineStatus) {
  return LINE_STATUS_PILLS[status]?.tone ?? "neutral";
}

/** Where a product is made: its preparation area, or else its station. */
export function preparationPlaceOf(product: {
  station: string;
  preparationAreaName?: string | null;
}): string {
  const station = isAdminCatalogStation(product.station) ? product.station : "kitchen";
  return product.preparationAreaName || ADMIN_CATALOG_STATION_LABELS[station];
}
