// No screen leads here.

import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { LocalDatabase, LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import type { AuditActor, AuditEventDraft } from "../rules/audit/auditEvent.ts";
import type { Authorized } from "../rules/authorization.ts";
import { isPlaceholderEmail, placeholderEmail } from "../rules/placeholderEmail.ts";
import type { SensitiveActionRequest } from "../rules/sensitiveActions.ts";
import { createLocalAuthCredential } from "../rules/signIn/credentials.ts";
import { actorFields, insertAuditEvent, requireAuthorizedActor } from "./audit.ts";
import { loadAllAuthCredentials, replaceUserCredential } from "./credentials.ts";
import { requireLocalWorkspace } from "./localRestaurant.ts";
import { replaceUserAccess, resolveUserAccess } from "./userAccess.ts";

/**
 * The e-mail is optional, and one made only of spaces counts as none.
 */
type NewPin = { email?: string; pinHash: string; pinSalt: string };
/**
 * For a new employee, leaving out the areas means none; in a change of role, a list left out keeps
 * what the employee has.
 */
type AccessSelection = { branchIds?: string[]; preparationAreaIds?: string[] };
type NewUser = Authorized &
  NewPin &
  AccessSelection & { displayName: string; role: UserRole; branchIds: string[] };

/** What every change to an employee starts from. */
type UserChange = { tx: LocalTransaction; workspace: Workspace; actor: AuditActor; now: string };

/**
 * Answers null when the device has no workspace. Inactive preparation areas are left out of the
 * choices, though an employee's own list of areas isn't filtered here.
 */
export async function loadUserAdminState(db: SqlHandle) {
  const workspace = await loadLocalWorkspace(db);
  if (!workspace) return null;
  const credentials = await loadAllAuthCredentials(db);
  // Holds an entry for each user with a credential, so it answers two questions below: which
  // address to show, and whether there is a credential at all.
  const emails = new Map(credentials.map((credential) => [credential.userId, credential.email]));
  return {
    branches: workspace.branches,
    preparationAreas: workspace.preparationAreas.filter((area) => area.active),
    users: workspace.users.map((user) => {
      // Undefined for a user without a credential. He gets a null e-mail, as does one with a
      // placeholder, and only `hasCredential` tells them apart.
      const email = emails.get(user.id);
      return {
        ...user,
        email: email && !isPlaceholderEmail(email) ? email : null,
        hasCredential: emails.has(user.id),
      };
    }),
  };
}

/** Answers the new employee's id. The PIN arrives already hashed. */
export async function createUserWithCredential(db: LocalDatabase, input: NewUser): Promise<string> {
  // Made outside the transaction because the callback returns nothing. If the change fails, the
  // await below throws and the id is never handed out.
  const userId = createLocalId("user");
  await changeUser(db, input, "user.create", async (change) => {
    const { tx, workspace, now } = change;
    const { role, branchIds, preparationAreaIds = [], pinHash, pinSalt } = input;
    const owner = { organizationId: workspace.organization.id, userId, createdAt: now };
    const displayName = input.displayName.trim();
    // `||` and not `??`, so that an address of only spaces, empty once trimmed, also gets the
    // placeholder.
    const email = input.email?.trim() || placeholderEmail(userId);
    // Throws before the first write when the role needs a branch and none of the selected ones
    // exists.
    const access = resolveUserAccess(workspace, role, { branchIds, preparationAreaIds });

    await tx.runAsync(
      `INSERT INTO users (id, organization_id, display_name, role, pin_enabled, status, blocked_reason, created_at)
       VALUES (?, ?, ?, ?, 1, 'active', '', ?)`,
      [userId, owner.organizationId, displayName, role, now],
    );
    await replaceUserAccess(tx, owner, access);
    await replaceUserCredential(tx, createLocalAuthCredential({ ...owner, email, pinHash, pinSalt }));
    // The event records the access as it was stored, not as it was asked for: an unknown area in
    // the input doesn't show up here.
    await auditUserChange(change, owner.organizationId, userId, {
      action: "user.created",
      reason: "Alta de usuario",
      metadata: {
        role,
        displayName,
        branchIds: access.branchIds.join(","),
        preparationAreaIds: access.preparationAreaIds.join(","),
      },
    });
  });
  return userId;
}

export function updateUserRole(
  db: LocalDatabase,
  userId: string,
  role: UserRole,
  input: Authorized & AccessSelection,
) {
  return changeUser(db, input, "user.role.update", async (change) => {
    const { tx, workspace, now } = change;
    const user = requireUser(workspace, userId);
    const currentAreaIds = user.preparationAreaIds ?? [];
    // `??` replaces only a list that was left out. An explicit empty list stays empty, so it
    // removes all areas, and for a role that must have a branch it makes the call throw.
    const access = resolveUserAccess(workspace, role, {
      branchIds: input.branchIds ?? user.branchIds,
      preparationAreaIds: input.preparationAreaIds ?? currentAreaIds,
    });

    await tx.runAsync("UPDATE users SET role = ? WHERE id = ?", [role, userId]);
    await replaceUserAccess(tx, { organizationId: user.organizationId, userId, createdAt: now }, access);
    // `user` was read before the UPDATE, so it still holds the old role and branches that the
    // `from` fields need.
    await auditUserChange(change, user.organizationId, userId, {
      action: "user.role.changed",
      reason: "Cambio de rol",
      metadata: {
        fromRole: user.role,
        toRole: role,
        displayName: user.displayName,
        fromBranchIds: user.branchIds.join(","),
        toBranchIds: access.branchIds.join(","),
        fromPreparationAreaIds: currentAreaIds.join(","),
        toPreparationAreaIds: access.preparationAreaIds.join(","),
      },
    });
  });
}

export function setUserPinEnabled(db: LocalDatabase, userId: string, enabled: boolean, input: Authorized) {
  return changeUser(db, input, "user.pin.update", async (change) => {
    const user = requireUser(change.workspace, userId);
    // Only switching off is refused for an owner; switching his PIN on passes. The throw comes
    // before the UPDATE, so neither the row nor the log changes.
    if (user.role === "owner" && !enabled) throw new Error("El propietario debe conservar acceso por PIN.");

    await change.tx.runAsync("UPDATE users SET pin_enabled = ? WHERE id = ?", [enabled ? 1 : 0, userId]);
    await auditUserChange(change, user.organizationId, userId, {
      action: "user.pin.enabled_changed",
      reason: enabled ? "PIN activado" : "PIN desactivado",
      metadata: { enabled, displayName: user.displayName },
    });
  });
}

export function resetUserPin(db: LocalDatabase, input: Authorized & NewPin & { userId: string }) {
  return changeUser(db, input, "user.pin.update", async (change) => {
    const { tx, workspace, now } = change;
    const { userId, pinHash, pinSalt } = input;
    const user = requireUser(workspace, userId);
    // Read through the transaction, so that the credential looked up is the one replaced below. An
    // employee without one is no error: the reset then gives him his first.
    const existing = (await loadAllAuthCredentials(tx)).find((credential) => credential.userId === userId);
    // The e-mail is the one given, else the existing one, else a placeholder. `createdAt` survives
    // the reset, while `syncedAt` moves to now.
    const credential = createLocalAuthCredential({
      organizationId: workspace.organization.id,
      userId,
      email: input.email?.trim() || existing?.email || placeholderEmail(userId),
      pinHash,
      pinSalt,
      createdAt: existing?.createdAt ?? now,
      syncedAt: now,
    });

    await replaceUserCredential(tx, credential);
    // A new PIN would be of no use to an employee whose PIN was switched off, so a reset also
    // switches it on.
    await tx.runAsync("UPDATE users SET pin_enabled = 1 WHERE id = ?", [userId]);
    await auditUserChange(change, workspace.organization.id, userId, {
      action: "user.pin.reset",
      reason: "Reinicio de PIN",
      metadata: { displayName: user.displayName },
    });
  });
}

/**
 * The frame that every change to an employee runs in. Workspace, authorization, writes and audit
 * event share one transaction, so a throw at any step must leave nothing stored. Callbacks have to
 * use the `tx` they are given, not `db`.
 */
function changeUser(
  db: LocalDatabase,
  { authorizedByUserId }: Authorized,
  action: SensitiveActionRequest["action"],
  write: (change: UserChange) => Promise<void>,
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const workspace = await requireLocalWorkspace(tx);
    // Comes before `write`, so the callbacks can count on an authorized actor. `action` names the
    // permission asked for, which is not the action in the audit event: `user.create` here,
    // `user.created` there.
    const actor = await requireAuthorizedActor(tx, authorizedByUserId, { action });
    // One time for the whole change, so the rows and their audit event carry the same stamp.
    await write({ tx, workspace, actor, now: nowIso() });
  });
}

/**
 * Looks in the workspace loaded by this same transaction, and throws so that an UPDATE can't
 * quietly match no row.
 */
function requireUser(workspace: Workspace, userId: string) {
  const user = workspace.users.find(({ id }) => id === userId);
  if (!user) throw new Error("El usuario no existe.");
  return user;
}

/**
 * Called last in each change, with its transaction, so that the event and the change are stored
 * together. The event goes under the workspace's first branch, whatever branches the employee has.
 */
async function auditUserChange(
  { tx, workspace, actor, now }: UserChange,
  organizationId: string,
  userId: string,
  event: Pick<AuditEventDraft, "action" | "reason" | "metadata">,
): Promise<void> {
  await insertAuditEvent(tx, {
    organizationId,
    branchId: workspace.branches[0]?.id ?? "",
    ...actorFields(actor),
    ...event,
    entityType: "user",
    entityId: userId,
    createdAt: now,
  });
}
