import {
  autoCloseStaleCashShift,
  isCashAutoCloseEnabled,
  loadStaleShiftGate,
} from "#src/checkout/data/cash/staleShifts.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getDefaultTabRouteForRole } from "../../rules/roleAccess.ts";
import type { UserRole } from "../../rules/roles.ts";
import { resolveAllowedAdminReturnRoute } from "../../rules/routePolicy.ts";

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
  const gate = await loadStaleShiftGate(db, branchId);
  if (!gate) return "settled";
  if (!actorUserId || !(await isCashAutoCloseEnabled(db))) return "still_open";
  try {
    await autoCloseStaleCashShift(db, { shiftId: gate.shiftId, actorUserId });
    return "settled";
  } catch {
    return "still_open";
  }
}
