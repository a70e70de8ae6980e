import * as read from "#src/lib/readers.ts";
import type { DeviceSessionToken } from "../rules/sessions.ts";
import { deleteSecret, getSecret, setSecret } from "./secrets.ts";

// None of these operations fails: a device without its token still sells, and asks for a new one later.

const SECRET_KEY = "dazirero.deviceSession.token";

const storedToken = read.record({ accessToken: read.nonEmptyText, expiresAt: read.text });

export async function saveDeviceSessionToken(token: DeviceSessionToken): Promise<void> {
  await setSecret(SECRET_KEY, JSON.stringify(token)).catch(() => undefined);
}

/** The stored token while it lasts; null when it is absent, unreadable or expired. */
export async function loadDeviceSessionToken(
  now: () => Date = () => new Date(),
): Promise<DeviceSessionToken | null> {
  const stored = await getSecret(SECRET_KEY).catch(() => null);
  const token = read.attempt(storedToken, read.parseJson(stored));
  return token && Date.parse(token.expiresAt) > now().getTime() ? token : null;
}

export async function clearDeviceSessionToken(): Promise<void> {
  await deleteSecret(SECRET_KEY).catch(() => undefined);
}
