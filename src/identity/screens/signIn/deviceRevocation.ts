import { router } from "#src/ui/navigation/router.ts";
import { dialogQueue, showAlert } from "#src/ui/overlays/dialogs.ts";
import { wipeRevokedDevice } from "../../data/deviceWipe.ts";
import { BackendDeviceRevokedError, DEVICE_REVOKED_MESSAGE } from "../../rules/revocation.ts";

let handling = false;

/** Wipes the device and says so. Background steps that meet the same revocation share one alert. */
export async function handleDeviceRevoked(message = DEVICE_REVOKED_MESSAGE): Promise<void> {
  if (handling) return;
  handling = true;
  await wipeRevokedDevice();
  // Sync may have met the revocation first, and its notice would stand in front of this one.
  for (const dialog of dialogQueue.get()) dialog.answer(null);
  void showAlert("Dispositivo desvinculado", message, [{ text: "Vincular de nuevo" }]).then(() => {
    router.reset("/device-claim");
    handling = false;
  });
}

/** For background work, whose other failures leave the employee working offline. */
export async function ignoreUnlessRevoked(error: unknown): Promise<void> {
  if (error instanceof BackendDeviceRevokedError) await handleDeviceRevoked(error.message);
}
