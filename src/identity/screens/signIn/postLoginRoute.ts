import {
  autoCloseStaleCashShift,
  isCashAutoCloseEnabled,
  loadStaleShiftGate,
} from "#src/checkout/data/cash/staleShifts.ts";
import { wait } from "#src/lib/wait.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import { getStoreGeneration } from "#src/store/workspace/storeGeneration.ts";
import { pullOperationalChangesFromBackend } from "#src/sync/data/syncRun.ts";
import { getDefaultTabRouteForRole } from "../../rules/roleAccess.ts";
import { resolveAllowedAdminReturnRoute } from "../../rules/routePolicy.ts";

const MOST_WAIT_FOR_PULL_MS = 3000;

/** Where an employee lands after signing in. Never fails. */
export async function resolvePostLoginRoute(
  role: UserRole,
  branchId: string | null,
  userId: string,
  returnTo?: string,
): Promise<string> {
  // A failed lookup must not keep anybody out: every payment checks the shift again.
  const gated = branchId && (await settleStaleShift(branchId, userId).catch(() => null)) === "still_open";
  if (gated) return "/cash-gate";
  return resolveAllowedAdminReturnRoute(returnTo, role) ?? getDefaultTabRouteForRole(role);
}

/** Closes a shift left open on an earlier business day, where the organization has asked for that. */
async function settleStaleShift(branchId: string, actorUserId: string): Promise<"settled" | "still_open"> {
  const db = await getLocalDatabase();
  if (!(await loadStaleShiftGate(db, branchId))) return "settled";
  if (!actorUserId || !(await isCashAutoCloseEnabled(db))) return "still_open";
  // A PC that was switched off has yet to hear of last night's corte.
  await Promise.race([catchUp(db).catch(() => undefined), wait(MOST_WAIT_FOR_PULL_MS)]);
  const gate = await loadStaleShiftGate(db, branchId);
  if (!gate) return "settled";
  try {
    await autoCloseStaleCashShift(db, { shiftId: gate.shiftId, actorUserId });
    return "settled";
  } catch {
    return "still_open";
  }
}

/** The sign-in stores its workspace meanwhile, which drops a pull that is under way. */
async function catchUp(db: LocalDatabase): Promise<void> {
  const generation = getStoreGeneration();
  await pullOperationalChangesFromBackend(db);
  if (getStoreGeneration() !== generation) await pullOperationalChangesFromBackend(db);
}
