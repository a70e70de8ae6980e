/*
 * Signs in the one employee configured for biometrics once the device has confirmed him. The steps
 * run from cheap to intrusive: stored setting, sensor availability, system prompt, then the
 * employee's own right to a session. Each may end the login with a status of its own, and the
 * current session is set only after the last one succeeds.
 */
import { openDarvoDatabase } from "#src/store/database/openDatabase.ts";
import { migrateLocalDatabase } from "#src/store/migration/migrate.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import { setCurrentLocalSession } from "#src/store/session/localSession.ts";
import { describeBiometricUnavailability, isBiometricCancellation } from "../../rules/signIn/biometrics.ts";
import { loadDeviceBiometricAvailability, promptBiometricAuthentication } from "./biometricSensor.ts";
import { loadLocalBiometricSetting } from "./biometricSetting.ts";
import { loadLocalSessionForUser } from "./pinSignIn.ts";

/**
 * A cancellation carries no message, since the user chose it himself; the other refusals come with
 * a text to show.
 */
type BiometricLoginResult =
  | { status: "valid"; session: LocalSession }
  | { status: "cancelled" }
  | { status: "failed" | "unavailable" | "unauthorized"; message: string };

/** Signs the configured employee in. The PIN lock and his PIN credential play no part. */
export async function verifyLocalBiometricLogin(
  organizationId: string,
  {
    openDatabase = openDarvoDatabase,
    migrate = migrateLocalDatabase,
    loadSetting = loadLocalBiometricSetting,
    loadAvailability = loadDeviceBiometricAvailability,
    prompt = promptBiometricAuthentication,
    loadSession = loadLocalSessionForUser,
    setSession = setCurrentLocalSession,
  } = {},
): Promise<BiometricLoginResult> {
  const db = await openDatabase();
  await migrate(db);
  // Read before the sensor is touched, so a restaurant without the feature never brings up a
  // prompt.
  const setting = await loadSetting(db, organizationId);
  if (!setting?.enabled) return unavailable("La biometría no esta activada para este restaurante.");

  const obstacle = describeBiometricUnavailability(await loadAvailability());
  if (obstacle) return unavailable(obstacle);

  // The prompt confirms only that the device accepts the person. Who he is comes from the setting.
  const answer = await prompt();
  if (!answer.success) {
    return isBiometricCancellation(answer.error)
      ? { status: "cancelled" }
      : { status: "failed", message: answer.message };
  }

  // A successful prompt isn't enough: the employee may have been removed or have lost his access
  // to the branch since the setting was saved.
  const lookup = await loadSession(setting.userId);
  // The lookup's "missing" has no counterpart in the login result, so it is turned into
  // "unavailable".
  if (lookup.status === "missing") {
    return unavailable("El usuario configurado para biometría ya no esta disponible.");
  }
  // An unauthorized lookup is returned as it is and leaves the current session untouched.
  if (lookup.status === "valid") setSession(lookup.session);
  return lookup;
}

function unavailable(message: string): BiometricLoginResult {
  return { status: "unavailable", message };
}
