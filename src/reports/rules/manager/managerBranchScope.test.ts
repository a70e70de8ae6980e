/*
 * Checks which branch a manager's screens show and whether another can be chosen.
 */
import { expect, test } from "vitest";
import type { UserRole } from "#src/store/rules/roles.ts";
import { resolveManagerBranchScope } from "./managerBranchScope.ts";

const branches = ["Sur", "Centro", "Norte"].map((name) => ({ id: name.toLowerCase(), name }));

// "Sur" is listed first but the device belongs to "Centro", so falling back to the first branch
// would fail here. A manager's choice outside their own branches is ignored.
test.each<[UserRole, string[], string | null, string, boolean]>([
  ["owner", [], null, "Centro", true],
  ["owner", [], "norte", "Norte", true],
  ["manager", ["norte"], null, "Norte", false],
  ["manager", ["norte", "centro"], "sur", "Centro", true],
  ["manager", [], "sur", "Sucursal", false],
])(
  "on Centro's device a %s of %j who chose %s sees %s",
  (role, userBranchIds, activeBranchId, name, canSwitch) => {
    const scope = resolveManagerBranchScope({
      role,
      branches,
      userBranchIds,
      activeBranchId,
      deviceBranchId: "centro",
    });
    expect(scope).toMatchObject({ activeBranchName: name, canSwitch });
  },
);
