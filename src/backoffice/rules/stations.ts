/*
 * Holds the rules for preparation stations: filling and checking their form, wording what depends
 * on them and grouping them by branch for a list. The usage counts decide whether a station is in
 * use, and so whether changing its kind calls for a warning. All functions are pure, and saving is
 * left to the caller.
 */
import { countText } from "#src/lib/text.ts";

export type StationKind = "kitchen" | "bar";

/** What points to a station. */
interface StationUsage {
  menuItemCount: number;
  printerCount: number;
}

/** A place where food or drinks are prepared, and so where their tickets go. */
export interface AdminStation {
  id: string;
  organizationId: string;
  branchId: string;
  name: string;
  /**
   * The kind, not an id; StationForm carries the same value as `kind`.
   */
  station: StationKind;
  sortOrder: number;
  active: boolean;
  usage: StationUsage;
}

export const STATION_KIND_LABELS: Readonly<Record<StationKind, string>> = { kitchen: "Cocina", bar: "Barra" };

export const BAR_PRINTS_APART = "La barra imprime aparte: su comanda nunca cae en una impresora de cocina.";

export interface StationForm {
  branchId: string;
  name: string;
  kind: StationKind;
}

/**
 * The empty name fails isValidStationName, so a new form isn't valid until a name is typed.
 */
export function newStationForm(branchId: string): StationForm {
  return { branchId, name: "", kind: "kitchen" };
}

export function stationToForm({ branchId, name, station }: AdminStation): StationForm {
  return { branchId, name, kind: station };
}

/**
 * Spaces around the name don't count: " B " has one character and fails.
 */
export function isValidStationName(name: string): boolean {
  return name.trim().length >= 2;
}

export function isStationInUse({ usage }: AdminStation): boolean {
  return usage.menuItemCount > 0 || usage.printerCount > 0;
}

export function describeStationUsage({ usage }: AdminStation) {
  return {
    products: countText(usage.menuItemCount, "producto"),
    printers: countText(usage.printerCount, "impresora"),
  };
}

/** Null when nothing would print differently. */
export function kindChangeWarning(station: AdminStation, kind: StationKind): string | null {
  if (kind === station.station || !isStationInUse(station)) return null;
  const { products, printers } = describeStationUsage(station);
  // The label is that of the new kind, in lower case because it ends the sentence: "bar" gives
  // "barra".
  const label = STATION_KIND_LABELS[kind].toLowerCase();
  return `Al cambiar el tipo, ${products} y ${printers} pasan a imprimir como ${label}.`;
}

/** A restaurant with a single branch gets one group, without a heading. */
export function groupStationsByBranch(
  stations: readonly AdminStation[],
  branches: readonly { id: string; name: string }[],
) {
  // With several branches those without stations are dropped, while a sole branch keeps its group
  // even when empty. Groups follow the order of `branches` and stations that of the input;
  // sortOrder isn't applied here. A station whose branchId matches no branch appears in no group.
  const several = branches.length > 1;
  return branches
    .map(({ id, name }) => ({
      branchId: id,
      heading: several ? name.toUpperCase() : null,
      stations: stations.filter(({ branchId }) => branchId === id),
    }))
    .filter((group) => !several || group.stations.length > 0);
}
