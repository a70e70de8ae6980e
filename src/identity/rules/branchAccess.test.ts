/*
 * Checks the branch rules with tables of cases: which branches a role ends up with, and on which
 * device an employee may work.
 */
import { expect, test } from "vitest";
import type { UserRole } from "#src/store/rules/roles.ts";
import { canUserAccessDeviceBranch, normalizeUserBranchAccess } from "./branchAccess.ts";

// The cashier's repeated `norte` and unavailable `cerrada` are dropped, and the rest keeps the
// order of selection, not that of the available branches.
test.each<[UserRole, string[], object]>([
  ["admin", [], { valid: true, global: true, branchIds: ["centro", "norte"] }],
  [
    "cashier",
    ["norte", "cerrada", "norte", "centro"],
    { valid: true, global: false, branchIds: ["norte", "centro"] },
  ],
  [
    "manager",
    ["cerrada"],
    { valid: false, branchIds: [], error: "Selecciona al menos una sucursal para este rol." },
  ],
])("the branches of a %s who selects %j", (role, selectedBranchIds, access) => {
  const availableBranchIds = ["centro", "norte"];
  expect(normalizeUserBranchAccess({ role, selectedBranchIds, availableBranchIds })).toMatchObject(access);
});

// The owner passes on `norte` without having it in his list, yet a device with no branch refuses
// even him.
test.each<[UserRole, string | null, boolean]>([
  ["manager", "centro", true],
  ["manager", "norte", false],
  ["owner", "norte", true],
  ["owner", null, false],
])("a %s of Centro on a device of %s: %s", (role, deviceBranchId, allowed) => {
  expect(canUserAccessDeviceBranch({ role, userBranchIds: ["centro"], deviceBranchId })).toBe(allowed);
});
