/*
 * Holds the state behind the zones and tables screen. The chosen branch drives the load, the
 * loaded rooms are narrowed to that branch, and the open zone is looked up among them by its id.
 * After a creation the hook moves to the branch concerned and passes on a notice.
 */
import { useState } from "react";
import { branchNameOf } from "#src/identity/rules/reachableBranches.ts";
import { useAdminLoad } from "#src/identity/screens/admin/useAdminLoad.ts";
import { useAdminScreen } from "#src/identity/screens/admin/useAdminScreen.ts";
import { useBranchChoice } from "#src/identity/screens/admin/useBranchChoice.ts";
import { useBackGuard } from "#src/ui/navigation/screenHooks.ts";
import { readAdminTableSetup } from "../../api/adminTablesClient.ts";
import { canManageTables } from "../../rules/adminTableRules.ts";

const GATE = { allows: canManageTables, refusal: "Tu rol no permite administrar zonas y mesas." };

export type TableSetup = ReturnType<typeof useTableSetup>;

/** The zones and tables of the chosen branch, and the zone that is open. */
export function useTableSetup() {
  const admin = useAdminScreen({ gate: GATE });
  const [branchId, setBranchId] = useBranchChoice(admin);
  const [openZoneId, setOpenZoneId] = useState<string | null>(null);

  // Spread last, the branch that was asked for wins over a field of that name in the reply.
  const fetchSetup = async () => ({ ...(await readAdminTableSetup(branchId, admin.api)), branchId });
  const load = useAdminLoad(admin, fetchSetup, { key: branchId || null });

  const branches: { id: string; name: string }[] = load.data?.branches ?? admin.branches;
  const rooms = load.data?.rooms ?? [];
  const zones = rooms.filter((room) => room.branchId === branchId);
  // Found anew at each render, so a zone that was removed or lies in another branch counts as
  // closed, even while its id is still held.
  const openZone = zones.find(({ id }) => id === openZoneId);
  const closeZone = () => setOpenZoneId(null);
  useBackGuard(openZone !== undefined, closeZone);

  /** Follows a new zone or table to its branch. `subject` is as "Zona Terraza". */
  function created(subject: string, inBranchId: string): Promise<void> {
    // Compared with the branch shown before the switch: "Zona Terraza creada." there, with "en"
    // and the branch's name added for another.
    const elsewhere = inBranchId === branchId ? undefined : branchNameOf(branches, inBranchId);
    setBranchId(inBranchId);
    return load.changed(elsewhere ? `${subject} creada en ${elsewhere}.` : `${subject} creada.`);
  }

  return {
    admin,
    load,
    branches,
    branchId,
    setBranchId,
    rooms,
    zones,
    tables: load.data?.tables ?? [],
    openZone,
    setOpenZoneId,
    closeZone,
    created,
  };
}
