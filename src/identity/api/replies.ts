import { errorMessage } from "#src/lib/errorMessage.ts";
import { normalizeBaseUrl } from "#src/store/api/baseUrl.ts";
import { type HttpFunction, jsonRequest, platformFetch, readJsonBody } from "#src/store/api/http.ts";

/** How the clients that never throw report a failure; `message` is shown unchanged. */
export type Failure<Kind extends string> = { ok: false; kind: Kind; message: string };

export type Reply = { ok: boolean; status: number; body: unknown };

export const SERVER_ERROR = 500;
export const UNEXPECTED_REPLY_MESSAGE = "El servidor devolvió una respuesta inesperada.";
export const SERVICE_UNAVAILABLE_MESSAGE =
  "El servicio no está disponible en este momento. Intenta de nuevo en unos minutos.";

export function failure<const Kind extends string>(kind: Kind, message: string): Failure<Kind> {
  return { ok: false, kind, message };
}

/** `advice` stands in for a transport error that has no words of its own. */
export function connectionFailure(error: unknown, advice: string): Failure<"network"> {
  return failure("network", `No se pudo conectar al servidor. ${errorMessage(error, "") || advice}`);
}

export function bearer(accessToken: string): Record<string, string> {
  return { authorization: `Bearer ${accessToken}` };
}

export type JsonPost = {
  apiBaseUrl: string;
  path: string;
  body: unknown;
  accessToken?: string;
  fetchImpl?: HttpFunction;
};

/** Fails only when the request cannot be delivered; a body that is not JSON reads as null. */
export async function postJson(post: JsonPost): Promise<Reply> {
  const { apiBaseUrl, path, body, accessToken, fetchImpl = platformFetch } = post;
  const headers = accessToken === undefined ? {} : bearer(accessToken);
  const response = await fetchImpl(normalizeBaseUrl(apiBaseUrl) + path, jsonRequest("POST", body, headers));
  return toReply(response);
}

export async function toReply(response: Response): Promise<Reply> {
  return { ok: response.ok, status: response.status, body: await readJsonBody(response) };
}
