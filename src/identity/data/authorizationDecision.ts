/*
 * Decides whose authority covers a sensitive action: the signed-in employee's or that of someone
 * who enters a PIN. Either way a current local session is required first. The PIN lookup is passed
 * in by the caller, and the role it finds is checked again here.
 */
import type { LocalSession } from "#src/store/rules/sessions.ts";
import { requireCurrentLocalSession } from "#src/store/session/localSession.ts";
import {
  AuthorizationPinRequiredError,
  type AuthorizationRequest,
  type PinnedAuthorizer,
} from "../rules/authorization.ts";
import {
  assertSensitiveActionAuthorized,
  canAuthorizeSensitiveAction,
  type SensitiveActionRequest,
} from "../rules/sensitiveActions.ts";

type DecisionRequest = AuthorizationRequest & {
  findPinnedAuthorizer: (pin: string, request: SensitiveActionRequest) => Promise<PinnedAuthorizer>;
};

/** A given PIN always wins, even when the signed-in employee's role would suffice. */
export async function resolveCurrentOrPinnedAuthorization(
  request: DecisionRequest,
): Promise<LocalSession | PinnedAuthorizer> {
  const session = requireCurrentLocalSession();
  // A PIN of blanks only counts as none given.
  const pin = request.authorizationPin?.trim();
  if (pin) return authorizeWithPin(pin, request);
  if (canAuthorizeSensitiveAction(session.role, request)) return session;
  // A distinct error class lets callers tell a missing PIN from a refusal and ask for one.
  throw new AuthorizationPinRequiredError();
}

export async function resolveRequiredPinnedAuthorization(
  request: DecisionRequest,
): Promise<PinnedAuthorizer> {
  requireCurrentLocalSession();
  const pin = request.authorizationPin?.trim();
  if (!pin) throw new Error("Captura el PIN del administrador o propietario que autoriza esta acción.");
  return authorizeWithPin(pin, request);
}

/**
 * Knowing a valid PIN is not enough: its owner's role must also cover this action and amount.
 */
async function authorizeWithPin(pin: string, { action, amount, findPinnedAuthorizer }: DecisionRequest) {
  const authorizer = await findPinnedAuthorizer(pin, { action, amount });
  assertSensitiveActionAuthorized(authorizer.role, { action, amount });
  return authorizer;
}
