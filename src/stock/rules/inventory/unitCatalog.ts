import { matchesSearch } from "#src/lib/text.ts";
import type { AdminInventoryUnit } from "./adminInventoryRecords.ts";

const GROUP_TITLES = new Map([
  ["mass", "PESO"],
  ["volume", "VOLUMEN"],
  ["count_atomic", "PIEZAS"],
  ["count_pack", "EMPAQUES Y PORCIONES"],
]);
const OTHER_GROUP_TITLE = "OTRAS";

type Units = readonly AdminInventoryUnit[];

/** The catalogue's name for a code, or the code itself when the catalogue lacks it. */
export function unitPickerLabel(units: Units, code: string): string {
  const trimmed = code.trim();
  return trimmed && (units.find((unit) => unit.code === trimmed)?.label ?? trimmed);
}

/** "Kilogramo (kg)" */
export function unitWithCode(units: Units, code: string): string {
  const unit = units.find((candidate) => candidate.code === code);
  return unit ? `${unit.label} (${code})` : code;
}

/** The units whose name or code holds the search, by dimension. No group is empty. */
export function groupUnits(units: Units, search: string): { title: string; units: Units }[] {
  const matching = units.filter(
    ({ label, code }) => matchesSearch(label, search) || matchesSearch(code, search),
  );
  const titleOf = (unit: AdminInventoryUnit) => GROUP_TITLES.get(unit.dimension) ?? OTHER_GROUP_TITLE;
  return [...GROUP_TITLES.values(), OTHER_GROUP_TITLE]
    .map((title) => ({ title, units: matching.filter((unit) => titleOf(unit) === title) }))
    .filter((group) => group.units.length > 0);
}
