import { requestAccountDeletionWithBackend } from "#src/identity/api/account/accountProfile.ts";
import { wipeAllLocalData } from "#src/identity/data/deviceWipe.ts";
import {
  requireActiveLocalUserPin,
  requirePinnedLocalAuthorization,
} from "#src/identity/data/localAuthorization.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { waitForCurrentBackendSession } from "#src/store/session/backendSession.ts";

/** Any active employee's PIN will do. The server keeps the account. */
export async function eraseLocalRestaurant(pin: string): Promise<void> {
  await requireActiveLocalUserPin(await getLocalDatabase(), pin);
  await wipeAllLocalData();
}

/** Takes the owner's PIN. The device keeps its data unless the server accepts the request. */
export async function deleteAccount(pin: string, reason: string): Promise<void> {
  await requirePinnedLocalAuthorization(await getLocalDatabase(), {
    action: "account.delete",
    authorizationPin: pin,
  });
  const session = await waitForCurrentBackendSession();
  if (!session) {
    throw new Error("Vuelve a iniciar con PIN para confirmar tu identidad antes de eliminar la cuenta.");
  }
  await requestAccountDeletionWithBackend({
    apiBaseUrl: getDarvoApiBaseUrl(),
    accessToken: session.accessToken,
    reason: reason.trim(),
  });
  await wipeAllLocalData();
}
