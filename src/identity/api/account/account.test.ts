/*
 * Runs the account requests against canned, failing or silent fetches, and checks the URL, the
 * payload, the result and the error text. One shared argument object fits every request, so tables
 * of functions can go through the same assertions. The cases cover incomplete replies, refusals,
 * undelivered requests, time limits, and the details that registration, log-in and device linking
 * fill in.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { cannedFetch, failingFetch } from "#dev/testing/cannedFetch.ts";
import { testCredential } from "#dev/testing/testCredentials.ts";
import { buildWorkspace, testBranch, testUser } from "#dev/testing/testRestaurant.ts";
import { MINUTE_MS } from "#src/lib/dates.ts";
import type { HttpFunction } from "#src/store/api/http.ts";
import { placeholderEmail } from "../../rules/placeholderEmail.ts";
import { createDeviceLinkSnapshot } from "../../rules/setup/deviceLinkSnapshot.ts";
import {
  cancelAccountDeletionWithBackend,
  loadAccountProfileWithBackend,
  requestAccountDeletionWithBackend,
} from "./accountProfile.ts";
import {
  changeBackendPin,
  completeAccountPinRecovery,
  createBackendPinSession,
  startAccountPinRecovery,
} from "./pinSessions.ts";
import {
  createDeviceLinkCode,
  importLocalWorkspaceWithBackend,
  loginAccountWithBackend,
  redeemDeviceLinkCode,
  registerRestaurantWithBackend,
} from "./workspaceLinks.ts";

/**
 * Both users start without branches, so the registration test can see the lists being filled in.
 * The device is split off because the onboarding reply carries it beside the workspace.
 */
const { device, ...workspace } = buildWorkspace({
  branches: [testBranch("branch_centro"), testBranch("branch_roma")],
  users: [testUser("cashier", { branchIds: [] }), testUser("owner", { branchIds: [] })],
});
/**
 * Has no userRole; the log-in test expects the request to add it.
 */
const session = { accessToken: "t", tokenType: "Bearer", expiresAt: "2999-01-01" };
const onboarded = { workspace, device, session, authCredentials: [testCredential("owner", "111111")] };

/**
 * Stray blanks and capitals are deliberate: the registration test expects a normalized email, a
 * numeric table count and no printer for the blank kitchen address.
 */
const form = {
  ownerName: " Ana ",
  ownerEmail: " Ana@Fonda.MX ",
  ownerPin: "111111",
  organizationName: "La Fonda",
  branchName: "Centro",
  branchAddress: "",
  cashRegisterName: "Caja",
  tableCount: "12",
  kitchenPrinterAddress: " ",
  cashierPrinterAddress: " 10.0.0.9 ",
};

/**
 * Holds the arguments of all the requests at once, with the form both spread out and nested, since
 * the functions take different shapes.
 */
function everyArgument(fetchImpl: HttpFunction, apiBaseUrl = "https://api.example") {
  return {
    apiBaseUrl,
    fetchImpl,
    ...form,
    form,
    accessToken: "t",
    organizationId: "o",
    branchId: "b",
    userId: "u",
    deviceId: "d",
    pin: "111111",
    newPin: "222222",
    email: form.ownerEmail,
    code: " ABC ",
    cancellationToken: "c",
    deviceName: " ",
    devicePlatform: "windows",
    actorUserId: "u",
    actorRole: "owner" as const,
    actorPin: "111111",
    device: { id: "d", branchId: "b", name: "Caja", platform: "windows" },
    snapshot: createDeviceLinkSnapshot({ workspace, targetUserId: "u", authCredentials: [] }),
  };
}

// Each row pairs a request with its path and with the words that end its error for an incomplete
// reply.
test.each([
  [createBackendPinSession, "/v1/account-sessions/pin", "una sesión de PIN incompleta"],
  [loadAccountProfileWithBackend, "/v1/account/profile", "un perfil incompleto"],
  [
    requestAccountDeletionWithBackend,
    "/v1/account/deletion-requests",
    "una solicitud de eliminacion incompleta",
  ],
  [
    cancelAccountDeletionWithBackend,
    "/v1/account/deletion-requests/cancel",
    "una respuesta de cancelacion incompleta",
  ],
  [importLocalWorkspaceWithBackend, "/v1/local-workspaces/import", "una importacion local incompleta"],
  [registerRestaurantWithBackend, "/v1/onboarding/restaurants", "una respuesta de alta incompleta"],
  [loginAccountWithBackend, "/v1/accounts/login", "una sesión incompleta"],
  [startAccountPinRecovery, "/v1/account-sessions/pin-recovery/start", "una recuperacion de PIN incompleta"],
  [
    completeAccountPinRecovery,
    "/v1/account-sessions/pin-recovery/complete",
    "una sesión de recuperacion incompleta",
  ],
  [createDeviceLinkCode, "/v1/device-links", "un código de vinculacion incompleto"],
  [redeemDeviceLinkCode, "/v1/device-links/redeem", "una vinculacion incompleta"],
])("a success that lacks its fields is refused (%#)", async (request, path, what) => {
  // Status 200 makes this a success whose body is at fault: it holds a session and nothing else,
  // with "bearer" where the valid fixture has "Bearer".
  const http = cannedFetch(200, { session: { ...session, tokenType: "bearer" } });
  await expect(request(everyArgument(http))).rejects.toThrow(`El backend devolvio ${what}.`);
  // Shows that the request did go out, so the error comes from reading the reply.
  expect(http.sent[0]?.url).toBe(`https://api.example${path}`);
});

