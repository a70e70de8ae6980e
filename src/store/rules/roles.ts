import { isOneOf } from "#src/lib/isOneOf.ts";

/** Every staff role, in the order in which role lists are shown. */
export const ROLES = [
  "owner",
  "admin",
  "manager",
  "cashier",
  "server",
  "kitchen",
  "kitchen_manager",
  "reportViewer",
] as const;

export type UserRole = (typeof ROLES)[number];

/** The full names, used in the back office and when an action is refused. */
export const ROLE_LABELS: Readonly<Record<UserRole, string>> = {
  owner: "Propietario",
  admin: "Administrador",
  manager: "Gerente",
  cashier: "Cajero",
  server: "Mesero",
  kitchen: "Cocina",
  kitchen_manager: "Jefe de cocina",
  reportViewer: "Reportes",
};

const FLOOR_ROLE_LABELS: Readonly<Record<UserRole, string>> = {
  ...ROLE_LABELS,
  owner: "Dueño",
  admin: "Admin",
};

export const isRole = isOneOf(ROLES);

/** Owners and administrators: they work in every branch. */
export function isAdminRole(role: string | null | undefined): boolean {
  return role === "owner" || role === "admin";
}

/** Owners, administrators and managers: their PIN authorizes what other staff may not do alone. */
export function isManagerRole(role: string | null | undefined): boolean {
  return isAdminRole(role) || role === "manager";
}

/** The short name shown in waiter and driver lists. An unknown role shows itself. */
export function roleLabel(role: string): string {
  return isRole(role) ? FLOOR_ROLE_LABELS[role] : role;
}

/** The name from `ROLE_LABELS`. An unknown role shows itself. */
export function fullRoleLabel(role: string): string {
  return isRole(role) ? ROLE_LABELS[role] : role;
}
