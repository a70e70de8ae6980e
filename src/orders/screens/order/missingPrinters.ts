import { joinNames } from "#src/lib/text.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { isSyncStalled } from "#src/sync/data/syncStall.ts";
import { loadUnprintedStations, type UnprintedStation } from "../../data/kitchen/kitchenNotices.ts";

/** The session in which a station was last named: where waiters pour the drinks, each order would name it again. */
const namedIn = new Map<string, LocalSession | null>();

/** Whether only a person can tell the cook: he reads no display, or this device doesn't reach it. */
export function mustBeTold({ hasReader }: UnprintedStation): boolean {
  return !hasReader || isSyncStalled();
}

/**
 * What to do about the order's tickets since then that have no printer; null when there are none, or whoever is signed in
 * knows. A display that this device doesn't reach is named each time.
 */
export async function describeMissingPrinters(
  db: LocalDatabase,
  orderId: string,
  since: string,
): Promise<string | null> {
  const session = getCurrentLocalSession();
  const news = (await loadUnprintedStations(db, orderId, since)).filter(
    (place) =>
      !place.hasPrinter && mustBeTold(place) && (place.hasReader || namedIn.get(place.station) !== session),
  );
  if (news.length === 0) return null;

  const names = news.map(({ station }) => station);
  const lack = names.length === 1 ? "no tiene" : "no tienen";
  const warning = `${joinNames(names)} ${lack} impresora. Avisa en persona.`;
  if (news.every(({ hasReader }) => hasReader)) return warning;
  for (const name of names) namedIn.set(name, session);
  return `${warning} Si ahí no se prepara nada, un administrador elige en Menú la estación Caja (no se prepara) para sus productos.`;
}
