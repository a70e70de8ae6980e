import { randomBytes } from "node:crypto";
import { DAY_MS, HOUR_MS } from "#src/lib/dates.ts";
import { isLive, isoFromNow } from "../expiry.ts";
import type { ServerState, Session } from "../state.ts";

// Devices renew a token that has a week or less to live, so it must start well above that.
const DEVICE_SESSION_MS = 30 * DAY_MS;
const EMPLOYEE_SESSION_MS = 12 * HOUR_MS;

export type SessionHolder = { organizationId: string; deviceId?: string | null; userId?: string | null };

export type SessionReply = { accessToken: string; tokenType: "Bearer"; expiresAt: string };

export function createToken(): string {
  return randomBytes(24).toString("base64url");
}

/** Earlier sessions stay valid: a device goes on using its token after it has renewed it. */
export function openSession(state: ServerState, holder: SessionHolder): SessionReply {
  const session: Session = {
    accessToken: createToken(),
    expiresAt: isoFromNow(holder.userId ? EMPLOYEE_SESSION_MS : DEVICE_SESSION_MS),
    organizationId: holder.organizationId,
    deviceId: holder.deviceId ?? null,
    userId: holder.userId ?? null,
  };
  state.sessions = [...state.sessions.filter(isLive), session];
  return { accessToken: session.accessToken, tokenType: "Bearer", expiresAt: session.expiresAt };
}
