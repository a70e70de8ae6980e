import { joinNames } from "#src/lib/text.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { isSyncStalled } from "#src/sync/data/syncStall.ts";
import { loadStationsWithoutPrinter } from "../../data/kitchen/kitchenNotices.ts";

/** Where the waiters pour the drinks themselves, each order would bring the same news. */
let told: { session: LocalSession | null; stations: Set<string> } = { session: null, stations: new Set() };

/**
 * What to do about the order's tickets that come out nowhere; null when there are none, or whoever is signed in knows.
 * A display that only the missing connection keeps from its cook is told of each time.
 */
export async function describeMissingPrinters(db: LocalDatabase, orderId: string): Promise<string | null> {
  const session = getCurrentLocalSession();
  if (told.session !== session) told = { session, stations: new Set() };
  const stations = await loadStationsWithoutPrinter(db, orderId, { displaysReached: !isSyncStalled() });
  const news = stations.filter(({ station, hasReader }) => hasReader || !told.stations.has(station));
  if (news.length === 0) return null;

  const names = news.map(({ station }) => station);
  const lack = names.length === 1 ? "no tiene" : "no tienen";
  const warning = `${joinNames(names)} ${lack} impresora. Avisa en persona.`;
  if (news.every(({ hasReader }) => hasReader)) return warning;
  for (const name of names) told.stations.add(name);
  return `${warning} Si ahí no se prepara nada, un administrador elige en Menú la estación Caja (no se prepara) para sus productos.`;
}
