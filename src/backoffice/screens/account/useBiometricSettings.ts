/*
 * Loads the device's biometric availability and the organization's stored setting, and turns them
 * into the text, flags and toggle of a settings screen. The toggle clears the setting when it is
 * on. When it is off, the device check and the biometric prompt must both pass before anything is
 * saved. A reload follows, since what the screen shows is derived from the loaded data.
 */
import {
  loadDeviceBiometricAvailability,
  promptBiometricAuthentication,
} from "#src/identity/data/signIn/biometricSensor.ts";
import {
  clearLocalBiometricSetting,
  loadLocalBiometricSetting,
  saveLocalBiometricSetting,
} from "#src/identity/data/signIn/biometricSetting.ts";
import {
  BIOMETRIC_FAILURE_MESSAGE,
  describeBiometricUnavailability,
  isBiometricCancellation,
  NO_BIOMETRICS,
  resolveBiometricSettingsCopy,
} from "#src/identity/rules/signIn/biometrics.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";

export type BiometricSettings = ReturnType<typeof useBiometricSettings>;

export function useBiometricSettings(workspace: Workspace | null) {
  const organizationId = workspace?.organization.id;
  const session = getCurrentLocalSession();
  // Without an organization the loader is null, so there is nothing to read and the setting counts
  // as off.
  const { state, data, reload } = useLoad(
    organizationId ? () => loadState(organizationId) : null,
    [organizationId],
    {
      fallbackError: "No se pudo cargar la configuración de biometría.",
    },
  );
  const action = useAction();

  const loading = workspace !== null && state.status === "loading";
  const enabled = data?.setting?.enabled ?? false;
  const copy = resolveBiometricSettingsCopy({
    ...(data?.availability ?? NO_BIOMETRICS),
    enabled,
    userDisplayName: data?.setting?.userDisplayName ?? session?.displayName,
  });

  async function toggle(): Promise<void> {
    if (!organizationId || !session) return;
    // Turning it off asks for no biometric proof, so it also works on a device whose sensor is no
    // longer available.
    if (enabled) await clearLocalBiometricSetting(await getLocalDatabase(), organizationId);
    else await enable(organizationId, session.userId);
    await reload();
  }

  return {
    copy,
    enabled,
    loading,
    saving: action.busy,
    error: action.error ?? (state.status === "error" ? state.error : null),
    organizationName: workspace?.organization.name ?? "Restaurante local",
    canToggle: !loading && workspace !== null && session !== null && (enabled || copy.canEnable),
    toggle: () => action.run(toggle, { fallbackError: "No se pudo actualizar la biometría." }),
  };
}

async function loadState(organizationId: string) {
  // A failed availability check counts as no biometrics instead of failing the load, so a stored
  // setting still shows and can be turned off. A failed database read does fail the load.
  const [availability, setting] = await Promise.all([
    loadDeviceBiometricAvailability().catch(() => NO_BIOMETRICS),
    loadLocalBiometricSetting(await getLocalDatabase(), organizationId),
  ]);
  return { availability, setting };
}

async function enable(organizationId: string, userId: string): Promise<void> {
  // Availability is read again here because it may have changed since the screen loaded. This time
  // a failure is not swallowed: it reaches the action's error.
  const obstacle = describeBiometricUnavailability(await loadDeviceBiometricAvailability());
  if (obstacle) throw new Error(obstacle);

  const answer = await promptBiometricAuthentication();
  if (answer.success) {
    await saveLocalBiometricSetting(await getLocalDatabase(), { organizationId, userId, enabled: true });
  } else if (!isBiometricCancellation(answer.error)) {
    // A cancelled prompt ends without an error and saves nothing, so the setting stays off.
    throw new Error(answer.message || BIOMETRIC_FAILURE_MESSAGE);
  }
}
