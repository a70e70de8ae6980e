/*
 * Runs PIN and biometric sign-in against a real test database with three employees, and moves time
 * by passing the moment of each attempt instead of waiting. The cases share the failure count as
 * their measure: a wrong PIN raises it, a valid one clears it, and refusals for other reasons
 * leave it alone. They also watch the current session, which must appear only after a valid
 * sign-in.
 */
import { expect, test } from "vitest";
import { testCredential } from "#dev/testing/testCredentials.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { createTestRestaurant, TEST_SCOPE, testBranch, testUser } from "#dev/testing/testRestaurant.ts";
import { DAY_MS } from "#src/lib/dates.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { describeBiometricError } from "../../rules/signIn/biometrics.ts";
import { formatPinLockRemaining } from "../../rules/signIn/pinLockout.ts";
import { verifyLocalBiometricLogin } from "./biometricLogin.ts";
import { clearLocalBiometricSetting, saveLocalBiometricSetting } from "./biometricSetting.ts";
import { loadLocalPinAttemptStatus, verifyLocalPin, verifyLocalPinAttempt } from "./pinSignIn.ts";

const { organizationId } = TEST_SCOPE;
/**
 * Taken once, so that all offsets in a case count from the same moment and the remaining times can
 * be compared to the millisecond.
 */
const START = Date.now();
const after = (ms: number) => new Date(START + ms).toISOString();
const attempt = (pin: string, ms = 0) => verifyLocalPinAttempt(pin, organizationId, after(ms));
const failures = async () => (await loadLocalPinAttemptStatus(organizationId)).failedAttempts;

async function pairedDevice() {
  // The cashier and the owner are assigned only to a branch other than the device's. Only the
  // owner's role makes up for that.
  const elsewhere = { branchIds: ["branch_roma"] };
  const db = await createTestRestaurant(
    {
      branches: [testBranch("branch_centro"), testBranch("branch_roma")],
      users: [testUser("server"), testUser("cashier", elsewhere), testUser("owner", elsewhere)],
    },
    {
      authCredentials: [
        testCredential("server", "555555", { mustChange: true }),
        testCredential("cashier", "444444"),
        testCredential("owner", "111111"),
      ],
    },
  );
  installTestPage(db);
  return db;
}

test("wrong PINs lock everyone for longer and longer, until a right one clears the count", async () => {
  await pairedDevice();
  // With registration off, this wrong PIN leaves no trace, so the next one is counted as the
  // first.
  await verifyLocalPinAttempt("000000", organizationId, after(0), { registerFailures: false });
  expect(await attempt("000000")).toEqual({ status: "invalid", failedAttempts: 1, attemptsBeforeLock: 1 });
  expect(await attempt("000000")).toEqual({ status: "invalid", failedAttempts: 2, attemptsBeforeLock: 0 });

  let elapsed = 0;
  // The third failure locks for 15 seconds. A wrong PIN at the very moment a lock ends is counted
  // again and brings the next step: locks begin at 0, 15,000, 45,000, 105,000 and 405,000 ms, and
  // the last two are equally long because the length stops growing.
  for (const remainingMs of [15_000, 30_000, 60_000, 300_000, 300_000]) {
    expect(await attempt("000000", elapsed)).toMatchObject({ status: "locked", remainingMs });
    elapsed += remainingMs;
    // One millisecond before the end even the right PIN is refused, and trying it doesn't prolong
    // the lock.
    expect(await attempt("555555", elapsed - 1)).toMatchObject({ status: "locked", remainingMs: 1 });
  }
  expect(getCurrentLocalSession()).toBeNull();

  // At 705,000 ms the last lock is over. A PIN that has to be changed still signs in, with a flag
  // for the caller.
  expect(await attempt("555555", elapsed)).toMatchObject({ status: "valid", mustChange: true });
  expect(getCurrentLocalSession()).toMatchObject({ userId: "user_server", ...TEST_SCOPE });
  expect(await failures()).toBe(0);
  // Part of a second is rounded up, so 14,001 ms shows as 15 seconds, and a negative rest shows as
  // zero.
  expect([14_001, 300_000, -5].map(formatPinLockRemaining)).toEqual(["00:15", "05:00", "00:00"]);
});

