import { MINUTE_MS } from "#src/lib/dates.ts";
import { ApiError } from "../http/errors.ts";
import type { ServerState } from "../state.ts";

const ATTEMPTS_PER_MINUTE = 10;

/** Counts an attempt at something that could be guessed or abused, and refuses it once there are too many. */
export function countAttempt(state: ServerState, action: string): void {
  const now = Date.now();
  const recent = (state.attempts[action] ?? []).filter((triedAt) => triedAt > now - MINUTE_MS);
  if (recent.length >= ATTEMPTS_PER_MINUTE) {
    throw new ApiError(429, "Demasiados intentos. Espera un momento.", { code: "RATE_LIMITED" });
  }
  state.attempts[action] = [...recent, now];
}

export function forgetAttempts(state: ServerState, action: string): void {
  delete state.attempts[action];
}
