/*
 * Brings a change the server has already accepted into this device's database and words the notice
 * about it. Saved settings and a removed logo are written from what the caller knows, while an
 * uploaded logo is fetched back from the server. Call these once the server request has succeeded,
 * because they answer with a success notice whatever happens locally.
 */
import { type ActionNotice, successNotice } from "#src/lib/actionNotice.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import type { TicketSettingsRecord } from "#src/store/rules/ticketSettings.ts";
import { loadAvailableAccessToken } from "#src/store/session/accessToken.ts";
import { saveLocalPrintLogo } from "../../data/printLogoStore.ts";
import { upsertLocalTicketSettings } from "../../data/ticketSettingsStore.ts";
import { syncLocalPrintLogoFromBackend } from "./syncLocalPrintLogo.ts";

// What the server has stored is a success even when this device's copy fails: its next sign-in brings it.

export async function applySavedSettings({
  scopeType,
  scopeId,
  settings,
}: TicketSettingsRecord): Promise<ActionNotice> {
  const applied = await succeeds((db) => upsertLocalTicketSettings(db, scopeType, scopeId, settings));
  return successNotice(
    applied
      ? "Guardado. Este equipo ya imprime con los cambios; los demás los reciben al iniciar sesión con PIN."
      : "Guardado en el servidor. Este equipo lo aplicará al iniciar sesión con PIN.",
  );
}

export async function applyUploadedLogo(organizationId: string): Promise<ActionNotice> {
  // The second handler covers a database that cannot be opened. The refresh reports its own
  // failures as a result, so this chain does not reject.
  const result = await getLocalDatabase().then(
    (db) => syncLocalPrintLogoFromBackend(db, organizationId, loadAvailableAccessToken),
    () => "unavailable",
  );
  // Just "updated" means that a logo was stored here. "unchanged" and "cleared" are no errors, but
  // the pull brought no logo, so they get the deferred wording.
  return successNotice(
    result === "updated"
      ? "Logo guardado. Este equipo ya imprime con él; los demás lo reciben al iniciar sesión con PIN."
      : "Logo guardado en el servidor. Este equipo lo aplicará al iniciar sesión con PIN.",
  );
}

export async function applyRemovedLogo(organizationId: string): Promise<ActionNotice> {
  // Null clears the stored logo, and no pull is needed because there are no rasters to fetch.
  const applied = await succeeds((db) => saveLocalPrintLogo(db, organizationId, null));
  return successNotice(
    applied
      ? "Logo quitado. Los demás equipos lo dejan de imprimir al iniciar sesión con PIN."
      : "Logo quitado en el servidor. Este equipo lo dejará de imprimir al iniciar sesión con PIN.",
  );
}

/**
 * Opening the database happens inside the try, so a failure there counts the same as a failed
 * write.
 */
async function succeeds(write: (db: LocalDatabase) => Promise<void>): Promise<boolean> {
  try {
    await write(await getLocalDatabase());
    return true;
  } catch {
    return false;
  }
}
