import type { LocalSession } from "#src/store/rules/sessions.ts";
import type { SensitiveActionRequest } from "./sensitiveActions.ts";

export type AuthorizationRequest = SensitiveActionRequest & {
  /** Surrounding white space is ignored, and an empty PIN counts as none. */
  authorizationPin?: string | null;
};

/** The employee who typed his PIN to authorize an action for whoever is signed in. */
export type PinnedAuthorizer = LocalSession & { authorizedAction: SensitiveActionRequest["action"] };

/** The signal that the screen must ask for a manager's PIN and replay the operation with it. */
export class AuthorizationPinRequiredError extends Error {
  constructor() {
    super("Captura PIN de gerente, administrador o propietario para autorizar esta acción.");
    this.name = "AuthorizationPinRequiredError";
  }
}

/** The input of a write that someone must answer for. */
export interface Authorized {
  authorizedByUserId: string;
}
