/*
 * Obtains a server session for the signed-in employee from his PIN, and finds another way when the
 * server doesn't recognize the account. The admin entry point prepares the database, describes the
 * device and checks the PIN against the employee's own credentials, which decides whether a
 * fallback is permitted. The renewal then asks the server first; on an account failure it either
 * imports the local workspace or takes up the stored device token, depending on the role. Nothing
 * here saves the resulting session.
 */
import { errorMessage } from "#src/lib/errorMessage.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
import { openDarvoDatabase } from "#src/store/database/openDatabase.ts";
import { migrateLocalDatabase } from "#src/store/migration/migrate.ts";
import type { LocalAuthCredential } from "#src/store/rules/credentialRecord.ts";
import { isAdminRole } from "#src/store/rules/roles.ts";
import type { BackendSession, LocalSession } from "#src/store/rules/sessions.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { loadDeviceSessionToken } from "#src/store/session/deviceToken.ts";
import { requireCurrentLocalSession } from "#src/store/session/localSession.ts";
import { createBackendPinSession } from "../../api/account/pinSessions.ts";
import { type ImportingDevice, importLocalWorkspaceWithBackend } from "../../api/account/workspaceLinks.ts";
import { BackendDeviceRevokedError, DEVICE_REVOKED_CODE } from "../../rules/revocation.ts";
import { createDeviceLinkSnapshot } from "../../rules/setup/deviceLinkSnapshot.ts";
import { findPinCredential } from "../../rules/signIn/pinLookup.ts";
import { loadAllAuthCredentials } from "../credentials.ts";
import { TABLET_DEVICE_NAME } from "../deviceIdentity.ts";

/**
 * Thrown when the server doesn't know a staff member's account and no device token is stored. Its
 * message tells him that he can keep working.
 */
export class BackendPinSessionUnavailableError extends Error {
  override readonly name = "BackendPinSessionUnavailableError";

  constructor() {
    super("No pudimos conectar tu sesión en este momento. Puedes seguir trabajando con normalidad.");
  }
}

type RenewalRequest = {
  apiBaseUrl: string;
  localSession: LocalSession;
  device: ImportingDevice;
  pin: string;
  workspace: Workspace;
  /**
   * The credentials of the whole restaurant, not just the employee's: the import needs them for
   * the snapshot.
   */
  authCredentials: readonly LocalAuthCredential[];
  /** False for a PIN that this device could not confirm: the server's refusal of it is then final. */
  allowFallback?: boolean;
  createPinSession?: typeof createBackendPinSession;
  importWorkspace?: typeof importLocalWorkspaceWithBackend;
  loadDeviceToken?: typeof loadDeviceSessionToken;
};

/**
 * A missing, empty or blank id becomes the fixed one, which is why this tests for a falsy value
 * after trimming: "  " gives "local-device", and " a1 " gives "a1".
 */
export function resolveBackendPinSessionDeviceId(device: { id?: string } | null | undefined): string {
  return device?.id?.trim() || "local-device";
}

/**
 * A server session for the signed-in employee, which the caller stores. When the server doesn't know
 * the account, staff go on with the device's token and an administrator uploads the restaurant.
 */
export async function renewBackendPinSessionFromLocalWorkspace(
  request: RenewalRequest,
): Promise<BackendSession> {
  // Fallback is on unless the caller turns it off, so a caller that hasn't confirmed the PIN
  // locally must pass false.
  const { apiBaseUrl, localSession, device, pin, allowFallback = true } = request;
  const { createPinSession = createBackendPinSession } = request;
  const { organizationId, userId, role } = localSession;
  try {
    const { session } = await createPinSession({
      apiBaseUrl,
      organizationId,
      userId,
      deviceId: device.id,
      pin,
    });
    return withRole(session, localSession);
  } catch (error) {
    // This must come before the account check: a revocation sent with status 400 would otherwise
    // count as an unknown account and lead to an import or to the device token.
    if (error instanceof BackendApiError && error.code === DEVICE_REVOKED_CODE) {
      throw new BackendDeviceRevokedError(error.message);
    }
    // The original error is rethrown as it came, so callers can still read its status and code.
    if (!allowFallback || !isAccountValidationFailure(error)) throw error;
    return isAdminRole(role) ? sessionFromImport(request) : sessionFromDeviceToken(request);
  }
}

