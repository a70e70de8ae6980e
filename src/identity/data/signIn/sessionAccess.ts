import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import { verifyPinSecret } from "../../rules/signIn/pinHash.ts";
import { loadAllAuthCredentials } from "../credentials.ts";
import { loadLocalSessionForUser } from "./pinSignIn.ts";

const ACCESS_REVOKED_MESSAGE =
  "Tu acceso a esta sucursal fue revocado. Pide al propietario que te reactive o vuelve a vincular el dispositivo.";
const ROLE_CHANGED_MESSAGE = "Tu rol cambió. Ingresa tu PIN de nuevo.";
const BRANCH_CHANGED_MESSAGE = "Este dispositivo cambió de sucursal. Ingresa tu PIN de nuevo.";
export const PIN_LOST_MESSAGE =
  "Tu PIN cambió o ya no está activo. Entra con tu PIN nuevo, o pídelo al administrador.";

const typedPins = new WeakMap<LocalSession, { pin: string; refused: boolean }>();

/** Ties the session to the PIN that opened it. `refused` is the server's verdict on that PIN. */
export function noteTypedPin(session: LocalSession, pin: string, { refused = false } = {}): void {
  typedPins.set(session, { pin, refused });
}

/** Why the employee may not go on in this session; null while a sign-in would give him the same one. */
export async function findAccessLoss(session: LocalSession): Promise<string | null> {
  const lookup = await loadLocalSessionForUser(session.userId);
  if (lookup.status === "missing") return ACCESS_REVOKED_MESSAGE;
  if (lookup.status === "unauthorized") return lookup.message;
  if (lookup.session.role !== session.role) return ROLE_CHANGED_MESSAGE;
  if (lookup.session.branchId !== session.branchId) return BRANCH_CHANGED_MESSAGE;
  return (await hasLostPin(session)) ? PIN_LOST_MESSAGE : null;
}

/**
 * A reset leaves a temporary PIN. Any other new PIN is the employee's own choice, made here or on another
 * device, and ends a session only when the server has refused the PIN that opened it.
 */
async function hasLostPin(session: LocalSession): Promise<boolean> {
  const typed = typedPins.get(session);
  if (!typed) return false;
  const credentials = await loadAllAuthCredentials(await getLocalDatabase());
  const own = credentials.filter(({ userId }) => userId === session.userId);
  const hasChosenAnother = !typed.refused && own.some(({ mustChange }) => !mustChange);
  return !hasChosenAnother && !own.some((credential) => verifyPinSecret(typed.pin, credential));
}
