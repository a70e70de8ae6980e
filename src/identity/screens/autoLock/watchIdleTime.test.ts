/*
 * Runs `watchIdleTime` on fake timers, with bare `EventTarget`s as `window` and `document`, so
 * that presses and focus can be sent by hand. Each test signs somebody in, moves the time or the
 * clock, and reads whether the session is still there.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { signInAs } from "#dev/testing/testRestaurant.ts";
import { DAY_MS, MINUTE_MS } from "#src/lib/dates.ts";
import { getCurrentBackendSession, setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { clearCurrentLocalSession, getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { watchIdleTime } from "./watchIdleTime.ts";

let stop: () => void;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("document", new EventTarget());
  // Comes last because it reads the clock and registers its listener and its interval at once; the
  // fakes must already be in place.
  stop = watchIdleTime();
});

afterEach(() => {
  // Comes first because it removes its listener from the global `window`, which must still be the
  // stub.
  stop();
  clearCurrentLocalSession();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test("five minutes after the last press both sessions end; typing does not count", () => {
  signInAs("server");
  setCurrentBackendSession({ accessToken: "t", tokenType: "Bearer", expiresAt: "2999-01-01" });
  vi.advanceTimersByTime(4 * MINUTE_MS);
  window.dispatchEvent(new Event("pointerdown"));
  // The press at 4:00 restarted the count, so the idle time is now 4:59.999. The key press must
  // leave it alone: the next millisecond is the check at 9:00, which finds the full five minutes.
  vi.advanceTimersByTime(5 * MINUTE_MS - 1);
  window.dispatchEvent(new Event("keydown"));
  expect(getCurrentLocalSession()).not.toBeNull();

  vi.advanceTimersByTime(1);
  expect([getCurrentLocalSession(), getCurrentBackendSession()]).toEqual([null, null]);
});

test("a cashier is never locked out, and her quiet hours are not held against the next employee", () => {
  signInAs("cashier");
  vi.advanceTimersByTime(120 * MINUTE_MS);
  expect(getCurrentLocalSession()?.role).toBe("cashier");

  // The checks kept restarting the count for the cashier, so the server begins near zero and not
  // at 120 minutes.
  signInAs("server");
  vi.advanceTimersByTime(4.5 * MINUTE_MS);
  expect(getCurrentLocalSession()?.role).toBe("server");
});

test("setting the PC's clock neither locks nor spares anybody", () => {
  signInAs("server");
  // Moves `Date` but not `performance.now()`, so the idle time after the next line is 4.5 minutes
  // and not a day. One more minute makes 5.5 and locks, although the date has gone back.
  vi.setSystemTime(Date.now() + DAY_MS);
  vi.advanceTimersByTime(4.5 * MINUTE_MS);
  expect(getCurrentLocalSession()).not.toBeNull();
  vi.setSystemTime(Date.now() - 2 * DAY_MS);
  vi.advanceTimersByTime(MINUTE_MS);
  expect(getCurrentLocalSession()).toBeNull();
});

test.for(["focus", "pointerdown"])("a window that comes back after a sleep locks at once (%s)", (event) => {
  signInAs("manager");
  // The clock jumps ten minutes without a timer firing, as after a sleep, so the event alone has
  // to bring about the check.
  vi.spyOn(performance, "now").mockReturnValue(performance.now() + 10 * MINUTE_MS);
  window.dispatchEvent(new Event(event));
  expect(getCurrentLocalSession()).toBeNull();
});
