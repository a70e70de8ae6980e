/*
 * Starts two independent jobs when the screen opens or the organization changes. `prepare` reads
 * the local lock and the biometric state, telling the caller of a lock through `onLocked` and of a
 * failure through `onError`. The refresh of users and credentials runs beside it without being
 * awaited, so a slow or failed network holds up neither.
 */
import { useEffect, useState } from "react";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { loadDeviceBiometricAvailability } from "../../data/signIn/biometricSensor.ts";
import { loadLocalBiometricSetting } from "../../data/signIn/biometricSetting.ts";
import { loadLocalPinAttemptStatus } from "../../data/signIn/pinSignIn.ts";
import { NO_BIOMETRICS } from "../../rules/signIn/biometrics.ts";
import { refreshUsersAndCredentials } from "./workspaceRefresh.ts";

interface Listeners {
  onLocked(lockedUntil: string): void;
  onError(message: string): void;
}

/** What the PIN screen finds out as it opens: a lock still running, newer PINs and the biometric sensor. */
export function useSignInPreparation(organizationId: string, { onLocked, onError }: Listeners) {
  // Until `prepare` has finished, and also if it fails, biometrics count as unavailable and
  // switched off.
  const [biometrics, setBiometrics] = useState({ ...NO_BIOMETRICS, settingEnabled: false });

  const prepare = useStableCallback(async (id: string) => {
    try {
      // A failing sensor check falls back to `NO_BIOMETRICS`, so it cannot hide the result of the
      // lock check.
      const [status, availability] = await Promise.all([
        loadLocalPinAttemptStatus(id),
        loadDeviceBiometricAvailability().catch(() => NO_BIOMETRICS),
      ]);
      // Reported before the setting is read, so a failure there cannot keep a running lock from
      // showing.
      if (!status.canAttempt) onLocked(status.lockedUntil);
      const setting = await loadLocalBiometricSetting(await getLocalDatabase(), id);
      // A device with no stored setting counts as switched off.
      setBiometrics({ ...availability, settingEnabled: setting?.enabled ?? false });
    } catch (error) {
      onError(errorMessage(error, "No se pudo revisar el bloqueo de PIN."));
    }
  });
  useEffect(() => {
    void prepare(organizationId);
    void refreshUsersAndCredentials(organizationId).catch(() => undefined);
  }, [prepare, organizationId]);

  return { biometrics };
}
