import type { UserRole } from "./roles.ts";

/** The employee signed in with a PIN; `branchId` is the device's branch. */
export interface LocalSession {
  userId: string;
  organizationId: string;
  displayName: string;
  role: UserRole;
  branchId: string;
}

/** The session with the back-office server. Only one obtained with a PIN carries `userRole`. */
export interface BackendSession {
  accessToken: string;
  tokenType: "Bearer";
  expiresAt: string;
  userRole?: string;
}

/** The paired device's own token, which outlives every employee's session. */
export interface DeviceSessionToken {
  accessToken: string;
  expiresAt: string;
}

/** Opens a screen's PIN prompt and resolves with a session that carries the employee's role. */
export type PinSessionProvider = () => Promise<BackendSession>;

/** The value of the `authorization` header. */
export function authorizationOf(session: { tokenType: string; accessToken: string }): string {
  return `${session.tokenType} ${session.accessToken}`;
}
