/*
 * Finds out whether a stale shift blocks this device's operating branch, and leaves the gate once
 * none does. `loadGate` reads the local database, `useCashGate` repeats it every second, and
 * `leaveCashGate` picks the destination.
 */
import { useEffect } from "react";
import { getDefaultTabRouteForRole } from "#src/identity/rules/roleAccess.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { loadOperatingBranchId } from "#src/store/workspace/deviceSettings.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { router } from "#src/ui/navigation/router.ts";
import { loadStaleShiftGate } from "../../../data/cash/staleShifts.ts";
import type { StaleShiftGate } from "../../../rules/cash/cashRecords.ts";

const LOOK_EVERY_MS = 1000;

/** Keeps looking, since another device's close may arrive, and leaves as soon as no shift stands in the way. */
export function useCashGate() {
  const gate = useLoad(loadGate, [], {
    fallbackError: "No se pudo revisar el turno de caja.",
    everyMs: LOOK_EVERY_MS,
  });
  // Strictly null: data that is still undefined does not count as cleared.
  const cleared = gate.data === null;
  useEffect(() => {
    if (cleared) leaveCashGate();
  }, [cleared]);
  return gate;
}

/**
 * Replaces the route, so the gate is not left behind in the history. Without a session it goes to
 * "/".
 */
export function leaveCashGate(): void {
  const session = getCurrentLocalSession();
  router.replace(session ? getDefaultTabRouteForRole(session.role) : "/");
}

/**
 * No operating branch gives null, the same answer as no stale shift, so such a device leaves the
 * gate too.
 */
async function loadGate(): Promise<StaleShiftGate | null> {
  const db = await getLocalDatabase();
  const branchId = await loadOperatingBranchId(db);
  return branchId ? loadStaleShiftGate(db, branchId) : null;
}
