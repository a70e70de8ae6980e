import { MINUTE_MS } from "#src/lib/dates.ts";
import { withFetchTimeout } from "#src/lib/fetchTimeout.ts";
import * as read from "#src/lib/readers.ts";
import { authorizationOf, type BackendSession, type PinSessionProvider } from "../rules/sessions.ts";
import { setCurrentBackendSession, waitForCurrentBackendSession } from "../session/backendSession.ts";
import { requestSync } from "../syncScheduler.ts";
import { getDarvoApiBaseUrl, normalizeBaseUrl } from "./baseUrl.ts";
import {
  ADMIN_PIN_REQUIRED_MESSAGE,
  AdminApiConnectionError,
  AdminApiPinRequiredError,
  BackendApiError,
  unansweredMessage,
} from "./errors.ts";
import { type HttpFunction, jsonRequest, platformFetch, serverErrorCode } from "./http.ts";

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
  /**
   * For a request that a repeat would book twice: where the staff sees whether the server took it, as "la
   * lista de artículos". It is read when no answer came back.
   */
  lookFirst?: string;
  /** For work that grows with the restaurant, and keeps nobody in a sheet meanwhile. */
  mayTakeMinutes?: boolean;
}

interface Reply {
  status: number;
  ok: boolean;
  body: unknown;
}

export type AdminApiSession = BackendSession & { userRole: string };

/** A screen's open PIN prompt, which all the requests waiting for a session share. */
export type PendingAdminPinRequest = PromiseWithResolvers<BackendSession>;

const UNAUTHORIZED = 401;
const BAD_GATEWAY = 502;
// A sheet can't be left while it saves, so a silent line must not hold the till for longer.
const TIME_LIMIT_MS = 25_000;
const LONG_TIME_LIMIT_MS = 3 * MINUTE_MS;

/**
 * Sends one back-office request as the signed-in employee, asking for the PIN when there is no
 * session with a role and once more when the server refuses the session. Null for a reply without JSON.
 */
export async function requestAdminApi(request: AdminApiRequest): Promise<unknown> {
  const { requestPinSession } = request;
  const url = normalizeBaseUrl(request.apiBaseUrl ?? getDarvoApiBaseUrl()) + request.path;

  let reply = await send(url, request, await requireAdminApiSession({ requestPinSession }));
  if (reply.status === UNAUTHORIZED && requestPinSession) {
    reply = await send(url, request, await requireAdminApiSession({ requestPinSession, forcePin: true }));
  }
  if (!reply.ok) throw refusal(reply, request);
  // The floor and the menu read this device's own copy, which would follow up to 15 seconds later.
  if (request.method && request.method !== "GET") requestSync("interval");
  return reply.body;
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

async function send(url: string, request: AdminApiRequest, session: BackendSession): Promise<Reply> {
  const { method = "GET", body, fetchImpl = platformFetch } = request;
  const headers = { authorization: authorizationOf(session) };
  // A form sets its own content type, with the boundary between its parts.
  const isForm = body instanceof FormData;
  const init = isForm || body === undefined ? { method, headers, body } : jsonRequest(method, body, headers);
  // A reply that breaks off is a lost one, and not an answer without content.
  const exchange = async (signal: AbortSignal): Promise<Reply> => {
    const response = await fetchImpl(url, { ...init, signal });
    return { status: response.status, ok: response.ok, body: parseJson(await response.text()) };
  };
  try {
    const isLong = isForm || request.mayTakeMinutes;
    return await withFetchTimeout(exchange, isLong ? LONG_TIME_LIMIT_MS : TIME_LIMIT_MS);
  } catch {
    throw new AdminApiConnectionError(request.lookFirst && unansweredMessage(request.lookFirst));
  }
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

function refusal({ status, body }: Reply, { lookFirst }: AdminApiRequest): BackendApiError {
  const message = read.textOrNull(read.recordOrEmpty(body).message) ?? refusalWithoutWords(status, lookFirst);
  return new BackendApiError(message, status, serverErrorCode(body));
}

function refusalWithoutWords(status: number, lookFirst: string | undefined): string {
  if (status === UNAUTHORIZED) return ADMIN_PIN_REQUIRED_MESSAGE;
  // A gateway that gave up waiting doesn't know what the server behind it has done.
  if (status >= BAD_GATEWAY && lookFirst) return unansweredMessage(lookFirst);
  return "No se pudo completar la solicitud.";
}
