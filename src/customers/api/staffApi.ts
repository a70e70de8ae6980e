import { withFetchTimeout } from "#src/lib/fetchTimeout.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
import {
  type HttpFunction,
  jsonRequest,
  readJsonBody,
  requireJsonBody,
  serverMessage,
} from "#src/store/api/http.ts";
import { authorizationOf, type BackendSession } from "#src/store/rules/sessions.ts";
import { waitForCurrentBackendSession } from "#src/store/session/backendSession.ts";

// A dead connection may never answer, and a row, a payment's last step or the next poll waits for each call.
const CHANGE_LIMIT_MS = 8_000;
const READ_LIMIT_MS = 25_000;
const TOO_SLOW = "El servidor tardó demasiado en responder.";

/**
 * Calls under the employee's backend session, which never ask for a PIN: they run behind the selling
 * screens. `subject` names what could not be consulted when a refusal brings no message.
 */
export function createStaffApi(subject: string) {
  async function exchange(http: HttpFunction, path: string, request: RequestInit): Promise<Response> {
    const response = await http(getDarvoApiBaseUrl() + path, request);
    if (response.ok) return response;
    const fallback = `No se pudo consultar ${subject}. Código ${response.status}`;
    throw new BackendApiError(serverMessage(await readJsonBody(response), fallback), response.status);
  }

  return {
    /** Null without a session, which every reader takes for an empty reply. */
    async get(http: HttpFunction, path: string): Promise<unknown> {
      const session = await waitForCurrentBackendSession();
      if (!session) return null;
      const headers = { authorization: authorizationOf(session) };
      return withFetchTimeout(
        (signal) => exchange(http, path, { headers, signal }).then(requireJsonBody),
        READ_LIMIT_MS,
        TOO_SLOW,
      );
    },

    /** The status alone tells that the change was made, whatever becomes of the reply's body. */
    async send(http: HttpFunction, method: "POST" | "PATCH", path: string, body: object): Promise<unknown> {
      const session = await requireStaffSession();
      const request = jsonRequest(method, body, { authorization: authorizationOf(session) });
      return withFetchTimeout(
        (signal) => exchange(http, path, { ...request, signal }).then(readJsonBody),
        CHANGE_LIMIT_MS,
        TOO_SLOW,
      );
    },
  };
}

export async function requireStaffSession(missing = "No hay una sesión activa."): Promise<BackendSession> {
  const session = await waitForCurrentBackendSession();
  if (!session) throw new Error(missing);
  return session;
}
