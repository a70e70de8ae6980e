/*
 * Checks when the device token is renewed and how a refused refresh is retried. The clock is real,
 * so expiry dates are set relative to now, while the network, the stored token and the saving are
 * replaced by doubles. Both tests watch side effects as well as results: what was saved, and in
 * which order the steps ran.
 */
import { expect, test, vi } from "vitest";
import { cannedFetch, failingFetch } from "#dev/testing/cannedFetch.ts";
import { DAY_MS } from "#src/lib/dates.ts";
import { refreshWithUnauthorizedRetry, renewDeviceSessionIfNeeded } from "./deviceSession.ts";

const renewed = { accessToken: "new", expiresAt: "2999-01-01T00:00:00.000Z" };
const granting = cannedFetch(200, { session: renewed });

// The limit is seven days: eight days left skips unless forced, and six renews. The failing rows
// cover an expiry that is no date, a refused request whose body looks good, and a lost connection.
test.each([
  [8, false, granting, "skipped"],
  [8, true, granting, "renewed"],
  [6, false, granting, "renewed"],
  [6, false, cannedFetch(200, { session: { ...renewed, expiresAt: "pronto" } }), "failed"],
  [6, false, cannedFetch(401, { session: renewed }), "failed"],
  [6, false, failingFetch("sin red"), "failed"],
])("a token with %i days left, forced %s (%#)", async (days, force, fetchImpl, outcome) => {
  const save = vi.fn(async () => {});
  // It answers the same token each time, so the second look at the store, after the request, finds
  // nothing changed.
  const loadStored = async () => ({
    accessToken: "old",
    expiresAt: new Date(Date.now() + days * DAY_MS).toISOString(),
  });
  const request = {
    accessToken: "old",
    apiBaseUrl: "https://api.example",
    force,
    fetchImpl,
    loadStored,
    save,
  };

  expect(await renewDeviceSessionIfNeeded(request)).toBe(outcome);
  // Anything but a renewal must leave the store untouched.
  expect(save.mock.calls).toEqual(outcome === "renewed" ? [[renewed]] : []);
});

// The first column is the token that the sign-in yields; null stands for a sign-in that gave no
// session.
test.each([
  ["new", ["refresh old", "renew new", "refresh new"]],
  ["old", ["refresh old"]],
  [null, ["refresh old"]],
])("a refused token is retried once, and only with another one: %s", async (accessToken, expected) => {
  const steps: string[] = [];
  await refreshWithUnauthorizedRetry({
    accessToken: "old",
    async refresh(token) {
      steps.push(`refresh ${token}`);
      return "unauthorized";
    },
    waitForSession: async () => (accessToken ? { ...renewed, accessToken, tokenType: "Bearer" } : null),
    renewDeviceToken: async (token) => steps.push(`renew ${token}`),
  });
  expect(steps).toEqual(expected);
});
