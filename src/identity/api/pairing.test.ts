/*
 * Covers pairing from the scanned code to the first local workspace. pairDevice is run against
 * canned replies to check what it sends and how it names failures, and two pure helpers are
 * checked by table: the one that reads a QR and the one that builds the seed workspace. The same
 * workspace summary serves as the server's reply and as the seed's input.
 */
import { expect, test } from "vitest";
import { cannedFetch, failingFetch } from "#dev/testing/cannedFetch.ts";
import { readPairingQr } from "../rules/setup/pairingCode.ts";
import { createSeedWorkspace } from "../rules/setup/seedWorkspace.ts";
import { pairDevice } from "./pairing.ts";

/**
 * Untidy on purpose: the spaces, the trailing slash and the lower-case code must all be gone from
 * the request that is sent.
 */
const request = {
  apiBaseUrl: " https://api.example/ ",
  pairingCode: " k7m9qz ",
  deviceFingerprint: "f",
  platform: "windows",
};
const session = { accessToken: "t", tokenType: "Bearer", expiresAt: "2999-01-01", deviceId: "d" };
const workspace = {
  organizationId: "o",
  organizationName: "O",
  branchId: "b",
  branchName: "B",
  role: "owner" as const,
  userId: "u",
  userEmail: "u@o.example",
  userDisplayName: "U",
  locale: "es-AR",
};

// The hash is passed without its salt, so neither may appear in the body. The locale isn't among
// the fields that the reply reader names, yet it must come back.
test("the code is sent tidy, half a PIN pair is not, and the reply is kept whole", async () => {
  const http = cannedFetch(200, { session, workspace });
  expect(await pairDevice({ ...request, pinHash: "h" }, http)).toEqual({ ok: true, session, workspace });
  expect(http.sent).toEqual([
    {
      url: "https://api.example/v1/auth/device/pair",
      method: "POST",
      headers: { "content-type": "application/json" },
      body: { pairingCode: "K7M9QZ", deviceFingerprint: "f", platform: "windows" },
    },
  ]);
});

// Issues sent by the server win over its message and are joined into one text. The 200 row differs
// from a good reply only in the lower-case token type, which is enough to refuse it.
test.each([
  [cannedFetch(410), "expired_code", "Código inválido o expirado."],
  [cannedFetch(422, { message: "otro" }), "invalid_code", "Código inválido o expirado."],
  [cannedFetch(502), "server", "El servicio no está disponible"],
  [cannedFetch(401, { issues: ["Uno.", "Dos."], message: "otro" }), "unknown", "Uno. Dos."],
  [cannedFetch(403), "unknown", "Código 403."],
  [
    cannedFetch(200, { workspace, session: { ...session, tokenType: "bearer" } }),
    "unknown",
    "respuesta inesperada",
  ],
  [failingFetch(""), "network", "No se pudo conectar al servidor. Verifica tu conexion a internet."],
])("a failed pairing is a result (%#)", async (http, kind, message) => {
  expect(await pairDevice(request, http)).toEqual({
    ok: false,
    kind,
    message: expect.stringContaining(message),
  });
});

// Dashes and case don't matter, and a code of three characters is refused. In the longest row, I,
// O, 0 and 1 don't count, and of the remaining K7M9QZAB the first six are kept.
test.each([
  [" k7m-9qz ", "K7M9QZ"],
  ["tolmar://device-pair?code=k7m9qz", "K7M9QZ"],
  ["tolmar://device-pair?code=K7M", null],
  ["IO01K7M9QZAB", "K7M9QZ"],
  ["", null],
])("the QR %j holds the code %s", (scanned, code) => {
  expect(readPairingQr(scanned)).toBe(code);
});

// A locale without a region, such as "es", is used whole as the country. An unlisted country keeps
// the default currency, so "en-US" gives US with MXN, and no locale at all gives the Mexican
// defaults.
test.each([
  ["es-AR", { country: "AR", currency: "ARS", timezone: "America/Argentina/Buenos_Aires" }],
  ["en-US", { country: "US", currency: "MXN" }],
  ["es", { country: "es", currency: "MXN" }],
  [undefined, { country: "MX", currency: "MXN", timezone: "America/Mexico_City" }],
])("the seed takes its region from the locale %s", (locale, region) => {
  expect(createSeedWorkspace({ ...workspace, locale }, "d").organization).toMatchObject(region);
});
