import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { verifyPinSecret } from "../../rules/signIn/pinHash.ts";
import { loadAllAuthCredentials } from "../credentials.ts";
import { loadLocalSessionForUser } from "./pinSignIn.ts";

const ACCESS_REVOKED_MESSAGE =
  "Tu acceso a esta sucursal fue revocado. Pide al propietario que te reactive o vuelve a vincular el dispositivo.";
const ROLE_CHANGED_MESSAGE = "Tu rol cambió. Ingresa tu PIN de nuevo.";
const BRANCH_CHANGED_MESSAGE = "Este dispositivo cambió de sucursal. Ingresa tu PIN de nuevo.";
export const PIN_LOST_MESSAGE =
  "Tu PIN cambió o ya no está activo. Entra con tu PIN nuevo, o pídelo al administrador.";

export type PinSignIn = { workspace: Workspace; session: LocalSession; pin: string };

/** What the server has said of the PIN, if only that it can't say now. */
type Verdict = "refused" | "unanswered";

/** How each session was opened. An entry is gone as soon as its employee signs out. */
const pinSignIns = new WeakMap<LocalSession, PinSignIn & { verdict?: Verdict }>();

export function notePinSignIn(signIn: PinSignIn, verdict?: Verdict): void {
  pinSignIns.set(signIn.session, { ...signIn, verdict });
}

export function findUnansweredSignIn(session: LocalSession): PinSignIn | null {
  const signIn = pinSignIns.get(session);
  return signIn?.verdict === "unanswered" ? signIn : null;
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
  const signIn = pinSignIns.get(session);
  if (!signIn) return false;
  const credentials = await loadAllAuthCredentials(await getLocalDatabase());
  const own = credentials.filter(({ userId }) => userId === session.userId);
  const hasChosenAnother = signIn.verdict !== "refused" && own.some(({ mustChange }) => !mustChange);
  return !hasChosenAnother && !own.some((credential) => verifyPinSecret(signIn.pin, credential));
}
