import { isOneOf } from "#src/lib/isOneOf.ts";

/** `cashier` marks a product that is not prepared: it reaches no kitchen display and no kitchen printer. */
export const ADMIN_CATALOG_STATIONS = ["kitchen", "bar", "cashier"] as const;

export type AdminCatalogStation = (typeof ADMIN_CATALOG_STATIONS)[number];

export const ADMIN_CATALOG_STATION_LABELS: Readonly<Record<AdminCatalogStation, string>> = {
  kitchen: "Cocina",
  bar: "Barra",
  cashier: "Caja",
};

export const isAdminCatalogStation = isOneOf(ADMIN_CATALOG_STATIONS);
