import { nowIso } from "#src/lib/dates.ts";
import { withFetchTimeout } from "#src/lib/fetchTimeout.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { type PinAttemptResult, verifyLocalPinAttempt } from "../../data/signIn/pinSignIn.ts";
import { reactivateExpiredCredential } from "./credentialReactivation.ts";
import { ignoreUnlessRevoked } from "./deviceRevocation.ts";
import { refreshUsersAndCredentials } from "./workspaceRefresh.ts";

/** The keypad is dead meanwhile. A slower refresh goes on by itself, and serves the next attempt. */
const REFRESH_WAIT_MS = 5000;

/** A wrong PIN counts once, and only after the device has had the chance to learn it from the server. */
export async function attemptSignIn(workspace: Workspace, pin: string): Promise<PinAttemptResult> {
  const { id: organizationId } = workspace.organization;
  const verify = (registerFailures: boolean) =>
    verifyLocalPinAttempt(pin, organizationId, nowIso(), { registerFailures });

  const uncounted = await verify(false);
  if (uncounted.status === "valid" || uncounted.status === "locked") return uncounted;

  try {
    await withFetchTimeout(() => refreshUsersAndCredentials(organizationId), REFRESH_WAIT_MS);
  } catch (error) {
    // A stored revocation only blocks. The wipe takes a right PIN, and the server saying so again.
    if (uncounted.status === "unauthorized" && uncounted.isDeviceRevoked) {
      await ignoreUnlessRevoked(error);
      return uncounted;
    }
  }
  const result = await verify(true);
  if (result.status !== "unauthorized" || !result.expiredCredentialUserId) return result;

  const { reactivated, message } = await reactivateExpiredCredential(
    workspace,
    result.expiredCredentialUserId,
    pin,
  );
  if (reactivated) return verify(true);
  return message ? { status: "unauthorized", message } : result;
}
