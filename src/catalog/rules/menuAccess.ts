import { isAdminRole, type UserRole } from "#src/store/rules/roles.ts";

/** Who may edit the menu and the recipes. Managers may not. */
export function canManageMenu(role: UserRole | null | undefined): boolean {
  return isAdminRole(role);
}
