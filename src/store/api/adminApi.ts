import * as read from "#src/lib/readers.ts";
import { authorizationOf, type BackendSession, type PinSessionProvider } from "../rules/sessions.ts";
import { setCurrentBackendSession, waitForCurrentBackendSession } from "../session/backendSession.ts";
import { getDarvoApiBaseUrl, normalizeBaseUrl } from "./baseUrl.ts";
import {
  ADMIN_PIN_REQUIRED_MESSAGE,
  AdminApiConnectionError,
  AdminApiPinRequiredError,
  BackendApiError,
} from "./errors.ts";
import { type HttpFunction, jsonRequest, platformFetch, readJsonBody, serverErrorCode } from "./http.ts";

/** What every back-office operation takes as its last argument and hands on to `requestAdminApi`. */
export interface AdminApiOptions {
  apiBaseUrl?: string;
  fetchImpl?: HttpFunction;
  requestPinSession?: PinSessionProvider;
}

export interface AdminApiRequest extends AdminApiOptions {
  path: string;
  method?: "GET" | "POST" | "PUT" | "PATCH" | "DELETE";
  body?: unknown;
}

export type AdminApiSession = BackendSession & { userRole: string };

/** A screen's open PIN prompt, which all the requests waiting for a session share. */
export type PendingAdminPinRequest = PromiseWithResolvers<BackendSession>;

const UNAUTHORIZED = 401;

/**
 * Sends one back-office request as the signed-in employee, asking for the PIN when there is no
 * session with a role and once more when the server refuses the session. Null for a reply without JSON.
 */
export async function requestAdminApi(request: AdminApiRequest): Promise<unknown> {
  const { requestPinSession } = request;
  const url = normalizeBaseUrl(request.apiBaseUrl ?? getDarvoApiBaseUrl()) + request.path;

  let response = await send(url, request, await requireAdminApiSession({ requestPinSession }));
  if (response.status === UNAUTHORIZED && requestPinSession) {
    response = await send(url, request, await requireAdminApiSession({ requestPinSession, forcePin: true }));
  }

  const reply = await readJsonBody(response);
  if (!response.ok) throw refusal(response.status, reply);
  return reply;
}

async function requireAdminApiSession({
  requestPinSession,
  forcePin = false,
}: {
  requestPinSession?: PinSessionProvider;
  forcePin?: boolean;
} = {}): Promise<AdminApiSession> {
  const current = forcePin ? null : await waitForCurrentBackendSession();
  if (hasAdminApiRole(current)) return current;

  const confirmed = await requestPinSession?.();
  if (!hasAdminApiRole(confirmed)) throw new AdminApiPinRequiredError();
  setCurrentBackendSession(confirmed);
  return confirmed;
}

export function hasAdminApiRole(session: BackendSession | null | undefined): session is AdminApiSession {
  return typeof session?.userRole === "string";
}

export function cancelPendingAdminPinRequest(pending: PendingAdminPinRequest | null | undefined): void {
  pending?.reject(new AdminApiPinRequiredError());
}

async function send(url: string, request: AdminApiRequest, session: BackendSession): Promise<Response> {
  const { method = "GET", body, fetchImpl = platformFetch } = request;
  const headers = { authorization: authorizationOf(session) };
  // A form sets its own content type, with the boundary between its parts.
  const sentAsIs = body === undefined || body instanceof FormData;
  const init = sentAsIs ? { method, headers, body } : jsonRequest(method, body, headers);
  try {
    return await fetchImpl(url, init);
  } catch {
    throw new AdminApiConnectionError();
  }
}

function refusal(status: number, reply: unknown): BackendApiError {
  const fallback =
    status === UNAUTHORIZED ? ADMIN_PIN_REQUIRED_MESSAGE : "No se pudo completar la solicitud.";
  const message = read.textOrNull(read.recordOrEmpty(reply).message) ?? fallback;
  return new BackendApiError(message, status, serverErrorCode(reply));
}
