/*
 * Carries a sign-up through its server calls, turning each reply into either ok data or a failure
 * with a kind and a Spanish message. Verifying the emailed code yields the token that creating the
 * restaurant needs, and that step in turn yields a session; pairing a device and setting the PIN
 * both take an access token. The exported steps share one posting helper, and each hands it a
 * callback that settles the statuses it knows and leaves the rest to a common fallback. Nothing is
 * remembered between steps, so the caller must carry tokens and email from one to the next.
 */
import * as read from "#src/lib/readers.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { type HttpFunction, serverErrorCode, serverErrorText } from "#src/store/api/http.ts";
import { deviceNameOrDefault } from "../rules/setup/backendOnboarding.ts";
import { MIN_PASSWORD_LENGTH } from "../rules/setup/password.ts";
import { normalizeCredentialEmail } from "../rules/signIn/credentials.ts";
import {
  connectionFailure,
  type Failure,
  failure,
  postJson,
  type Reply,
  SERVER_ERROR,
  SERVICE_UNAVAILABLE_MESSAGE,
  UNEXPECTED_REPLY_MESSAGE,
} from "./replies.ts";

/** The version of the terms and the privacy notice that the owner accepts. */
const TERMS_VERSION = "2026-05-06";
/**
 * Used twice for a new branch: sent in the request, and assumed when the reply names no timezone,
 * so the two cannot drift apart.
 */
const DEFAULT_TIMEZONE = "America/Mexico_City";

/**
 * One object shared by every 401 that is answered with it, so callers must not change it.
 */
const VERIFICATION_EXPIRED = failure(
  "token_expired",
  "Tu verificación expiró. Vuelve a confirmar el código de tu correo.",
);

/**
 * "network" means that no reply could be had; "unknown" covers both a success whose body cannot be
 * read and a status that no step handles by name.
 */
export type RegistrationFailure = Failure<
  | "network"
  | "rate_limited"
  | "email_delivery"
  | "password_policy"
  | "validation"
  | "verification"
  | "token_expired"
  | "forbidden"
  | "pin_rejected"
  | "unavailable"
  | "unknown"
>;

/**
 * Data fields sit beside `ok`, not under a key of their own. With the default, the intersection
 * with unknown leaves just `{ ok: true }`, for steps that have nothing to return.
 */
type Outcome<Data = unknown> = ({ ok: true } & Data) | RegistrationFailure;
type Connection = { apiBaseUrl?: string; fetchImpl?: HttpFunction };

/**
 * The password goes out exactly as typed, while the name is trimmed. The email is normalized as in
 * the resend and verify steps, so that all three name the same account.
 */
export function beginAccountRegistration(
  input: Connection & { email: string; ownerName: string; password: string },
) {
  const body = {
    email: normalizeCredentialEmail(input.email),
    ownerName: input.ownerName.trim(),
    password: input.password,
    tcVersion: TERMS_VERSION,
  };
  return call(input, "/v1/auth/register/account", body, (reply): Outcome => {
    if (reply.ok) return { ok: true };
    // Has to come before the fallback, which reports any status from 500 up as "unavailable" and
    // would hide that it was the email that failed.
    if (reply.status === 503) {
      return worded(
        reply,
        "email_delivery",
        "No se pudo enviar el código de verificación. Intenta de nuevo más tarde.",
      );
    }
    // The narrower 400 is tested first; below the general one it could never be reached.
    if (reply.status === 400 && serverErrorCode(reply.body) === "PASSWORD_POLICY_ERROR") {
      const requirements = `mínimo ${MIN_PASSWORD_LENGTH} caracteres, con al menos una letra y un número`;
      return worded(reply, "password_policy", `La contraseña no cumple los requisitos: ${requirements}.`);
    }
    if (reply.status === 400) return worded(reply, "validation", "Revisa los datos e intenta de nuevo.");
    return otherFailure(reply, "No se pudo completar la solicitud.");
  });
}

export function resendAccountCode(input: Connection & { email: string }) {
  const body = { email: normalizeCredentialEmail(input.email) };
  return call(input, "/v1/auth/register/account/resend", body, (reply): Outcome => {
    if (reply.ok) return { ok: true };
    if (reply.status === 503) {
      return worded(reply, "email_delivery", "No se pudo reenviar el código. Intenta de nuevo más tarde.");
    }
    return otherFailure(reply, "No se pudo reenviar el código.");
  });
}

/**
 * Both texts are required: a successful reply without either becomes an "unknown" failure, as
 * there would be no token to go on with.
 */
const verifiedAccount = read.record({ verifiedAccountToken: read.text, expiresAt: read.text });

export function verifyAccountCode(input: Connection & { email: string; code: string }) {
  const body = { email: normalizeCredentialEmail(input.email), code: input.code.trim() };
  return call(input, "/v1/auth/register/account/verify", body, (reply) => {
    if (reply.ok) return success(verifiedAccount, reply);
    // Splits the 400s: this code is answered with a request for the six digits, any other with a
    // wrong or expired code. Both use fixed wording, so the server's own text is not shown here.
    if (reply.status === 400 && serverErrorCode(reply.body) === "VALIDATION_ERROR") {
      return failure("validation", "Captura el código de 6 dígitos que te enviamos.");
    }
    if (reply.status === 400) {
      return failure("verification", "Código incorrecto o expirado. Revisa el correo o pide uno nuevo.");
    }
    return otherFailure(reply, "No se pudo verificar el código.");
  });
}

/**
 * `verifiedAccountToken` comes from verifyAccountCode, and `tcAcceptedAt` is sent together with
 * the terms version above.
 */
type NewRestaurant = {
  verifiedAccountToken: string;
  organizationName: string;
  branchName: string;
  tableCount: number;
  tcAcceptedAt: string;
};

