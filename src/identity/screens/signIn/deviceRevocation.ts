import { router } from "#src/ui/navigation/router.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { wipeRevokedDevice } from "../../data/deviceWipe.ts";
import {
  BackendDeviceRevokedError,
  DEVICE_REVOKED_MESSAGE,
  DEVICE_REVOKED_TITLE,
} from "../../rules/revocation.ts";

let handling = false;

/** Wipes the device and says so. Background steps that meet the same revocation share one alert. */
export async function handleDeviceRevoked(message = DEVICE_REVOKED_MESSAGE): Promise<void> {
  if (handling) return;
  handling = true;
  await wipeRevokedDevice();
  void showAlert(DEVICE_REVOKED_TITLE, message, [{ text: "Vincular de nuevo" }]).then(() => {
    router.reset("/device-claim");
    handling = false;
  });
}

/** For background work, whose other failures leave the employee working offline. */
export async function ignoreUnlessRevoked(error: unknown): Promise<void> {
  if (error instanceof BackendDeviceRevokedError) await handleDeviceRevoked(error.message);
}
