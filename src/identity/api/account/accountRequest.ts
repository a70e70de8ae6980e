/*
 * Sends account requests to the configured backend and turns each failure into a message for the
 * user. Both exported functions go through send, which reports a request that could not be
 * delivered; they then judge the status themselves. They differ in the error for a refusal: one
 * keeps the status and code, the other just the text.
 */
import { errorMessage } from "#src/lib/errorMessage.ts";
import { withFetchTimeout } from "#src/lib/fetchTimeout.ts";
import { API_BASE_URL_SETTING, normalizeBaseUrl } from "#src/store/api/baseUrl.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
import {
  type HttpFunction,
  jsonRequest,
  platformFetch,
  serverErrorCode,
  serverErrorText,
} from "#src/store/api/http.ts";
import { SERVER_ERROR, toReply } from "../replies.ts";

export type AccountConnection = { apiBaseUrl: string; fetchImpl?: HttpFunction };

const LOOPBACK_HOSTS = ["localhost", "127.0.0.1"];

/**
 * The reply's body. A refusal is a `BackendApiError`, whose status and code callers branch on. There is no time
 * limit unless one is given: a change that the server has made must not be reported as failed.
 */
export async function postAccountJson(
  connection: AccountConnection,
  path: string,
  payload: unknown,
  timeLimitMs?: number,
) {
  // The time limit is passed on as it came; undefined means that send waits without one.
  const { ok, status, body } = await send(connection, path, jsonRequest("POST", payload), timeLimitMs);
  if (!ok) throw new BackendApiError(describeRefusal(status, body), status, serverErrorCode(body));
  return body;
}

/** The reply's body. A refusal is a plain error, only ever shown. */
export async function requestAccount(connection: AccountConnection, path: string, init: RequestInit) {
  const { ok, status, body } = await send(connection, path, init);
  if (!ok) throw new Error(describeRefusal(status, body));
  return body;
}

async function send(
  { apiBaseUrl, fetchImpl = platformFetch }: AccountConnection,
  path: string,
  init: RequestInit,
  timeLimitMs?: number,
) {
  const baseUrl = normalizeBaseUrl(apiBaseUrl ?? "");
  // Thrown outside the try, so a missing URL is not reported as a failed connection.
  if (!baseUrl) throw new Error("Configura la URL del backend antes de registrar el restaurante.");
  try {
    // Reading the reply is part of the exchange, so the time limit covers the body and a failure
    // while reading it counts as a delivery failure.
    const exchange = (signal?: AbortSignal) => fetchImpl(baseUrl + path, { ...init, signal }).then(toReply);
    // The await is needed: a promise returned bare would reject outside this try and skip the
    // message below.
    if (timeLimitMs === undefined) return await exchange();
    return await withFetchTimeout(exchange, timeLimitMs, "El servidor tardó demasiado en responder.");
  } catch (error) {
    // A timeout lands here too, so its text becomes the reason inside the connection message.
    throw new Error(describeDeliveryFailure(error, baseUrl));
  }
}

function describeDeliveryFailure(error: unknown, baseUrl: string): string {
  const reason = errorMessage(error, "") || "Revisa conexion y URL configurada.";
  // URL.parse gives null for a text it cannot read; the empty host then matches nothing and no
  // hint is added.
  const isLoopback = LOOPBACK_HOSTS.includes(URL.parse(baseUrl)?.hostname ?? "");
  const hint = isLoopback
    ? ` En teléfono fisico usa la IP LAN de la computadora en ${API_BASE_URL_SETTING}.`
    : "";
  return `No se pudo conectar al backend de Tolmar. ${reason}${hint}`;
}

/**
 * The order matters: server errors and 429 return fixed texts before the body is looked at. A 400
 * with the message "No." gives "No.", and a 404 with an empty body gives the fallback ending in
 * "404."
 */
function describeRefusal(status: number, body: unknown): string {
  if (status >= SERVER_ERROR) {
    return "El servicio no esta disponible en este momento. Intenta de nuevo en unos minutos.";
  }
  if (status === 429) return "Demasiadas solicitudes en poco tiempo. Espera un momento e intenta de nuevo.";
  return serverErrorText(body, `No se pudo completar la solicitud. Código ${status}.`);
}