test("a lock set while the clock was a day ahead is over once the clock is right", async () => {
  await pairedDevice();
  // Three failures at an offset of one day set a lock that ends a day and 15 seconds after the
  // start. Seen from offset 0 that is far longer than the longest lock of 300,000 ms.
  for (let failure = 1; failure <= 3; failure++) await attempt("000000", DAY_MS);
  expect(await attempt("555555", DAY_MS)).toMatchObject({ status: "locked" });
  expect(await attempt("555555")).toMatchObject({ status: "valid" });
});

// The rows cover a colleague from another branch, a disabled device, a device without a branch and
// a device without credentials. In the last even a wrong PIN isn't counted, as there is nothing to
// compare it with.
test.each([
  ["444444", "", "no tiene acceso a la sucursal"],
  ["555555", "UPDATE device_settings SET status = 'disabled'", "esta bloqueado para operar"],
  ["555555", "UPDATE device_settings SET branch_id = NULL", "no tiene sucursal asignada"],
  ["000000", "DELETE FROM local_auth_credentials", "aún no tiene ningún PIN"],
])("PIN %s is turned away without counting (%s)", async (pin, change, message) => {
  const db = await pairedDevice();
  if (change) await db.runAsync(change);

  expect(await attempt(pin)).toEqual({ status: "unauthorized", message: expect.stringContaining(message) });
  expect(await failures()).toBe(0);
});

test("a stale PIN names its owner for reactivation, while a wrong one still counts", async () => {
  await pairedDevice();
  // Eight days on the credential is too old. The refusal carries the user's id and isn't counted,
  // which the next line shows: the wrong PIN after it is failure number one.
  expect(await attempt("555555", 8 * DAY_MS)).toMatchObject({ expiredCredentialUserId: "user_server" });
  expect(await attempt("000000", 8 * DAY_MS)).toMatchObject({ status: "invalid", failedAttempts: 1 });
});

test("the plain match admits an owner to any branch, and nobody else", async () => {
  await pairedDevice();
  // Both employees are assigned to the other branch, so the different answers come from the role
  // alone.
  expect(await verifyLocalPin("444444")).toBeNull();
  expect(await verifyLocalPin("111111")).toMatchObject({ userId: "user_owner", ...TEST_SCOPE });
});

test("biometrics admit only the configured employee, and leave the PIN failures alone", async () => {
  const db = await pairedDevice();
  // Only the sensor is replaced. The setting, the employee lookup and the session are the real
  // ones.
  const login = (error?: string) =>
    verifyLocalBiometricLogin(organizationId, {
      loadAvailability: async () => ({ hasHardware: true, isEnrolled: true, authenticationTypes: [] }),
      prompt: async () =>
        error ? { success: false, error, message: describeBiometricError(error) } : { success: true },
    });
  // One failure is put on record first, to show at the end that a biometric sign-in neither adds
  // to the count nor clears it.
  await attempt("000000");

  await saveLocalBiometricSetting(db, { organizationId, userId: "user_cashier", enabled: true });
  // The prompt succeeds here, but the cashier has no access to this branch.
  expect(await login()).toMatchObject({ status: "unauthorized" });

  await saveLocalBiometricSetting(db, { organizationId, userId: "user_server", enabled: true });
  // Without the replacements the default desktop sensor answers, and it reports no hardware.
  expect(await verifyLocalBiometricLogin(organizationId)).toMatchObject({ status: "unavailable" });
  expect(await login("user_cancel")).toEqual({ status: "cancelled" });
  expect(await login("lockout")).toMatchObject({
    status: "failed",
    message: expect.stringContaining("bloqueada"),
  });
  // None of the refusals above may have left a session behind.
  expect(getCurrentLocalSession()).toBeNull();

  await login();
  expect(getCurrentLocalSession()?.userId).toBe("user_server");
  // Still the one from the beginning, whereas a valid PIN would have set it to zero.
  expect(await failures()).toBe(1);

  await clearLocalBiometricSetting(db, organizationId);
  expect(await login()).toMatchObject({ message: "La biometría no esta activada para este restaurante." });
});
