/*
 * Exercises the admin PIN prompt from the typed PIN down to the chosen fallback, on a test
 * restaurant with real local credentials. Only the server's two answers are replaced: the PIN
 * session is refused with a given error, and the import succeeds with a recognizable token. The
 * access token in the result therefore shows which path was taken, and a rejection with the very
 * same error shows that none was.
 */
import { expect, test, vi } from "vitest";
import { testCredential } from "#dev/testing/testCredentials.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { buildWorkspace, createTestRestaurant, signInAs } from "#dev/testing/testRestaurant.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import { saveDeviceSessionToken } from "#src/store/session/deviceToken.ts";
import { placeholderEmail } from "../../rules/placeholderEmail.ts";
import { BackendDeviceRevokedError } from "../../rules/revocation.ts";
import {
  BackendPinSessionUnavailableError,
  renewAdminApiSessionWithPin,
  renewBackendPinSessionFromLocalWorkspace,
} from "./backendPinSession.ts";

const OWN_PIN = "123456";
const COLLEAGUES_PIN = "654321";
/**
 * Status 400 and the text would each be enough to count as an account failure. The cashier's case
 * below uses 401, where the text alone decides.
 */
const UNKNOWN_ACCOUNT = new BackendApiError("Correo o PIN incorrecto", 400);
/**
 * Far enough ahead that neither the imported nor the saved device token expires during a run.
 */
const expiresAt = "2999-01-01T00:00:00.000Z";

/** An employee at the admin PIN prompt, whose PIN session the server refuses. */
async function refusedEmployee(role: UserRole, refusal: Error) {
  // The second credential belongs to somebody else, so a PIN can be known on this device and still
  // not be the signed-in employee's own.
  const authCredentials = [testCredential(role, OWN_PIN), testCredential("kitchen", COLLEAGUES_PIN)];
  installTestPage(await createTestRestaurant({}, { authCredentials }));
  signInAs(role);
  const importWorkspace = vi.fn(async () => ({
    session: { accessToken: "imported", tokenType: "Bearer" as const, expiresAt },
  }));
  const confirm = (pin: string) =>
    renewAdminApiSessionWithPin({
      pin,
      workspace: buildWorkspace({ device: null }),
      apiBaseUrl: "https://api.example",
      // The real renewal runs with two calls swapped out. The device token loader isn't replaced,
      // so a test controls it by saving a token or leaving it out.
      renew: (request) =>
        renewBackendPinSessionFromLocalWorkspace({
          ...request,
          importWorkspace,
          createPinSession: () => Promise.reject(refusal),
        }),
    });
  return { confirm, importWorkspace };
}

test("an owner whom the server doesn't know uploads the restaurant, without any PIN hash", async () => {
  const { confirm, importWorkspace } = await refusedEmployee("owner", UNKNOWN_ACCOUNT);

  // The imported session has no role of its own, so "owner" here was filled in from the local
  // session.
  expect(await confirm(OWN_PIN)).toMatchObject({ accessToken: "imported", userRole: "owner" });
  // The workspace has no device, which brings out the defaults: a fixed id, the branch of the
  // local session, the standard tablet name and an unknown platform.
  expect(importWorkspace).toHaveBeenCalledWith(
    expect.objectContaining({
      device: { id: "local-device", branchId: "branch_centro", name: "Tablet Tolmar", platform: "unknown" },
    }),
  );
  // The whole call is serialized, so a hash would be found at any depth of the snapshot.
  const sent = JSON.stringify(importWorkspace.mock.calls);
  expect(sent).toContain("owner@prueba.example");
  expect(sent).toContain(placeholderEmail("user_server"));
  expect(sent).not.toContain("pinHash");
});

test("unknown staff work on with the device's token, which has no role", async () => {
  const { confirm } = await refusedEmployee("cashier", new BackendApiError("Correo o PIN incorrecto", 401));
  await expect(confirm(OWN_PIN)).rejects.toBeInstanceOf(BackendPinSessionUnavailableError);

  // The same PIN fails before this token is saved and succeeds after it, so the token alone makes
  // the difference.
  await saveDeviceSessionToken({ accessToken: "device", expiresAt });
  expect(await confirm(OWN_PIN)).toEqual({ accessToken: "device", tokenType: "Bearer", expiresAt });
});

// The first three rows fail on the PIN, which is unknown or a colleague's. The last has the
// owner's own PIN, but a 429 says nothing about the account.
test.each<[UserRole, string, Error]>([
  ["owner", "000000", UNKNOWN_ACCOUNT],
  ["owner", COLLEAGUES_PIN, UNKNOWN_ACCOUNT],
  ["manager", "000000", UNKNOWN_ACCOUNT],
  ["owner", OWN_PIN, new BackendApiError("Demasiadas solicitudes", 429)],
])("a mistyped PIN or another failure gets no fallback: %s, %s", async (role, pin, refusal) => {
  const { confirm } = await refusedEmployee(role, refusal);
  // With a token at hand a fallback would succeed, so the rejection proves that it wasn't tried.
  await saveDeviceSessionToken({ accessToken: "device", expiresAt });
  await expect(confirm(pin)).rejects.toBe(refusal);
});

test("a revoked device wins over every fallback", async () => {
  // Status 400 would pass for an unknown account, and the owner's own PIN allows the fallback, so
  // only the earlier look at the error code prevents an upload.
  const { confirm } = await refusedEmployee(
    "owner",
    new BackendApiError("Desvinculado.", 400, "DEVICE_REVOKED"),
  );
  await expect(confirm(OWN_PIN)).rejects.toEqual(new BackendDeviceRevokedError("Desvinculado."));
});
