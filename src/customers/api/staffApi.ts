import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
import { type HttpFunction, jsonRequest, readJsonBody, serverMessage } from "#src/store/api/http.ts";
import { authorizationOf } from "#src/store/rules/sessions.ts";
import { waitForCurrentBackendSession } from "#src/store/session/backendSession.ts";

/**
 * Calls under the employee's backend session, which never ask for a PIN: they run behind the selling
 * screens. `subject` names what could not be consulted when a refusal brings no message.
 */
export function createStaffApi(subject: string) {
  async function exchange(http: HttpFunction, path: string, request: RequestInit): Promise<unknown> {
    const response = await http(getDarvoApiBaseUrl() + path, request);
    const body = await readJsonBody(response);
    if (response.ok) return body;
    const fallback = `No se pudo consultar ${subject}. Código ${response.status}`;
    throw new BackendApiError(serverMessage(body, fallback), response.status);
  }

  return {
    /** Null without a session, which every reader takes for an empty reply. */
    async get(http: HttpFunction, path: string): Promise<unknown> {
      const session = await waitForCurrentBackendSession();
      return session && exchange(http, path, { headers: { authorization: authorizationOf(session) } });
    },

    async send(http: HttpFunction, method: "POST" | "PATCH", path: string, body: object): Promise<unknown> {
      const session = await waitForCurrentBackendSession();
      if (!session) throw new Error("No hay una sesión activa.");
      return exchange(http, path, jsonRequest(method, body, { authorization: authorizationOf(session) }));
    },
  };
}
