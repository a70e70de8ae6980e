import { isAdminRole } from "#src/store/rules/roles.ts";
import type { Workspace, WorkspaceDevice, WorkspaceUser } from "#src/store/rules/workspace.ts";
import { normalizeCredentialEmail } from "../signIn/credentials.ts";

export type RestaurantSignUpForm = Record<
  | "ownerName"
  | "ownerEmail"
  | "ownerPin"
  | "organizationName"
  | "branchName"
  | "branchAddress"
  | "cashRegisterName"
  | "tableCount"
  | "kitchenPrinterAddress"
  | "cashierPrinterAddress",
  string
>;

export type OnboardedUser = Omit<WorkspaceUser, "branchIds"> & { email?: string; branchIds?: string[] };

/** How the account endpoints describe a restaurant and the device they have just admitted to it. */
export type OnboardingReply = {
  workspace: Omit<Workspace, "users" | "device"> & { users: OnboardedUser[] };
  device: Omit<WorkspaceDevice, "type">;
};

export function deviceNameOrDefault(deviceName: string): string {
  return deviceName.trim() || "Tolmar";
}

export function createBackendOnboardingPayload(
  form: RestaurantSignUpForm,
  deviceName: string,
  devicePlatform: string,
) {
  const printers = [
    {
      name: "Cocina",
      station: "kitchen",
      preparationAreaName: "Cocina",
      connection: "lan",
      address: form.kitchenPrinterAddress.trim(),
    },
    { name: "Caja", station: "cashier", connection: "lan", address: form.cashierPrinterAddress.trim() },
  ];
  return {
    ownerName: form.ownerName.trim(),
    ownerEmail: normalizeCredentialEmail(form.ownerEmail),
    ownerPin: form.ownerPin,
    organizationName: form.organizationName.trim(),
    branchName: form.branchName.trim(),
    branchAddress: form.branchAddress.trim(),
    cashRegisterName: form.cashRegisterName.trim(),
    tableCount: Number.parseInt(form.tableCount, 10),
    deviceName: deviceNameOrDefault(deviceName),
    devicePlatform,
    printers: printers.filter((printer) => printer.address !== ""),
  };
}

export function mapBackendOnboardingResult(reply: OnboardingReply): {
  workspace: Workspace;
  ownerUser: OnboardedUser;
} {
  const { organization, users, ...lists } = structuredClone(reply.workspace);
  const ownerUser = users.find((user) => user.role === "owner") ?? users[0];
  if (!ownerUser) throw new Error("El backend no devolvio el usuario propietario.");

  const { id, name, country, currency, timezone } = organization;
  const { organizationId, branchId, platform } = reply.device;
  const workspace: Workspace = {
    ...lists,
    organization: { id, name, country, currency, timezone },
    device: {
      id: reply.device.id,
      organizationId,
      branchId,
      name: reply.device.name,
      platform,
      type: "terminal",
    },
    users: users.map((user) => ({
      id: user.id,
      organizationId: user.organizationId,
      displayName: user.displayName,
      role: user.role,
      pinEnabled: user.pinEnabled,
      branchIds: branchIdsOf(user, reply),
      preparationAreaIds: [...(user.preparationAreaIds ?? [])],
    })),
  };
  return { workspace, ownerUser };
}

function branchIdsOf(user: OnboardedUser, { workspace, device }: OnboardingReply): string[] {
  if (user.branchIds?.length) return [...user.branchIds];
  if (isAdminRole(user.role)) return workspace.branches.map((branch) => branch.id);
  return device.branchId ? [device.branchId] : [];
}
