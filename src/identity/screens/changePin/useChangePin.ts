/*
 * Checks the two typed PINs, changes the PIN on the server, then stores it on the device and opens
 * the tab where the employee's role starts. `save` makes the checks and picks the employee and his
 * backend session before any waiting; `change` then works with exactly those two. The server goes
 * first, so a refusal there leaves the PIN on the device as it was.
 */
import { useRef, useState } from "react";
import { hasAdminApiRole } from "#src/store/api/adminApi.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { isValidPin, normalizePinInput, PIN_LENGTH_LABEL } from "#src/store/rules/pin.ts";
import type { BackendSession, LocalSession } from "#src/store/rules/sessions.ts";
import { getCurrentBackendSession, setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { clearLocalWorkspaceStateCache } from "#src/store/workspace/workspaceState.ts";
import { dismissKeyboard } from "#src/ui/dismissKeyboard.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { router } from "#src/ui/navigation/router.ts";
import { changeBackendPin } from "../../api/account/pinSessions.ts";
import { storeChangedPin } from "../../data/credentials.ts";
import { getDefaultTabRouteForRole } from "../../rules/roleAccess.ts";
import { goToPinScreen } from "../pinScreenNavigation.ts";

export function useChangePin() {
  const saving = useAction();
  const [fields, setFields] = useState({ pin: "", confirmation: "" });
  // Remembers the session that a change has installed. If storing on the device then fails, the
  // next try still recognizes that session as the employee's own, even where `hasAdminApiRole`
  // would refuse it.
  const installedSession = useRef<BackendSession | null>(null);
  const { pin, confirmation } = fields;

  /** The pairing session and the device's token speak for someone else, whose PIN they would change. */
  function ownBackendSession(): BackendSession | null {
    const session = getCurrentBackendSession();
    // With no session at all both sides of the comparison are null and it counts as own; the token
    // check on the next line still turns that into null.
    const isOwn = session === installedSession.current || hasAdminApiRole(session);
    return isOwn && session?.accessToken ? session : null;
  }

  async function change(employee: LocalSession, { accessToken }: BackendSession): Promise<void> {
    dismissKeyboard();
    const session = await changeBackendPin({ apiBaseUrl: getDarvoApiBaseUrl(), accessToken, newPin: pin });
    // An auto-lock while the server was answering must not hand his session to the next employee.
    const stillSignedIn = getCurrentLocalSession() === employee;
    // An answer without a session leaves the current one in place.
    if (session && stillSignedIn) {
      installedSession.current = session;
      setCurrentBackendSession(session);
    }
    // Runs even if the employee was signed out meanwhile: the server has already taken the new
    // PIN, and the device would otherwise keep the old one.
    await storeChangedPin(await getLocalDatabase(), employee, pin);
    clearLocalWorkspaceStateCache();
    // Navigating for somebody who has left would pull the next employee off his screen.
    if (stillSignedIn) router.replace(getDefaultTabRouteForRole(employee.role));
  }

  async function save(): Promise<void> {
    // Validity is checked before equality, so two equal but incomplete PINs get the message about
    // the length.
    if (!isValidPin(pin)) return saving.setError(`Elige un PIN de ${PIN_LENGTH_LABEL}.`);
    if (confirmation !== pin) return saving.setError("La confirmación del PIN no coincide.");
    const employee = getCurrentLocalSession();
    if (!employee) return goToPinScreen();
    const session = ownBackendSession();
    if (!session) return saving.setError("Conectando con el servidor. Espera un momento e intenta de nuevo.");
    await saving.run(() => change(employee, session), { fallbackError: "No se pudo cambiar el PIN." });
  }

  return {
    ...fields,
    error: saving.error,
    saving: saving.busy,
    canSave: isValidPin(pin) && isValidPin(confirmation) && !saving.busy,
    // Both fields are normalized the same way before they are stored, so `save` can compare them
    // as plain strings.
    type(field: keyof typeof fields, text: string): void {
      setFields((last) => ({ ...last, [field]: normalizePinInput(text) }));
      saving.setError(null);
    },
    save,
  };
}
