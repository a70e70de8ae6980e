/*
 * Exercises the session holder that backendSession.ts keeps in its module. Renewals are settled by
 * hand, so each test picks the order in which they end, then checks what the holder kept and what
 * the waiting callers received.
 */
import { beforeEach, expect, it, onTestFinished, vi } from "vitest";
import { HOUR_MS } from "#src/lib/dates.ts";
import type { BackendSession } from "../rules/sessions.ts";
import {
  beginCurrentBackendSessionRenewal,
  clearCurrentBackendSession,
  getCurrentBackendSession,
  getCurrentBackendSessionError,
  setCurrentBackendSession,
  waitForCurrentBackendSession,
} from "./backendSession.ts";

function session(accessToken: string, expiresAt = "2999-01-01T00:00:00.000Z"): BackendSession {
  return { accessToken, tokenType: "Bearer", expiresAt };
}

function beginRenewal() {
  const { promise, resolve, reject } = Promise.withResolvers<BackendSession>();
  // Settling the outcome handles a rejection from the start, so a failed renewal is not reported
  // as unhandled.
  const outcome = Promise.allSettled([beginCurrentBackendSessionRenewal(promise)]);
  return { resolve, reject, outcome };
}

// The holder outlives a test, so a leftover session or error would reach the next one.
beforeEach(clearCurrentBackendSession);

it("drops a session as it expires, but not one whose end this device cannot tell", () => {
  vi.useFakeTimers({ now: new Date("2026-03-10T12:00:00.000Z") });
  onTestFinished(() => void vi.useRealTimers());
  // The clock is not reset between calls: they start at 12:00, 13:00 and 14:00.
  const survivesAnHour = (expiresAt: string) => {
    setCurrentBackendSession(session("issued", expiresAt));
    vi.advanceTimersByTime(HOUR_MS);
    return getCurrentBackendSession() !== null;
  };
  expect(survivesAnHour("2026-03-10T12:30:00.000Z")).toBe(false);
  // An unreadable date parses to NaN, and NaN <= now is false, so it never counts as expired.
  expect(survivesAnHour("pronto")).toBe(true);
  // Expired when just issued: the clock is ahead.
  expect(survivesAnHour("2026-03-10T08:00:00.000Z")).toBe(true);
});

it("lets the newest renewal win, however the older ones end", async () => {
  const [late, failing, newest] = [beginRenewal(), beginRenewal(), beginRenewal()];
  const waiting = waitForCurrentBackendSession();
  newest.resolve(session("newest"));
  expect(await waiting).toEqual(session("newest"));

  // The older renewals still answer their own callers; they just no longer match holder.renewal.
  late.resolve(session("late"));
  failing.reject(new Error("Sin red"));
  expect(await late.outcome).toMatchObject([{ value: session("late") }]);
  await failing.outcome;
  expect([getCurrentBackendSession(), getCurrentBackendSessionError()]).toEqual([session("newest"), null]);
});

it("leaves no session after a failed renewal, and gives null to those who waited", async () => {
  const renewal = beginRenewal();
  const waiting = waitForCurrentBackendSession();
  renewal.reject(503);
  expect(await waiting).toBeNull();
  expect(await renewal.outcome).toMatchObject([{ reason: 503 }]);
  // A bare 503 carries no message, so the fallback text is stored.
  expect(getCurrentBackendSessionError()).toBe("No se pudo renovar tu sesión.");
});

it("stores nothing from a renewal that ends after the employee signed out", async () => {
  const renewal = beginRenewal();
  // Clearing also forgets the renewal, so the wait below ends although the promise is still
  // pending.
  clearCurrentBackendSession();
  expect(await waitForCurrentBackendSession()).toBeNull();
  renewal.resolve(session("late"));
  await renewal.outcome;
  expect(getCurrentBackendSession()).toBeNull();
});