/**
 * The verification token travels in the body, and no authorization header is sent because the
 * input has no access token.
 */
export function createRestaurant(input: Connection & NewRestaurant) {
  // Trimmed once, because the same values are both sent and used to fill names missing from the
  // reply.
  const organizationName = input.organizationName.trim();
  const branchName = input.branchName.trim();
  // A fractional table count loses its fraction, so 12.9 is sent as 12; the count is not checked
  // against any range here.
  const body = {
    verifiedAccountToken: input.verifiedAccountToken,
    organizationName,
    fiscalData: {},
    legalData: { tcVersion: TERMS_VERSION, tcAcceptedAt: input.tcAcceptedAt },
    branchDefaults: {
      name: branchName,
      timezone: DEFAULT_TIMEZONE,
      currency: "MXN",
      tableCount: Math.trunc(input.tableCount),
    },
  };
  return call(input, "/v1/auth/register/organization", body, (reply) => {
    if (reply.ok) {
      const incomplete = "El servidor devolvió una respuesta de alta incompleta.";
      return success(createdRestaurant(organizationName, branchName), reply, incomplete);
    }
    if (reply.status === 401) return VERIFICATION_EXPIRED;
    if (reply.status === 400) {
      return worded(reply, "validation", "Revisa los datos del restaurante e intenta de nuevo.");
    }
    return otherFailure(reply, "No se pudo crear el restaurante.");
  });
}

/** The names that were sent stand in for those the reply leaves out. */
function createdRestaurant(organizationName: string, branchName: string) {
  // Tokens, expiry and ids have no substitute, so lacking one of them fails the whole reading;
  // only names and timezone fall back.
  const fields = read.record({
    accessToken: read.text,
    expiresAt: read.text,
    organization: read.record({ id: read.text, name: read.textOr(organizationName) }),
    branch: read.record({
      id: read.text,
      name: read.textOr(branchName),
      timezone: read.textOr(DEFAULT_TIMEZONE),
    }),
  });
  // The token type is set here and not read from the reply, which gives the session its fixed
  // "Bearer" type.
  return read.map(fields, ({ accessToken, expiresAt, organization, branch }) => ({
    session: { accessToken, tokenType: "Bearer" as const, expiresAt },
    organization,
    branch,
  }));
}

/**
 * The access token goes into the bearer header through `call`, not into the body.
 */
export function createDevicePairingCode(
  input: Connection & { accessToken: string; deviceName: string; platform: string; branchId: string },
) {
  const body = {
    deviceName: deviceNameOrDefault(input.deviceName),
    platform: input.platform,
    branchId: input.branchId,
  };
  return call(input, "/v1/auth/device/claim", body, (reply) => {
    if (reply.ok) return success(read.record({ pairingCode: read.nonEmptyText }), reply);
    if (reply.status === 401) return VERIFICATION_EXPIRED;
    if (reply.status === 403)
      return failure("forbidden", "No tienes permiso para vincular este dispositivo.");
    return otherFailure(reply, "No se pudo preparar el dispositivo.");
  });
}

/**
 * Has its own 401 wording, since here it is the session that has expired and not the email
 * verification.
 */
export function setOwnerDevicePin(input: Connection & { accessToken: string; pin: string }) {
  return call(input, "/v1/account/device-pin", { pin: input.pin }, (reply): Outcome => {
    if (reply.ok) return { ok: true };
    if (reply.status === 401)
      return failure("token_expired", "Tu sesión expiró. Vuelve a empezar el registro.");
    if (reply.status === 400) return worded(reply, "pin_rejected", "Ese PIN no es válido. Elige otro.");
    return otherFailure(reply, "No se pudo guardar el PIN.");
  });
}

/** Throws only when no base URL is given and none is configured. */
async function call<Data>(
  { apiBaseUrl = getDarvoApiBaseUrl(), accessToken, fetchImpl }: Connection & { accessToken?: string },
  path: string,
  body: unknown,
  readOutcome: (reply: Reply) => Outcome<Data>,
): Promise<Outcome<Data>> {
  // The error handler is the second argument of `then`, so it sees only failures of the post
  // itself. With a trailing `catch`, a mistake inside `readOutcome` would be reported as a lost
  // connection.
  return postJson({ apiBaseUrl, path, body, accessToken, fetchImpl }).then(readOutcome, (error) =>
    connectionFailure(error, "Revisa tu conexión a internet."),
  );
}

function success<Data>(
  reader: read.Reader<Data>,
  reply: Reply,
  malformed = UNEXPECTED_REPLY_MESSAGE,
): Outcome<Data> {
  // Data is spread after `ok`, so a reader must not produce a field of that name, which would
  // overwrite the flag.
  const data = read.attempt(reader, reply.body);
  return data ? { ok: true, ...data } : failure("unknown", malformed);
}

/** A failure in the server's own words, when it sent any. */
function worded(reply: Reply, kind: RegistrationFailure["kind"], fallback: string): RegistrationFailure {
  return failure(kind, serverErrorText(reply.body, fallback));
}

/**
 * Expects a reply that is not ok and that the step has not settled. A 404 while resending, for
 * instance, reads "No se pudo reenviar el código. Código 404." unless the server sent its own
 * text.
 */
function otherFailure(reply: Reply, whatFailed: string): RegistrationFailure {
  if (reply.status === 429) {
    return failure("rate_limited", "Demasiados intentos, espera un momento e intenta de nuevo.");
  }
  if (reply.status >= SERVER_ERROR) return failure("unavailable", SERVICE_UNAVAILABLE_MESSAGE);
  return worded(reply, "unknown", `${whatFailed} Código ${reply.status}.`);
}
