/*
 * Checks the steps of signing up, from the account to the owner's PIN, and the rules for
 * passwords. The calls are listed by name and given one common set of arguments, so a table can
 * pair a step with a server reply and the failure expected from it. Further tests look at what is
 * actually sent and at the values that fill gaps in a reply.
 */
import { expect, test } from "vitest";
import { cannedFetch, failingFetch } from "#dev/testing/cannedFetch.ts";
import type { HttpFunction } from "#src/store/api/http.ts";
import { describePasswordPolicyIssue, describePasswordStrength } from "../rules/setup/password.ts";
import {
  beginAccountRegistration,
  createDevicePairingCode,
  createRestaurant,
  resendAccountCode,
  setOwnerDevicePin,
  verifyAccountCode,
} from "./registration.ts";

const calls = {
  account: beginAccountRegistration,
  resend: resendAccountCode,
  verify: verifyAccountCode,
  restaurant: createRestaurant,
  claim: createDevicePairingCode,
  pin: setOwnerDevicePin,
};

/**
 * Choosing a call by name gives TypeScript a union of functions, whose argument must satisfy all
 * of them at once; hence one object with every field. Some values have stray spaces or capitals
 * for the test of what is sent.
 */
const everyArgument = {
  apiBaseUrl: "https://api.example",
  email: " Ana@Fonda.MX ",
  ownerName: " Ana ",
  password: "una clave larga 1",
  code: "123456",
  verifiedAccountToken: "v",
  organizationName: " La Fonda ",
  branchName: "Matriz",
  tableCount: 6,
  tcAcceptedAt: "2026-03-10T18:00:00.000Z",
  deviceName: " ",
  platform: "windows",
  branchId: "b",
  pin: "123456",
  accessToken: "t",
};

const call = (name: keyof typeof calls, fetchImpl: HttpFunction) =>
  calls[name]({ ...everyArgument, fetchImpl });

// The same status means different things by step: 400 is a validation error for the account, a
// wrong code for the verification and a rejected PIN for the last step. A code in the body can
// narrow it further. Three rows answer 200 with something missing or empty, which must not pass as
// success.
test.each<[keyof typeof calls, number, unknown, string, string]>([
  [
    "account",
    400,
    { code: "PASSWORD_POLICY_ERROR", issues: ["Uno.", "Dos."] },
    "password_policy",
    "Uno. Dos.",
  ],
  ["account", 400, null, "validation", "Revisa los datos e intenta de nuevo."],
  ["account", 503, null, "email_delivery", "No se pudo enviar el código"],
  ["account", 502, { message: "otro" }, "unavailable", "El servicio no está disponible"],
  ["resend", 400, null, "unknown", "No se pudo reenviar el código. Código 400."],
  ["resend", 429, { message: "otro" }, "rate_limited", "Demasiados intentos"],
  ["verify", 400, { code: "VALIDATION_ERROR" }, "validation", "Captura el código de 6 dígitos"],
  ["verify", 400, { message: "otro" }, "verification", "Código incorrecto o expirado."],
  ["verify", 200, { verifiedAccountToken: "v" }, "unknown", "respuesta inesperada"],
  ["restaurant", 401, null, "token_expired", "Tu verificación expiró."],
  [
    "restaurant",
    200,
    { accessToken: "t", expiresAt: "e", organization: { id: "o" } },
    "unknown",
    "alta incompleta",
  ],
  ["claim", 403, null, "forbidden", "No tienes permiso"],
  ["claim", 200, { pairingCode: "" }, "unknown", "respuesta inesperada"],
  ["pin", 400, null, "pin_rejected", "Ese PIN no es válido."],
  ["pin", 401, null, "token_expired", "Vuelve a empezar el registro."],
])("the %s call answered with %i (%#)", async (name, status, body, kind, message) => {
  expect(await call(name, cannedFetch(status, body))).toEqual({
    ok: false,
    kind,
    message: expect.stringContaining(message),
  });
});

// A rejected fetch must come back as a value too, with the error's own text after the general
// sentence.
test("an undelivered request is a result too", async () => {
  expect(await call("account", failingFetch("Sin red."))).toMatchObject({
    kind: "network",
    message: "No se pudo conectar al servidor. Sin red.",
  });
});

test("what was typed is sent tidy, and stands in for names that the reply leaves out", async () => {
  // The names are left out of the organization and the branch so that the typed ones have to stand
  // in. The same reply also goes to the account and claim calls, whose results are ignored: only
  // their requests matter here.
  const http = cannedFetch(200, {
    accessToken: "t",
    expiresAt: "e",
    organization: { id: "o" },
    branch: { id: "b" },
  });
  await call("account", http);
  await call("claim", http);

  // This comes before the restaurant call because toMatchObject also compares the length of an
  // array, and a third request would break the match. The blank device name is sent as the default
  // one, and the access token travels in a header.
  expect(http.sent).toMatchObject([
    { body: { email: "ana@fonda.mx", ownerName: "Ana", tcVersion: "2026-05-06" } },
    { body: { deviceName: "Tolmar" }, headers: { authorization: "Bearer t" } },
  ]);
  expect(await call("restaurant", http)).toMatchObject({
    organization: { name: "La Fonda" },
    branch: { name: "Matriz", timezone: "America/Mexico_City" },
  });
});

// The label and the policy issue are judged apart. Eleven characters are one too few, accented
// letters alone don't count as a letter, and twelve characters without a digit still fail. The
// last row has twelve, with digits and a plain letter, so it has no issue.
test.each([
  ["corta1", "Débil", "12 caracteres"],
  ["once letra1", "Aceptable", "12 caracteres"],
  ["áéíóúñ123456", "Aceptable", "una letra"],
  ["doce letrass", "Aceptable", "un dígito"],
  ["12345678901a", "Fuerte", null],
])("the password %j is %s", (password, label, issue) => {
  expect(describePasswordStrength(password).label).toBe(label);
  // For a null issue the && passes null on, so the test then expects exactly null and not a text.
  expect(describePasswordPolicyIssue(password)).toEqual(issue && expect.stringContaining(issue));
});
