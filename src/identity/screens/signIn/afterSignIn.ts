import { requestPostLoginBluetoothSetup } from "#src/printing/screens/bluetooth/postLoginBluetoothSetup.ts";
import { printWaitingTickets } from "#src/printing/screens/printWaitingTickets.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { router } from "#src/ui/navigation/router.ts";
import { ignoreUnlessRevoked } from "./deviceRevocation.ts";
import { resolvePostLoginRoute } from "./postLoginRoute.ts";
import { openServerSession } from "./serverSession.ts";
import { verifyWorkspaceAccess } from "./workspaceRefresh.ts";

type SignIn = { workspace: Workspace; session: LocalSession; returnTo?: string };

/** Moves on at once: whatever needs the network runs in the background and never holds the employee up. */
export async function enterWithPin(signIn: SignIn & { pin: string; mustChange: boolean }): Promise<void> {
  const { workspace, session, pin, mustChange } = signIn;
  void printWaitingTickets();

  void verifyWorkspaceAccess(session.organizationId)
    .catch(ignoreUnlessRevoked)
    .then(() => mustChange || offerPrinterSetup(signIn));

  openServerSession({ workspace, session, pin });

  if (mustChange) router.replace("/change-pin");
  else await goToFirstScreen(signIn);
}

/** Without a PIN there is nothing to prove the employee to the server with. */
export async function enterWithBiometrics(signIn: SignIn): Promise<void> {
  void printWaitingTickets();
  offerPrinterSetup(signIn);
  await goToFirstScreen(signIn);
}

function offerPrinterSetup({ session: { userId, role, branchId } }: SignIn): void {
  requestPostLoginBluetoothSetup({ userId, role, branchId });
}

/** The session knows the device's branch, which may have changed while the PIN screen was open. */
async function goToFirstScreen({ session, returnTo }: SignIn): Promise<void> {
  const route = await resolvePostLoginRoute(session.role, session.branchId, session.userId, returnTo);
  // The background check may already have signed him out.
  if (getCurrentLocalSession()) router.replace(route);
}
