import type { Workspace } from "#src/store/rules/workspace.ts";
import { canUserAccessDeviceBranch } from "./branchAccess.ts";

/** The code with which the server refuses a device that was unlinked. */
export const DEVICE_REVOKED_CODE = "DEVICE_REVOKED";
export const DEVICE_REVOKED_MESSAGE =
  "Este dispositivo fue desvinculado desde el panel. Vuelve a vincularlo.";

export class BackendDeviceRevokedError extends Error {
  override readonly name = "BackendDeviceRevokedError";

  constructor(message = DEVICE_REVOKED_MESSAGE) {
    super(message);
  }
}

/** Whether a workspace fresh from the server would still let the employee sign in on this device. */
export function keepsBranchAccess(pulled: Workspace, userId: string, deviceBranchId: string | null): boolean {
  const user = pulled.users.find(({ id }) => id === userId);
  if (!user || user.status === "disabled") return false;

  const branchId = deviceBranchId ?? pulled.branches[0]?.id;
  const worksInEveryBranch = user.branchIds.length === 0;
  if (!branchId || worksInEveryBranch) return true;
  return canUserAccessDeviceBranch({
    role: user.role,
    userBranchIds: user.branchIds,
    deviceBranchId: branchId,
  });
}
