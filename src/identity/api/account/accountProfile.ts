/*
 * Loads the signed-in account's profile, and requests or cancels the deletion of the account. Each
 * call sends its request through requestAccount, which throws on a refusal, then passes the body
 * to a reader that checks its fields, so callers get typed data or an Error with a Spanish
 * message. Loading and requesting carry the access token; cancelling does not.
 */
import * as read from "#src/lib/readers.ts";
import { jsonRequest } from "#src/store/api/http.ts";
import { normalizeCredentialEmail } from "../../rules/signIn/credentials.ts";
import { bearer } from "../replies.ts";
import { wholeRecord } from "../sharedReaders.ts";
import { type AccountConnection, requestAccount } from "./accountRequest.ts";

type SignedIn = AccountConnection & { accessToken: string };

/**
 * Describes the reply and is also the source of the AccountProfile type, so a field changed here
 * changes both. The account's status is limited to two values, while the user's role and the other
 * statuses are read as plain text.
 */
export const accountProfile = read.record({
  account: read.record({
    email: read.text,
    displayName: read.text,
    emailVerifiedAt: read.nullable(read.text),
    status: read.oneOf(["pending_email_verification", "active"]),
    createdAt: read.text,
  }),
  user: read.record({
    id: read.text,
    organizationId: read.text,
    email: read.text,
    displayName: read.text,
    role: read.text,
    pinEnabled: read.boolean,
  }),
  organization: read.record({
    id: read.text,
    name: read.text,
    country: read.text,
    currency: read.text,
    timezone: read.text,
    status: read.text,
    registeredAt: read.text,
  }),
  device: read.record({
    id: read.text,
    organizationId: read.text,
    branchId: read.nullable(read.text),
    name: read.text,
    platform: read.text,
    status: read.text,
    lastSeenAt: read.nullable(read.text),
  }),
});

export type AccountProfile = read.Result<typeof accountProfile>;

/**
 * Shared by both deletion replies, which differ in their dates: a request has a purge date, a
 * cancellation a cancelledAt that may be null.
 */
const deletion = { id: read.text, status: read.oneOf(["pending", "completed", "cancelled"]) };
const requestedDeletion = wholeRecord(
  read.record({ ...deletion, scheduledPurgeAt: read.text, requestedAt: read.text }),
);
const cancelledDeletion = wholeRecord(read.record({ ...deletion, cancelledAt: read.nullable(read.text) }));

export async function loadAccountProfileWithBackend(input: SignedIn): Promise<AccountProfile> {
  const body = await requestAccount(input, "/v1/account/profile", {
    method: "GET",
    headers: bearer(input.accessToken),
  });
  return read.reply(accountProfile, body, "El backend devolvio un perfil incompleto.");
}

export async function requestAccountDeletionWithBackend(input: SignedIn & { reason?: string }) {
  // An empty reason becomes undefined, the same as one left out.
  const payload = { reason: input.reason || undefined, source: "in_app" };
  const request = jsonRequest("POST", payload, bearer(input.accessToken));
  const body = await requestAccount(input, "/v1/account/deletion-requests", request);
  return read.reply(requestedDeletion, body, "El backend devolvio una solicitud de eliminacion incompleta.");
}

/**
 * Needs no session: the email and the cancellation token identify the request in place of an
 * access token.
 */
export async function cancelAccountDeletionWithBackend(
  input: AccountConnection & { email: string; cancellationToken: string },
) {
  // The token is trimmed and the email normalized, so blanks around a pasted token do no harm.
  const payload = {
    email: normalizeCredentialEmail(input.email),
    cancellationToken: input.cancellationToken.trim(),
  };
  const body = await requestAccount(
    input,
    "/v1/account/deletion-requests/cancel",
    jsonRequest("POST", payload),
  );
  return read.reply(cancelledDeletion, body, "El backend devolvio una respuesta de cancelacion incompleta.");
}
