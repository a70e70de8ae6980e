/*
 * Exercises the PIN lookup with two credentials on either side of the staleness limit, measured
 * from a fixed `now`. The table covers the answers of a search through a list, and the later tests
 * cover unreadable dates, the check of a single credential and the generation of a PIN nobody else
 * has.
 */
import { expect, test, vi } from "vitest";
import { createPinSecret, sha256Hex, verifyPinSecret } from "./pinHash.ts";
import {
  createUniquePinSecret,
  findPinCredentialWithFreshness,
  isCredentialStale,
  verifyPinWithFreshness,
} from "./pinLookup.ts";

const now = "2026-03-10T12:00:00.000Z";
const WEEK_AGO = "2026-03-03T12:00:00.000Z";
/**
 * One millisecond past the default limit. `WEEK_AGO` lies exactly on it and still counts as fresh,
 * because the comparison is strict.
 */
const OVER_A_WEEK_AGO = "2026-03-03T11:59:59.999Z";

function credentialOf(userId: string, pin: string, syncedAt: string) {
  // Two iterations keep the tests quick; the count is stored in the hash, so verification follows
  // it.
  return { userId, syncedAt, ...createPinSecret(pin, { iterations: 2 }) };
}

const stale = credentialOf("ana", "111111", OVER_A_WEEK_AGO);
const fresh = credentialOf("luis", "222222", WEEK_AGO);

test.each([
  ["a fresh credential's PIN", "222222", [stale, fresh], { status: "valid", credential: fresh }],
  ["a stale credential's PIN", "111111", [stale, fresh], { status: "expired", credential: stale }],
  ["an unknown PIN", "333333", [stale, fresh], { status: "invalid" }],
  ["an unknown PIN when none is fresh", "333333", [stale], { status: "expired" }],
  ["any PIN without credentials", "333333", [], { status: "expired" }],
])("looking up %s", (_case, pin, credentials, result) => {
  expect(findPinCredentialWithFreshness(pin, credentials, { now })).toEqual(result);
});

test("a credential is stale when its age cannot be told, or exceeds the limit given", () => {
  expect(isCredentialStale({ credential: { syncedAt: "" }, now })).toBe(true);
  expect(isCredentialStale({ credential: fresh, now: "hoy" })).toBe(true);
  expect(findPinCredentialWithFreshness("222222", [fresh], { now, maxStalenessMs: 1000 }).status).toBe(
    "expired",
  );
});

test("verifying one credential does not hash when it is stale", () => {
  const hash = vi.fn(sha256Hex);
  expect(verifyPinWithFreshness({ pin: "111111", credential: stale, hash, now }).status).toBe("expired");
  // Staleness is decided from the date alone, before the costly digest chain.
  expect(hash).not.toHaveBeenCalled();
  expect(verifyPinWithFreshness({ pin: "222222", credential: fresh, hash, now }).status).toBe("valid");
  expect(verifyPinWithFreshness({ pin: "111111", credential: fresh, hash, now }).status).toBe("invalid");
});

test("a unique PIN avoids everyone else's, stale or not, and gives up in the end", () => {
  const credentials = [stale, fresh];
  // The first call gives ana's PIN and later ones luis's. With luis excluded, `111111` collides
  // with ana's stale credential and `222222` is accepted.
  const generatePin = vi.fn(() => "222222").mockReturnValueOnce("111111");
  const secret = createUniquePinSecret({ credentials, excludedUserId: "luis", generatePin });

  expect(secret.pin).toBe("222222");
  expect(verifyPinSecret("222222", secret)).toBe(true);
  // Nobody is excluded here, so `222222` collides on every attempt until they run out.
  expect(() => createUniquePinSecret({ credentials, generatePin })).toThrow(
    "No se pudo generar un PIN unico.",
  );
});
