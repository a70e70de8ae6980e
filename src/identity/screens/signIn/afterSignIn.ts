import { requestPostLoginBluetoothSetup } from "#src/printing/screens/bluetooth/postLoginBluetoothSetup.ts";
import { hasAdminApiRole } from "#src/store/api/adminApi.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getTolmarDesktop } from "#src/store/desktop/bridge.ts";
import type { BackendSession, LocalSession } from "#src/store/rules/sessions.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { beginCurrentBackendSessionRenewal } from "#src/store/session/backendSession.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { router } from "#src/ui/navigation/router.ts";
import { renewDeviceSessionIfNeeded } from "../../api/deviceSession.ts";
import { loadAllAuthCredentials } from "../../data/credentials.ts";
import { getDeviceName } from "../../data/deviceIdentity.ts";
import {
  isAccountValidationFailure,
  renewBackendPinSessionFromLocalWorkspace,
  resolveBackendPinSessionDeviceId,
} from "../../data/signIn/backendPinSession.ts";
import { noteTypedPin } from "../../data/signIn/sessionAccess.ts";
import { deviceBranchIdOf } from "../../rules/signIn/pinScreen.ts";
import { refreshUsersAndCredentials } from "./credentialRefresh.ts";
import { ignoreUnlessRevoked } from "./deviceRevocation.ts";
import { resolvePostLoginRoute } from "./postLoginRoute.ts";
import { reviewSession } from "./sessionReview.ts";
import { verifyWorkspaceAccess } from "./workspaceCheck.ts";

type SignIn = { workspace: Workspace; session: LocalSession; returnTo?: string };

/** Moves on at once: whatever needs the network runs in the background and never holds the employee up. */
export async function enterWithPin(signIn: SignIn & { pin: string; mustChange: boolean }): Promise<void> {
  const { session, pin, mustChange } = signIn;
  noteTypedPin(session, pin);

  void verifyWorkspaceAccess(session)
    .catch(ignoreUnlessRevoked)
    .then(() => mustChange || offerPrinterSetup(signIn));

  const renewal = beginCurrentBackendSessionRenewal(openBackendSession(signIn, pin));
  void renewal.then(({ accessToken }) => renewDeviceSessionIfNeeded({ accessToken }), ignoreUnlessRevoked);
  void checkPinIfRefused(renewal, session, pin).catch(() => undefined);

  if (mustChange) router.replace("/change-pin");
  else await goToFirstScreen(signIn);
}

/** Without a PIN there is nothing to prove the employee to the server with. */
export async function enterWithBiometrics(signIn: SignIn): Promise<void> {
  offerPrinterSetup(signIn);
  await goToFirstScreen(signIn);
}

async function openBackendSession({ workspace, session }: SignIn, pin: string): Promise<BackendSession> {
  const authCredentials = await loadAllAuthCredentials(await getLocalDatabase());
  const device = {
    id: resolveBackendPinSessionDeviceId(workspace.device),
    branchId: deviceBranchIdOf(workspace),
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

/** The server refuses an old PIN as it does an account that it doesn't know: its credential tells them apart. */
async function checkPinIfRefused(renewal: Promise<BackendSession>, session: LocalSession, pin: string) {
  const refused = await renewal.then((opened) => !hasAdminApiRole(opened), isAccountValidationFailure);
  if (!refused) return;
  noteTypedPin(session, pin, { refused });
  // A pull may have brought the new credential ahead of the refusal.
  await reviewSession();
  await refreshUsersAndCredentials();
}

function offerPrinterSetup(signIn: SignIn): void {
  const { userId, role } = signIn.session;
  requestPostLoginBluetoothSetup({ userId, role, branchId: workingBranchId(signIn) });
}

async function goToFirstScreen(signIn: SignIn): Promise<void> {
  const { session, returnTo } = signIn;
  const route = await resolvePostLoginRoute(session.role, workingBranchId(signIn), session.userId, returnTo);
  // The background check may already have signed him out.
  if (getCurrentLocalSession()) router.replace(route);
}

function workingBranchId({ session, workspace }: SignIn): string | null {
  return session.branchId || deviceBranchIdOf(workspace);
}
