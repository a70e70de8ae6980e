/*
 * Keeps the device's token alive and repeats a refresh that was refused. A renewal reads the
 * stored token, decides by its remaining life, asks the server for a new one and saves it only if
 * the store still holds the token read at the start. The retry helper knows nothing of storage or
 * HTTP: its caller supplies the steps, and it fixes their order.
 */
import { DAY_MS, parseInstant } from "#src/lib/dates.ts";
import { withFetchTimeout } from "#src/lib/fetchTimeout.ts";
import * as read from "#src/lib/readers.ts";
import { getDarvoApiBaseUrl, normalizeBaseUrl } from "#src/store/api/baseUrl.ts";
import { type HttpFunction, platformFetch } from "#src/store/api/http.ts";
import type { BackendSession, DeviceSessionToken } from "#src/store/rules/sessions.ts";
import { loadDeviceSessionToken, saveDeviceSessionToken } from "#src/store/session/deviceToken.ts";
import { bearer } from "./replies.ts";

const DEVICE_SESSION_RENEW_THRESHOLD_MS = 7 * DAY_MS;

type RenewalRequest = {
  /** The device's token or an employee's. */
  accessToken: string;
  /**
   * Skips only the check of the remaining time; the check that the stored token is unchanged still
   * applies.
   */
  force?: boolean;
  apiBaseUrl?: string;
  now?: () => Date;
  fetchImpl?: HttpFunction;
  loadStored?: typeof loadDeviceSessionToken;
  save?: typeof saveDeviceSessionToken;
};

const renewedToken = read.member(
  "session",
  read.record({ accessToken: read.nonEmptyText, expiresAt: read.text }),
);

/** Renews the device's token during its last week. Never throws; a failure leaves the stored token alone. */
export async function renewDeviceSessionIfNeeded(
  request: RenewalRequest,
): Promise<"renewed" | "skipped" | "failed"> {
  const { force = false, now = () => new Date() } = request;
  const { loadStored = loadDeviceSessionToken, save = saveDeviceSessionToken } = request;
  try {
    const stored = await loadStored(now);
    // With nothing stored, the remaining time counts as 0 and a renewal is tried. An unreadable
    // date gives NaN, which is not greater than the threshold, so it leads to a renewal too.
    const remainingMs = stored ? Date.parse(stored.expiresAt) - now().getTime() : 0;
    // With eight days left, 691,200,000 ms exceeds 604,800,000 and nothing is sent; at exactly
    // seven days the token is renewed.
    if (!force && remainingMs > DEVICE_SESSION_RENEW_THRESHOLD_MS) return "skipped";

    const token = await requestDeviceToken(request);
    if (!token) return "failed";
    // The device may have been wiped, or paired with another restaurant, while the request was out.
    if ((await loadStored(now))?.accessToken !== stored?.accessToken) return "skipped";
    await save(token);
    return "renewed";
  } catch {
    return "failed";
  }
}

async function requestDeviceToken(request: RenewalRequest): Promise<DeviceSessionToken | null> {
  const { accessToken, fetchImpl = platformFetch } = request;
  const baseUrl = normalizeBaseUrl(request.apiBaseUrl ?? getDarvoApiBaseUrl());
  // Without an address or a token no request is made, and the caller reports "failed".
  if (!baseUrl || !accessToken) return null;

  const url = `${baseUrl}/v1/auth/device/session/renew`;
  // The body is read inside the timed function, so a reply that stalls after its headers is cut
  // off as well.
  const token = await withFetchTimeout(async (signal) => {
    const response = await fetchImpl(url, { method: "POST", headers: bearer(accessToken), signal });
    return response.ok ? read.attempt(renewedToken, await response.json()) : null;
  });
  // An expiry that can't be parsed is refused before saving, because the next call computes the
  // remaining time from it.
  return token && parseInstant(token.expiresAt) !== null ? token : null;
}

/** Runs `refresh` and, when its token is refused, once more with the session that a sign-in is obtaining. */
export async function refreshWithUnauthorizedRetry(steps: {
  accessToken: string;
  refresh: (accessToken: string) => Promise<"done" | "unauthorized">;
  waitForSession: () => Promise<BackendSession | null>;
  renewDeviceToken: (accessToken: string) => Promise<unknown>;
}): Promise<void> {
  if ((await steps.refresh(steps.accessToken)) !== "unauthorized") return;

  const session = await steps.waitForSession();
  // The same token would only be refused again, so a second try needs a different one.
  if (!session || session.accessToken === steps.accessToken) return;
  // The device token is renewed before the second refresh. Neither outcome is looked at, so a
  // second refusal ends quietly.
  await steps.renewDeviceToken(session.accessToken);
  await steps.refresh(session.accessToken);
}
