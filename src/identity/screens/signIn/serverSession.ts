import { hasAdminApiRole } from "#src/store/api/adminApi.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getTolmarDesktop } from "#src/store/desktop/bridge.ts";
import type { BackendSession } from "#src/store/rules/sessions.ts";
import { resolveWorkspaceBranchId } from "#src/store/rules/workspace.ts";
import {
  beginCurrentBackendSessionRenewal,
  getCurrentBackendSession,
} from "#src/store/session/backendSession.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { renewDeviceSessionIfNeeded } from "../../api/deviceSession.ts";
import { SERVER_ERROR } from "../../api/replies.ts";
import { loadAllAuthCredentials } from "../../data/credentials.ts";
import { getDeviceName } from "../../data/deviceIdentity.ts";
import {
  BackendPinSessionUnavailableError,
  isAccountValidationFailure,
  renewBackendPinSessionFromLocalWorkspace,
  resolveBackendPinSessionDeviceId,
} from "../../data/signIn/backendPinSession.ts";
import { findUnansweredSignIn, notePinSignIn, type PinSignIn } from "../../data/signIn/sessionAccess.ts";
import { BackendDeviceRevokedError } from "../../rules/revocation.ts";
import { ignoreUnlessRevoked } from "./deviceRevocation.ts";
import { reviewSession } from "./sessionReview.ts";
import { refreshUsersAndCredentials } from "./workspaceRefresh.ts";

const TOO_MANY_REQUESTS = 429;

/** Proves the employee to the server in the background. Online orders, terminals and administration wait for it. */
export function openServerSession(signIn: PinSignIn): void {
  notePinSignIn(signIn);
  const renewal = beginCurrentBackendSessionRenewal(requestServerSession(signIn));
  renewal.catch((error: unknown) => {
    if (!isAnswer(error)) notePinSignIn(signIn, "unanswered");
  });
  void renewal.then(({ accessToken }) => renewDeviceSessionIfNeeded({ accessToken }), ignoreUnlessRevoked);
  void checkPinIfRefused(renewal, signIn).catch(() => undefined);
}

/** For whoever has just heard from the server: the employee would otherwise have to enter his PIN again. */
export function repeatUnansweredSignIn(): void {
  const session = getCurrentLocalSession();
  const signIn = session && findUnansweredSignIn(session);
  if (signIn && !getCurrentBackendSession()) openServerSession(signIn);
}

async function requestServerSession({ workspace, session, pin }: PinSignIn): Promise<BackendSession> {
  const authCredentials = await loadAllAuthCredentials(await getLocalDatabase());
  const device = {
    id: resolveBackendPinSessionDeviceId(workspace.device),
    branchId: resolveWorkspaceBranchId(workspace),
    name: workspace.device?.name.trim() || (await getDeviceName()),
    platform: workspace.device?.platform ?? (getTolmarDesktop() ? "windows" : "web"),
  };
  return renewBackendPinSessionFromLocalWorkspace({
    apiBaseUrl: getDarvoApiBaseUrl(),
    localSession: session,
    device,
    pin,
    workspace,
    authCredentials,
  });
}

/** A gateway's error, or a server that is too busy, says nothing of the employee. */
function isAnswer(error: unknown): boolean {
  if (error instanceof BackendDeviceRevokedError || error instanceof BackendPinSessionUnavailableError) {
    return true;
  }
  if (!(error instanceof BackendApiError)) return false;
  return error.status < SERVER_ERROR && error.status !== TOO_MANY_REQUESTS;
}

/** The server refuses an old PIN as it does an account that it doesn't know: its credential tells them apart. */
async function checkPinIfRefused(renewal: Promise<BackendSession>, signIn: PinSignIn) {
  const refused = await renewal.then((opened) => !hasAdminApiRole(opened), isAccountValidationFailure);
  if (!refused) return;
  notePinSignIn(signIn, "refused");
  // A pull may have brought the new credential ahead of the refusal.
  await reviewSession();
  await refreshUsersAndCredentials(signIn.session.organizationId);
}
