/*
 * Refreshes the device's stored logo from the workspace the server returns and sums up the outcome
 * in one word. The token, the pull and the local write follow in that order, and a failure in one
 * of them ends as "unavailable".
 */
import { pullDeviceWorkspace } from "#src/identity/api/deviceWorkspace.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { saveLocalPrintLogo } from "../../data/printLogoStore.ts";

type PrintLogoSyncResult = "unavailable" | "unchanged" | "updated" | "cleared";

interface PrintLogoSyncOptions {
  /**
   * Replaces the network call, as the tests do.
   */
  pull?: typeof pullDeviceWorkspace;
  apiBaseUrl?: string;
}

/** The server draws the logo's rasters, and hands them out only with the workspace. Never rejects. */
export async function syncLocalPrintLogoFromBackend(
  db: LocalDatabase,
  organizationId: string,
  getAccessToken: () => Promise<string | null | undefined>,
  { pull = pullDeviceWorkspace, apiBaseUrl }: PrintLogoSyncOptions = {},
): Promise<PrintLogoSyncResult> {
  try {
    const accessToken = await getAccessToken();
    if (!accessToken) return "unavailable";
    const pulled = await pull({ apiBaseUrl: apiBaseUrl ?? getDarvoApiBaseUrl(), accessToken });
    if (!pulled.ok) return "unavailable";

    const { printLogo } = pulled.workspace;
    // Undefined leaves the stored logo alone, while null goes on to the save and clears it.
    if (printLogo === undefined) return "unchanged";
    await saveLocalPrintLogo(db, organizationId, printLogo);
    return printLogo ? "updated" : "cleared";
  } catch {
    return "unavailable";
  }
}
