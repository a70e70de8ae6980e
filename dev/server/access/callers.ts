import { nowIso } from "#src/lib/dates.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import { isLive } from "../expiry.ts";
import { ApiError } from "../http/errors.ts";
import type { RouteContext } from "../http/routes.ts";
import { isCutOff } from "../organization/devices.ts";
import type { Device, Employee, Organization } from "../organization/organization.ts";

export const ADMIN_ROLES: readonly UserRole[] = ["owner", "admin"];
export const MANAGER_ROLES: readonly UserRole[] = [...ADMIN_ROLES, "manager"];

export type Caller = { organization: Organization; device: Device | null; user: Employee | null };

/** Whoever holds a live token: a device by itself or an employee. */
export function requireCaller(c: RouteContext, accessToken = bearerToken(c)): Caller {
  const { sessions, organizations } = c.var.state;
  const session = sessions.find((candidate) => candidate.accessToken === accessToken);
  const organization = organizations.find(({ id }) => id === session?.organizationId);
  if (!session || !organization || !isLive(session)) throw sessionExpired();

  const device = session.deviceId ? admitDevice(c, organization, session.deviceId) : null;
  const user = organization.users.find(({ id }) => id === session.userId) ?? null;
  if (session.userId && user?.status !== "active") throw sessionExpired();
  return { organization, device, user };
}

/** A paired device, with its own token or that of an employee signed in on it. */
export function requireDevice(c: RouteContext): Caller & { device: Device } {
  const caller = requireCaller(c);
  if (!caller.device) throw sessionExpired();
  return { ...caller, device: caller.device };
}

/** An employee of any role. A device's own token gets a 401, which makes the device ask for a PIN. */
export function requireEmployee(c: RouteContext, accessToken?: string): Caller & { user: Employee } {
  const caller = requireCaller(c, accessToken);
  if (!caller.user) throw new ApiError(401, "Confirma tu PIN para continuar.", { code: "PIN_REQUIRED" });
  return { ...caller, user: caller.user };
}

export function requireRole(c: RouteContext, roles: readonly UserRole[]): Caller & { user: Employee } {
  const caller = requireEmployee(c);
  if (!roles.includes(caller.user.role)) throw forbidden("Tu rol no permite esta acción.");
  return caller;
}

export function canReachBranch(user: Employee, branchId: string | null): boolean {
  if (ADMIN_ROLES.includes(user.role) || user.branchIds.length === 0) return true;
  return branchId !== null && user.branchIds.includes(branchId);
}

/** The branch with that id, provided the employee works there. */
export function requireBranch({ organization, user }: Caller & { user: Employee }, branchId: string) {
  const branch = organization.branches.find(({ id }) => id === branchId);
  if (!branch || !canReachBranch(user, branchId)) throw forbidden("No tienes acceso a esa sucursal.");
  return branch;
}

/** The answer to a device that was cut off makes it wipe itself, so nothing else may carry that code. */
export function admitDevice(c: RouteContext, organization: Organization, deviceId: string): Device {
  const device = organization.devices.find(({ id }) => id === deviceId);
  if (!device) throw sessionExpired();
  if (isCutOff(organization, device)) {
    const message = "Este dispositivo fue desvinculado desde el panel. Vuelve a vincularlo.";
    throw new ApiError(401, message, { code: "DEVICE_REVOKED" });
  }
  const version = c.req.header("x-tolmar-app-version");
  if (version) device.appVersion = decodeURIComponent(version);
  device.lastSeenAt = nowIso();
  return device;
}

function bearerToken(c: RouteContext): string {
  return c.req.header("authorization")?.match(/^Bearer (.+)$/)?.[1] ?? "";
}

function sessionExpired(): ApiError {
  return new ApiError(401, "Tu sesión expiró. Vuelve a iniciar sesión.", { code: "UNAUTHORIZED" });
}

function forbidden(message: string): ApiError {
  return new ApiError(403, message, { code: "FORBIDDEN" });
}
