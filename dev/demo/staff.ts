/*
 * Adds one employee to an organization for each entry of DEMO_STAFF, with the branches and
 * preparation areas of the role, then sets the PIN from that same entry. The two tables by role
 * are partial, so a role they leave out gets a null email or an empty list of areas.
 */
import { ADMIN_ROLES } from "../server/access/callers.ts";
import { addEmployee, setPin } from "../server/organization/employees.ts";
import type { Organization } from "../server/organization/organization.ts";
import { DEMO, DEMO_STAFF } from "./demoRestaurant.ts";

type DemoRole = keyof typeof DEMO_STAFF;

const EMAILS: Partial<Record<DemoRole, string>> = {
  owner: "lupita@eltrompo.example",
  admin: "andres@eltrompo.example",
  manager: "marisol@eltrompo.example",
  reportViewer: "ernesto@eltrompo.example",
};

/** The cook sees only the kitchen's tickets; the head of the kitchen sees the bar's too. */
const AREA_IDS: Partial<Record<DemoRole, string[]>> = {
  kitchen: [DEMO.kitchenAreaId],
  kitchen_manager: [DEMO.kitchenAreaId, DEMO.barAreaId],
};

export function seedStaff(organization: Organization): void {
  for (const role of Object.keys(DEMO_STAFF) as DemoRole[]) {
    const { id, name, pin } = DEMO_STAFF[role];
    // Owner and admin get both branches, every other role only the first.
    const employee = addEmployee(organization, {
      id,
      displayName: name,
      role,
      email: EMAILS[role] ?? null,
      branchIds: ADMIN_ROLES.includes(role) ? [DEMO.branchId, DEMO.secondBranchId] : [DEMO.branchId],
      preparationAreaIds: AREA_IDS[role] ?? [],
    });
    setPin(organization, employee, pin);
  }
}
