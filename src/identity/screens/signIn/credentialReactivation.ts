/*
 * Renews an expired employee credential by opening a server session with the typed PIN. That
 * session pulls the credentials and renews the device session, after which the credential is
 * marked as confirmed. Failures inside these steps are returned as a result, not thrown.
 */
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { clearLocalWorkspaceStateCache } from "#src/store/workspace/workspaceState.ts";
import { pullCredentialsFromBackend } from "#src/sync/data/syncRun.ts";
import { createBackendPinSession } from "../../api/account/pinSessions.ts";
import { renewDeviceSessionIfNeeded } from "../../api/deviceSession.ts";
import { markCredentialsConfirmed } from "../../data/credentials.ts";
import { resolveBackendPinSessionDeviceId } from "../../data/signIn/backendPinSession.ts";
import { PIN_LOST_MESSAGE } from "../../data/signIn/sessionAccess.ts";
import { DEVICE_REVOKED_CODE } from "../../rules/revocation.ts";

type Reactivation = { reactivated: boolean; message?: string };

/** Lets the typed PIN prove the employee to the server. The session it yields serves these calls only. */
export async function reactivateExpiredCredential(
  workspace: Workspace,
  userId: string,
  pin: string,
): Promise<Reactivation> {
  const employee = { organizationId: workspace.organization.id, userId };
  const deviceId = resolveBackendPinSessionDeviceId(workspace.device);
  try {
    const { session } = await createBackendPinSession({
      apiBaseUrl: getDarvoApiBaseUrl(),
      ...employee,
      deviceId,
      pin,
    });
    const db = await getLocalDatabase();
    await pullCredentialsFromBackend(db, session);
    await renewDeviceSessionIfNeeded({ accessToken: session.accessToken, force: true });
    // Confirmation comes after the pull and the renewal, so a failure in either leaves the
    // credential unconfirmed. Steps already finished are not undone.
    await markCredentialsConfirmed(db, employee);
    // Dropping the cache keeps later readers from getting the workspace state held before the
    // pull.
    clearLocalWorkspaceStateCache();
    return { reactivated: true };
  } catch (error) {
    return { reactivated: false, message: describeRefusal(error) };
  }
}

/**
 * Undefined lets the caller keep its own refusal, as for a lost connection. The revocation code is
 * tested before the statuses, so a revoked device answered with 400 is not told that the PIN was
 * lost.
 */
function describeRefusal(error: unknown): string | undefined {
  if (!(error instanceof BackendApiError)) return undefined;
  if (error.code === DEVICE_REVOKED_CODE) return error.message;
  if (error.status === 429) return "Demasiados intentos. Espera unos minutos e inténtalo de nuevo.";
  if (error.status === 400) return PIN_LOST_MESSAGE;
  return undefined;
}
