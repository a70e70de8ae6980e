/*
 * Downloads the restaurant's workspace for a device and turns whatever happens into a result
 * value. The request yields a plain reply of status and body, readOutcome sorts it, and a good
 * body goes to readDeviceWorkspace. The failure kinds matter to callers, because "revoked" means
 * that the device has lost its access, while the others don't.
 */
import { errorMessage } from "#src/lib/errorMessage.ts";
import { withFetchTimeout } from "#src/lib/fetchTimeout.ts";
import { isRecord, recordOrEmpty, textOrEmpty } from "#src/lib/readers.ts";
import { normalizeBaseUrl } from "#src/store/api/baseUrl.ts";
import { type HttpFunction, platformFetch, serverErrorCode } from "#src/store/api/http.ts";
import { DEVICE_REVOKED_CODE } from "../rules/revocation.ts";
import { type PulledWorkspace, readDeviceWorkspace } from "./deviceWorkspaceReader.ts";
import {
  bearer,
  type Failure,
  failure,
  type Reply,
  SERVER_ERROR,
  toReply,
  UNEXPECTED_REPLY_MESSAGE,
} from "./replies.ts";

const REVOKED_MESSAGE =
  "Este dispositivo fue desvinculado o perdió acceso a la sucursal. Vuelve a vincularlo.";

export type DeviceWorkspacePullResult =
  ({ ok: true } & PulledWorkspace) | Failure<"network" | "revoked" | "unauthorized" | "server" | "unknown">;

/** Reads the restaurant's working data with the device's token or an employee's. Never throws. */
export function pullDeviceWorkspace(
  { apiBaseUrl, accessToken }: { apiBaseUrl: string; accessToken: string },
  fetchImpl: HttpFunction = platformFetch,
): Promise<DeviceWorkspacePullResult> {
  const url = `${normalizeBaseUrl(apiBaseUrl)}/v1/device/workspace`;
  const request = async (signal: AbortSignal): Promise<Reply> => {
    const response = await fetchImpl(url, { method: "GET", headers: bearer(accessToken), signal });
    const { ok, status } = response;
    // The body of a server error is not read, as the status alone decides the outcome.
    return status >= SERVER_ERROR ? { ok, status, body: null } : toReply(response);
  };
  // The second handler receives only failures of the request, time limit included. If the error
  // has no text, trimEnd removes the space left after the sentence.
  return withFetchTimeout(request).then(readOutcome, (error) =>
    failure("network", `Sin conexión al servidor. ${errorMessage(error, "")}`.trimEnd()),
  );
}

function readOutcome({ ok, status, body }: Reply): DeviceWorkspacePullResult {
  // Has to come before the general 401 below, which would report a revoked device as an expired
  // session. An empty or missing server message gives way to the standard one.
  if (status === 401 && serverErrorCode(body) === DEVICE_REVOKED_CODE) {
    return failure("revoked", textOrEmpty(recordOrEmpty(body).message) || REVOKED_MESSAGE);
  }
  if (status === 401) return failure("unauthorized", "Tu sesión expiró. Vuelve a iniciar sesión.");
  // A gateway in front of the API refuses with a page of its own, which must not wipe the device.
  if (status === 403 && isRecord(body)) return failure("revoked", REVOKED_MESSAGE);
  if (status >= SERVER_ERROR) return failure("server", "El servicio no está disponible en este momento.");

  // The body is read as a workspace only when the status is good, and one that doesn't fit ends as
  // "unknown" instead of a partial workspace.
  const pulled = ok ? readDeviceWorkspace(body) : null;
  return pulled ? { ok: true, ...pulled } : failure("unknown", UNEXPECTED_REPLY_MESSAGE);
}
