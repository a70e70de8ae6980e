import { errorMessage } from "#src/lib/errorMessage.ts";
import type { BackendSession } from "../rules/sessions.ts";

interface Holder {
  session: BackendSession | null;
  /** Whether this device's clock can tell when the session ends. */
  isTimed: boolean;
  renewal: Promise<BackendSession> | null;
  renewalError: string | null;
}

const EMPTY: Holder = { session: null, isTimed: true, renewal: null, renewalError: null };

let holder = EMPTY;

/**
 * Also supersedes a renewal in flight, whose outcome will then change nothing. A session that has expired when
 * it is just issued shows that this device's clock is ahead, so that its end is left to the server.
 */
export function setCurrentBackendSession(session: BackendSession): void {
  holder = { ...EMPTY, session, isTimed: !hasExpired(session) };
}

export function clearCurrentBackendSession(): void {
  holder = EMPTY;
}

/** Ends the session that the server has refused, unless another has taken its place. */
export function dropRefusedBackendSession(accessToken: string): void {
  if (holder.session?.accessToken === accessToken) holder = { ...holder, session: null };
}

/** The session while it lasts. One whose expiry cannot be read is left for the server to refuse. */
export function getCurrentBackendSession(): BackendSession | null {
  if (holder.session && holder.isTimed && hasExpired(holder.session)) holder = { ...holder, session: null };
  return holder.session;
}

function hasExpired({ expiresAt }: BackendSession): boolean {
  return Date.parse(expiresAt) <= Date.now();
}

/** The message of the last renewal, when it failed. */
export function getCurrentBackendSessionError(): string | null {
  return holder.renewalError;
}

/** Tracks a renewal so that others can wait for it. The newest renewal wins. */
export function beginCurrentBackendSessionRenewal(pending: Promise<BackendSession>): Promise<BackendSession> {
  const renewal: Promise<BackendSession> = pending.then(
    (session) => {
      if (holder.renewal === renewal) setCurrentBackendSession(session);
      return session;
    },
    (error: unknown) => {
      if (holder.renewal === renewal) {
        holder = { ...EMPTY, renewalError: errorMessage(error, "No se pudo renovar tu sesión.") };
      }
      throw error;
    },
  );
  holder = { ...holder, renewal, renewalError: null };
  return renewal;
}

/** The live session, else the outcome of the renewal in flight, else null. Never fails. */
export async function waitForCurrentBackendSession(): Promise<BackendSession | null> {
  return getCurrentBackendSession() ?? holder.renewal?.catch(() => null) ?? null;
}