/** The PIN step of the online administration screens. */
export async function renewAdminApiSessionWithPin({
  pin,
  workspace,
  apiBaseUrl = getDarvoApiBaseUrl(),
  localSession = requireCurrentLocalSession(),
  openDatabase = openDarvoDatabase,
  migrate = migrateLocalDatabase,
  loadCredentials = loadAllAuthCredentials,
  renew = renewBackendPinSessionFromLocalWorkspace,
}: {
  pin: string;
  workspace: Workspace;
  apiBaseUrl?: string;
  localSession?: LocalSession;
  openDatabase?: typeof openDarvoDatabase;
  migrate?: typeof migrateLocalDatabase;
  loadCredentials?: typeof loadAllAuthCredentials;
  renew?: typeof renewBackendPinSessionFromLocalWorkspace;
}): Promise<BackendSession> {
  const db = await openDatabase();
  // Credentials are read from tables that the migration may have yet to create or change.
  await migrate(db);
  const authCredentials = await loadCredentials(db);
  // Only the employee's own credentials may confirm the PIN. With the full list, a colleague's PIN
  // would match and open the fallback.
  const ownCredentials = authCredentials.filter(({ userId }) => userId === localSession.userId);
  const device = {
    id: resolveBackendPinSessionDeviceId(workspace.device),
    branchId: workspace.device?.branchId ?? localSession.branchId,
    name: workspace.device?.name?.trim() || TABLET_DEVICE_NAME,
    platform: workspace.device?.platform ?? "unknown",
  };
  // The server refuses a mistyped PIN as it does an unknown account, and a typo must not upload the restaurant.
  const allowFallback = findPinCredential(pin, ownCredentials) !== null;
  return renew({ apiBaseUrl, localSession, device, pin, workspace, authCredentials, allowFallback });
}

/**
 * Recognizes an unknown account by the message, by the error code or by status 400. A 401 with
 * "Correo o PIN incorrecto" counts because of its text, while a 429 with another text and code
 * doesn't.
 */
export function isAccountValidationFailure(error: unknown): boolean {
  if (errorMessage(error, "").includes("Correo o PIN incorrecto")) return true;
  return (
    error instanceof BackendApiError && (error.code === "ACCOUNT_VALIDATION_ERROR" || error.status === 400)
  );
}

/**
 * The token belongs to the device and not to a person, so the employee's role is not added to the
 * session.
 */
async function sessionFromDeviceToken({ loadDeviceToken = loadDeviceSessionToken }: RenewalRequest) {
  const token = await loadDeviceToken();
  if (!token) throw new BackendPinSessionUnavailableError();
  return { ...token, tokenType: "Bearer" } satisfies BackendSession;
}

/**
 * Uploads the workspace in the name of the signed-in employee, whose PIN goes along as the
 * actor's, and uses the session that comes back with the reply.
 */
async function sessionFromImport(request: RenewalRequest): Promise<BackendSession> {
  const {
    apiBaseUrl,
    localSession,
    device,
    pin,
    importWorkspace = importLocalWorkspaceWithBackend,
  } = request;
  // The credentials are passed only as a source of emails. The list meant for PIN credentials
  // stays empty, which keeps PIN hashes out of the upload.
  const snapshot = createDeviceLinkSnapshot({
    workspace: request.workspace,
    targetUserId: localSession.userId,
    authCredentials: [],
    emailCredentials: request.authCredentials,
  });
  const reply = await importWorkspace({
    apiBaseUrl,
    actorUserId: localSession.userId,
    actorPin: pin,
    device,
    snapshot,
  });
  return withRole(reply.session, localSession);
}

/**
 * A role sent by the server wins, and the local one only fills a gap.
 */
function withRole(session: BackendSession, localSession: LocalSession): BackendSession {
  return { ...session, userRole: session.userRole ?? localSession.role };
}
