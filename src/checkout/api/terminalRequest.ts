import { errorMessage } from "#src/lib/errorMessage.ts";
import { API_BASE_URL_SETTING, normalizeBaseUrl } from "#src/store/api/baseUrl.ts";
import {
  type HttpFunction,
  jsonRequest,
  platformFetch,
  readJsonBody,
  serverErrorText,
} from "#src/store/api/http.ts";

export interface TerminalConnection {
  apiBaseUrl: string;
  accessToken: string;
  fetchImpl?: HttpFunction;
}

export interface NewTerminalCharge extends TerminalConnection {
  branchId: string;
  paymentTerminalId: string;
  posOrderId: string;
  /** Tip included. */
  amountCents: number;
  description: string;
}

/** Nothing was charged: the request was refused, or never left. After any other failure a card may have been. */
export class TerminalRefusalError extends Error {}

/**
 * A POST when there is a body, else a GET. It neither times out nor retries: every request to charge
 * makes a new charge, so giving up on one or repeating it could leave a card charged without a record.
 */
export async function requestTerminalApi(
  provider: string,
  { apiBaseUrl, accessToken, fetchImpl = platformFetch }: TerminalConnection,
  path: string,
  body?: object,
): Promise<unknown> {
  const baseUrl = normalizeBaseUrl(apiBaseUrl);
  if (!baseUrl)
    throw new TerminalRefusalError(`Configura la URL del servidor antes de conectar ${provider}.`);
  const headers = { authorization: `Bearer ${accessToken}`, "ngrok-skip-browser-warning": "true" };
  const request = body ? jsonRequest("POST", body, headers) : { method: "GET", headers };

  const response = await fetchImpl(baseUrl + path, request).catch((error: unknown) => {
    throw new Error(unreachableMessage(baseUrl, error));
  });
  const reply = await readJsonBody(response);
  if (response.ok) return reply;
  const fallback = `No se pudo completar la solicitud de ${provider}. Código ${response.status}.`;
  const Failure = response.status < 500 ? TerminalRefusalError : Error;
  throw new Failure(serverErrorText(reply, fallback));
}

function unreachableMessage(baseUrl: string, error: unknown): string {
  const isLocal = baseUrl.includes("localhost") || baseUrl.includes("127.0.0.1");
  const hint = isLocal ? ` En teléfono fisico usa la IP LAN o URL publica en ${API_BASE_URL_SETTING}.` : "";
  return `No se pudo conectar al backend de Tolmar. ${errorMessage(error, String(error))}${hint}`;
}