// For 503 and 429 the server's own message must give way to a fixed one. For 400 its message is
// shown, and the empty 404 body falls back to a text with the status.
test.each([
  [
    503,
    { message: "otro" },
    "El servicio no esta disponible en este momento. Intenta de nuevo en unos minutos.",
  ],
  [429, { message: "otro" }, "Demasiadas solicitudes en poco tiempo. Espera un momento e intenta de nuevo."],
  [400, { issues: [1], message: "No." }, "No."],
  [404, {}, "No se pudo completar la solicitud. Código 404."],
])("a refusal with status %i keeps its status and code", async (status, body, message) => {
  // The code is added to each body, so all four rows can check that it survives on the error.
  const refused = createBackendPinSession(everyArgument(cannedFetch(status, { ...body, code: "X" })));
  await expect(refused).rejects.toMatchObject({ name: "BackendApiError", status, code: "X", message });
});

// A blank URL fails before any fetch, a remote one reports just the reason, and a loopback one
// adds the hint about the LAN address.
test.each([
  [" ", /^Configura la URL del backend/],
  ["https://api.example", /de Tolmar\. Sin red\.$/],
  ["http://localhost:3000", /Sin red\. En teléfono fisico usa la IP LAN/],
])("a request to %j that cannot be delivered says why", async (url, message) => {
  await expect(changeBackendPin(everyArgument(failingFetch("Sin red."), url))).rejects.toThrow(message);
});

test("only a PIN's requests and the upload are ever given up: other changes may have been made", async () => {
  vi.useFakeTimers();
  // Registered at once, so real timers return even when an assertion below fails.
  onTestFinished(() => void vi.useRealTimers());
  const givenUp: string[] = [];
  for (const request of [
    createBackendPinSession,
    changeBackendPin,
    importLocalWorkspaceWithBackend,
    registerRestaurantWithBackend,
    requestAccountDeletionWithBackend,
    completeAccountPinRecovery,
  ]) {
    // This fetch never settles, so a time limit is the one thing that can end the request. The
    // promise is not awaited, because some of these requests stay pending for good.
    const silent = everyArgument(() => new Promise(() => {}));
    void request(silent).catch((error: Error) => givenUp.push(`${request.name}: ${error.message}`));
  }
  // Matches the function's name and the timeout text, skipping the connection wording between
  // them.
  const late = (name: string) =>
    expect.stringMatching(`^${name}: .*El servidor tardó demasiado en responder.`);
  const pinRequests = [late("createBackendPinSession"), late("changeBackendPin")];
  // By 25 seconds both PIN requests must have ended, and nothing else.
  await vi.advanceTimersByTimeAsync(25_000);
  expect(givenUp).toEqual(pinRequests);
  // At 4 minutes 25 seconds the upload must still be waiting, so a slow one is not cut short.
  await vi.advanceTimersByTimeAsync(4 * MINUTE_MS);
  expect(givenUp).toEqual(pinRequests);
  // By 64 minutes 25 seconds the upload has ended too, while registration, deletion and PIN
  // recovery still wait: their change may already be made on the server.
  await vi.advanceTimersByTimeAsync(60 * MINUTE_MS);
  expect(givenUp).toEqual([...pinRequests, late("importLocalWorkspaceWithBackend")]);
});

test("a PIN change needs no session in return", async () => {
  // A 204 has no body, and the result is null instead of an error about an incomplete session.
  expect(await changeBackendPin(everyArgument(cannedFetch(204)))).toBeNull();
});

test("a registration sends only printers that have an address, and fills in missing branch lists", async () => {
  const http = cannedFetch(200, onboarded);
  const result = await registerRestaurantWithBackend(everyArgument(http));

  // The blank device name is replaced by a default, and the cashier printer's address is trimmed.
  expect(http.sent[0]?.body).toMatchObject({
    ownerEmail: "ana@fonda.mx",
    tableCount: 12,
    deviceName: "Tolmar",
    printers: [{ name: "Caja", address: "10.0.0.9" }],
  });
  expect(result.ownerUser.id).toBe("user_owner");
  // The order follows the fixture: the cashier gets one branch, the owner gets both.
  expect(result.workspace.users.map((user) => user.branchIds)).toEqual([
    ["branch_centro"],
    ["branch_centro", "branch_roma"],
  ]);
});

test("a log-in carries the owner's role, and a redeemed link an address for its user", async () => {
  // One canned reply serves both calls. It carries the target user's id but no targetUserEmail,
  // which the redeemed link must supply.
  const input = everyArgument(cannedFetch(200, { ...onboarded, targetUserId: "user_cashier" }));
  expect(await loginAccountWithBackend(input)).toMatchObject({ session: { userRole: "owner" } });
  expect(await redeemDeviceLinkCode(input)).toMatchObject({
    targetUserEmail: placeholderEmail("user_cashier"),
  });
});
