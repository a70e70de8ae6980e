import type { LocalAuthCredential } from "#src/store/rules/credentialRecord.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { placeholderEmail } from "../placeholderEmail.ts";

/** A credential as it travels, without what only this device knows about it. */
export type CredentialRecord = Omit<LocalAuthCredential, "syncedAt" | "mustChange">;

export type DeviceLinkSnapshot = ReturnType<typeof createDeviceLinkSnapshot>;

/** The restaurant as the server takes it in. `emailCredentials` only lend their addresses and are not sent. */
export function createDeviceLinkSnapshot(input: {
  workspace: Workspace;
  targetUserId: string;
  authCredentials: readonly CredentialRecord[];
  emailCredentials?: readonly CredentialRecord[];
}) {
  const { workspace, targetUserId, authCredentials, emailCredentials = authCredentials } = input;
  const emails = new Map(emailCredentials.map(({ userId, email }) => [userId, email]));
  return structuredClone({
    workspace: {
      organization: workspace.organization,
      branches: workspace.branches,
      users: workspace.users.map((user) => ({
        id: user.id,
        organizationId: user.organizationId,
        email: emails.get(user.id) ?? placeholderEmail(user.id),
        displayName: user.displayName,
        role: user.role,
        pinEnabled: user.pinEnabled,
        branchIds: user.branchIds,
        preparationAreaIds: user.preparationAreaIds ?? [],
      })),
      rooms: workspace.rooms,
      preparationAreas: workspace.preparationAreas,
      tables: workspace.tables,
      menuCategories: workspace.menuCategories,
      menuItems: workspace.menuItems,
      cashRegisters: workspace.cashRegisters,
      printers: workspace.printers,
    },
    targetUserId,
    authCredentials,
  });
}
