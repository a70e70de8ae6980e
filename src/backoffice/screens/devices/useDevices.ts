/*
 * Supplies the devices screen with its branches, its loaded data, a fresh reading of one device
 * and the revoke action. The reads cover the branches reachable for the current workspace and
 * session. The list still loads when the employees can't be fetched, and a count of failed
 * branches becomes a warning.
 */
import { reachableBranches } from "#src/identity/rules/reachableBranches.ts";
import { useAdminLoad } from "#src/identity/screens/admin/useAdminLoad.ts";
import { useAdminScreen } from "#src/identity/screens/admin/useAdminScreen.ts";
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { requireListed } from "#src/store/api/adminReplies.ts";
import {
  type AdminDeviceSummary,
  loadAdminDeviceOverview,
  revokeAdminDevice,
} from "../../api/adminDevicesApi.ts";
import { listAdminEmployees } from "../../api/adminEmployeesApi.ts";
import { canManageDevices } from "../../rules/adminDeviceRules.ts";

const GATE = { allows: canManageDevices, refusal: "Tu rol no permite administrar dispositivos." };

export function useDevices() {
  const admin = useAdminScreen({ gate: GATE });
  const branches = reachableBranches(admin.workspace, admin.session);
  const branchIds = branches.map(({ id }) => id);
  // The id array is rebuilt on each render, so a joined string serves as the key: ids "a" and "b"
  // give "a,b", which stays equal until the branches change.
  const load = useAdminLoad(admin, () => loadDevices(branchIds, admin.api), { key: branchIds.join(",") });

  const revoke = ({ id, deviceName }: AdminDeviceSummary) =>
    admin.runRowAction({
      id,
      confirm: {
        title: "Revocar dispositivo",
        message: `Revocar "${deviceName}"? El equipo tendra que vincularse de nuevo.`,
        cancelLabel: "Volver",
        confirmLabel: "Revocar",
      },
      failureTitle: "No se pudo revocar",
      // The list is told of the change inside the action, and only once the server has accepted
      // the revocation.
      async run() {
        await revokeAdminDevice(id, admin.api);
        await load.changed(`Dispositivo ${deviceName} revocado.`);
      },
    });

  /** A device as it is now. */
  async function read(deviceId: string): Promise<AdminDeviceSummary> {
    // Takes the whole overview and picks the one device out of it, with requireListed deciding
    // what happens if it is no longer there.
    const { devices } = await loadAdminDeviceOverview(branchIds, admin.api);
    return requireListed(devices, deviceId);
  }

  return { admin, branches, load, read, revoke };
}

async function loadDevices(branchIds: string[], api: AdminApiOptions) {
  const [{ devices, failedBranchCount }, employees] = await Promise.all([
    loadAdminDeviceOverview(branchIds, api),
    // They only feed one choice of the edit sheet.
    listAdminEmployees(api).catch(() => []),
  ]);
  // With 2 failed branches the text names 2 and the other devices are still listed; with 0 it is
  // empty.
  const warning =
    failedBranchCount > 0
      ? `No se pudieron consultar ${failedBranchCount} sucursales. Se muestran los dispositivos disponibles.`
      : "";
  return { devices, employees, warning };
}
