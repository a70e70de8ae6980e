/*
 * Exchanges the code that a person scans or types for a device session and a summary of its
 * workspace. pairDevice tidies the request and posts it, and readOutcome turns the reply into a
 * pairing or a named failure. The status is judged before the body, so the pairing reader runs
 * only on a successful reply.
 */
import * as read from "#src/lib/readers.ts";
import { type HttpFunction, serverErrorText } from "#src/store/api/http.ts";
import type { BackendSession } from "#src/store/rules/sessions.ts";
import type { PairingSummary } from "../rules/setup/seedWorkspace.ts";
import {
  connectionFailure,
  type Failure,
  failure,
  postJson,
  type Reply,
  SERVER_ERROR,
  SERVICE_UNAVAILABLE_MESSAGE,
  UNEXPECTED_REPLY_MESSAGE,
} from "./replies.ts";
import { roleText, sessionFields, wholeRecord } from "./sharedReaders.ts";

const BAD_CODE_MESSAGE =
  "Código inválido o expirado. Pídele al propietario que genere uno nuevo desde Tolmar Admin";

type PairingRequest = {
  apiBaseUrl: string;
  pairingCode: string;
  deviceFingerprint: string;
  platform: string;
  /**
   * The hash and the salt are useless apart, so they are sent only when both are present and not
   * empty.
   */
  pinHash?: string;
  pinSalt?: string;
};

export type DevicePairing = { session: BackendSession & { deviceId: string }; workspace: PairingSummary };

export type DevicePairingResult =
  | ({ ok: true } & DevicePairing)
  | Failure<"network" | "expired_code" | "invalid_code" | "server" | "unknown">;

/**
 * The listed fields are required, and wholeRecord keeps the others, so an extra one such as the
 * workspace's locale survives.
 */
const pairingReply = read.record({
  session: wholeRecord(read.record({ ...sessionFields, deviceId: read.text })),
  workspace: wholeRecord(
    read.record({
      organizationId: read.text,
      organizationName: read.text,
      branchId: read.text,
      branchName: read.text,
      role: roleText,
      userId: read.text,
      userEmail: read.text,
      userDisplayName: read.text,
    }),
  ),
});

/** Trades a pairing code for a device token. Never throws. */
export function pairDevice(request: PairingRequest, fetchImpl?: HttpFunction): Promise<DevicePairingResult> {
  const { apiBaseUrl, deviceFingerprint, platform, pinHash, pinSalt } = request;
  // Codes are compared in capitals, so " k7m9qz " is sent as "K7M9QZ".
  const pairingCode = request.pairingCode.trim().toUpperCase();
  const body = {
    pairingCode,
    deviceFingerprint,
    platform,
    ...(pinHash && pinSalt ? { pinHash, pinSalt } : {}),
  };
  // Failures of the request go to the second handler and never reach readOutcome, which can count
  // on having a status.
  return postJson({ apiBaseUrl, path: "/v1/auth/device/pair", body, fetchImpl }).then(readOutcome, (error) =>
    connectionFailure(error, "Verifica tu conexion a internet."),
  );
}

function readOutcome({ ok, status, body }: Reply): DevicePairingResult {
  // An unknown code and an expired one get the same answer, since the remedy is the same: ask for
  // a new code.
  if (status === 410 || status === 404) return failure("expired_code", BAD_CODE_MESSAGE);
  if (status === 400 || status === 422) return failure("invalid_code", BAD_CODE_MESSAGE);
  if (status >= SERVER_ERROR) return failure("server", SERVICE_UNAVAILABLE_MESSAGE);
  // The remaining refusals show the server's own text if it sent one, and otherwise a sentence
  // with the status number.
  if (!ok)
    return failure("unknown", serverErrorText(body, `No se pudo completar la solicitud. Código ${status}.`));

  const pairing = read.attempt(pairingReply, body);
  // A successful status with an incomplete body is still a failure, so callers never get a pairing
  // without its session or workspace.
  return pairing ? { ok: true, ...pairing } : failure("unknown", UNEXPECTED_REPLY_MESSAGE);
}
