/*
 * Opens, changes and recovers an employee's PIN session over the account API. Each exported call
 * builds a payload from chosen fields, posts it with postAccountJson and passes the untyped body
 * through one of the readers declared here. Opening a session and completing a recovery share the
 * pinSession reader, so both answer a session together with its profile. sessionReply is exported
 * because the workspace calls read the same session shape.
 */
import * as read from "#src/lib/readers.ts";
import type { BackendSession } from "#src/store/rules/sessions.ts";
import { normalizeCredentialEmail } from "../../rules/signIn/credentials.ts";
import { sessionFields, wholeRecord } from "../sharedReaders.ts";
import { accountProfile } from "./accountProfile.ts";
import { type AccountConnection, postAccountJson } from "./accountRequest.ts";

/** Whatever needs the employee's session waits for the request that opens it. */
const PIN_REQUEST_LIMIT_MS = 25_000;

export const sessionReply: read.Reader<BackendSession> = wholeRecord(read.record(sessionFields));

/**
 * The profile's role is written over the spread session, so the session and the profile that
 * travel together can't disagree about the role.
 */
const pinSession = read.map(
  read.record({ session: sessionReply, profile: accountProfile }),
  ({ session, profile }) => ({
    session: { ...session, userRole: profile.user.role },
    profile,
  }),
);

type PinSessionResponse = read.Result<typeof pinSession>;

/**
 * Only the token and its expiry are read here; changeBackendPin adds the token type itself.
 */
const changedPinSession = read.member(
  "session",
  read.record({ accessToken: read.text, expiresAt: read.text }),
);
const startedRecovery = wholeRecord(read.record({ email: read.text, codeExpiresAt: read.text }));

export async function createBackendPinSession(
  input: AccountConnection & { organizationId: string; userId: string; deviceId: string; pin: string },
): Promise<PinSessionResponse> {
  const { organizationId, userId, deviceId, pin } = input;
  // The input also carries the connection, so the payload names its fields one by one to keep the
  // rest out of the body.
  const payload = { organizationId, userId, deviceId, pin };
  const body = await postAccountJson(input, "/v1/account-sessions/pin", payload, PIN_REQUEST_LIMIT_MS);
  return read.reply(pinSession, body, "El backend devolvio una sesión de PIN incompleta.");
}

/**
 * Answers the session that replaces the given one, when the server issues a new one. Its screen can't be left
 * meanwhile, so it has a limit: to ask for the same PIN again changes nothing.
 */
export async function changeBackendPin(
  input: AccountConnection & { accessToken: string; newPin: string },
): Promise<BackendSession | null> {
  const { accessToken, newPin } = input;
  const payload = { accessToken, newPin };
  const body = await postAccountJson(input, "/v1/account-sessions/pin/change", payload, PIN_REQUEST_LIMIT_MS);
  // A body without a new session is a normal answer here, so it is attempted rather than demanded,
  // and the caller gets null.
  const session = read.attempt(changedPinSession, body);
  return session && { ...session, tokenType: "Bearer" };
}

type RecoveryAccount = AccountConnection & { email: string; organizationId?: string };

export async function startAccountPinRecovery(input: RecoveryAccount) {
  const body = await postAccountJson(input, "/v1/account-sessions/pin-recovery/start", accountFields(input));
  return read.reply(startedRecovery, body, "El backend devolvio una recuperacion de PIN incompleta.");
}

export async function completeAccountPinRecovery(
  input: RecoveryAccount & { code: string; newPin: string; deviceId: string },
): Promise<PinSessionResponse> {
  // The code is trimmed because it is typed or pasted; the PIN goes out exactly as given.
  const payload = {
    ...accountFields(input),
    code: input.code.trim(),
    newPin: input.newPin,
    deviceId: input.deviceId,
  };
  const body = await postAccountJson(input, "/v1/account-sessions/pin-recovery/complete", payload);
  return read.reply(pinSession, body, "El backend devolvio una sesión de recuperacion incompleta.");
}

/**
 * Both recovery steps build their account here, so they name it in the same way. An empty
 * organizationId becomes undefined, which JSON leaves out, instead of being sent as an empty text.
 */
function accountFields({ email, organizationId }: RecoveryAccount) {
  return { email: normalizeCredentialEmail(email), organizationId: organizationId || undefined };
}
