import { joinNames } from "#src/lib/text.ts";

/** What to do about tickets that come out nowhere; null when each station has its printer. */
export function describeStationsWithoutPrinter(stations: readonly string[]): string | null {
  if (stations.length === 0) return null;
  const lack = stations.length === 1 ? "no tiene" : "no tienen";
  return `${joinNames(stations)} ${lack} impresora. Avisa en persona.`;
}
