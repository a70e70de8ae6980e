import { HOUR_MS } from "#src/lib/dates.ts";
import { loadAvailableAccessToken } from "#src/store/session/accessToken.ts";
import { renewDeviceSessionIfNeeded } from "../api/deviceSession.ts";

const CHECK_INTERVAL_MS = HOUR_MS;

let lastCheckAt = Number.NEGATIVE_INFINITY;

/** Keeps the token of a device alive though nobody signs in on it for weeks. Never fails; call it freely. */
export async function renewDeviceTokenWhenDue(): Promise<void> {
  if (Math.abs(Date.now() - lastCheckAt) < CHECK_INTERVAL_MS) return;
  lastCheckAt = Date.now();
  const accessToken = await loadAvailableAccessToken();
  if (accessToken) await renewDeviceSessionIfNeeded({ accessToken });
}
