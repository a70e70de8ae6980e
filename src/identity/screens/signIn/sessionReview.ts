import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { waitForSessionHolds } from "../../data/sessionHolds.ts";
import { findAccessLoss } from "../../data/signIn/sessionAccess.ts";
import { lockToPinScreen } from "../pinScreenNavigation.ts";

/**
 * Signs out an employee who, by what the device now holds, may no longer work as he signed in.
 * It erases nothing, and lets a payment under way finish.
 */
export async function reviewSession(): Promise<void> {
  const session = getCurrentLocalSession();
  const loss = session && (await findAccessLoss(session));
  if (!loss) return;
  await waitForSessionHolds();
  // A colleague may have signed in meanwhile.
  if (getCurrentLocalSession() !== session) return;
  lockToPinScreen();
  void showAlert("Sesión cerrada", loss);
}
