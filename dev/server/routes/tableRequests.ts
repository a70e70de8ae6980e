/*
 * Lets staff handle waiter calls and QR orders sent from tables, and lets managers set how QR
 * orders are accepted. The request routes start from branchRequests, which narrows both lists to
 * the device's branch and names the acting user. Filtering copies the lists but not their entries,
 * so Object.assign changes the stored request itself. A request is settled once: repeating the
 * same outcome returns it unchanged, and a different one is a conflict.
 */
import { QR_ORDER_MODES, type TableRequest } from "#src/customers/rules/tableRequests.ts";
import { nowIso } from "#src/lib/dates.ts";
import { MANAGER_ROLES, requireCaller, requireRole } from "../access/callers.ts";
import { conflict, requireById } from "../http/errors.ts";
import { oneOf, readBody, textOrNull } from "../http/input.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import { tableRequests } from "../ordering/tableRequests.ts";
import type { Organization } from "../organization/organization.ts";

const MENU = "/v1/public-menu";

export const tableRequestRoutes = createRoutes();

tableRequestRoutes.get(`${MENU}/waiter-calls`, (c) => c.json({ waiterCalls: branchRequests(c).waiterCalls }));

// A claim may take the call over from another waiter.
tableRequestRoutes.post(`${MENU}/waiter-calls/:id/claim`, (c) => {
  const { waiterCalls, userId } = branchRequests(c);
  // The search runs within the caller's branch, so a call from another branch is answered as not
  // found.
  const call = requireById(waiterCalls, c.req.param("id"), "La llamada no existe.");
  if (call.status !== "open") throw conflict("La llamada ya fue atendida.");
  const now = nowIso();
  // The status stays "open", so a claimed call is still listed as open and can be claimed again or
  // resolved.
  return c.json(Object.assign(call, { claimedByUserId: userId, claimedAt: now, updatedAt: now }));
});

tableRequestRoutes.post(`${MENU}/waiter-calls/:id/resolve`, async (c) => {
  const { waiterCalls, userId } = branchRequests(c);
  const call = requireById(waiterCalls, c.req.param("id"), "La llamada no existe.");
  const status = oneOf(await readBody(c), "status", ["acknowledged", "cancelled"]);
  // Tested before the open check so that a device repeating its request gets 200, with the first
  // resolution's user and time kept. Acknowledged and then cancelled gives 409.
  if (call.status === status) return c.json(call);
  if (call.status !== "open") throw conflict("La llamada ya fue atendida.");
  return c.json(Object.assign(call, { status }, resolutionBy(userId)));
});

tableRequestRoutes.get(`${MENU}/orders`, (c) => c.json({ orders: branchRequests(c).qrOrders }));

tableRequestRoutes.post(`${MENU}/orders/:id/resolve`, async (c) => {
  const { qrOrders, userId } = branchRequests(c);
  const order = requireById(qrOrders, c.req.param("id"), "El pedido QR no existe.");
  const body = await readBody(c);
  const status = oneOf(body, "status", ["accepted", "rejected", "cancelled"]);
  if (order.status === status) return c.json(order);
  if (order.status !== "pending") throw conflict("El pedido QR ya fue resuelto.");
  // A reason is stored for cancelled orders as well as rejected ones, and is null when none was
  // sent. For an accepted order, a reason in the body is ignored.
  const outcome =
    status === "accepted"
      ? { acceptedAt: nowIso(), acceptedByUserId: userId }
      : { rejectionReason: textOrNull(body, "rejectionReason", null) };
  return c.json(Object.assign(order, { status, ...outcome }, resolutionBy(userId)));
});

tableRequestRoutes.get(`${MENU}/settings`, (c) => c.json(settingsOf(requireCaller(c).organization)));

tableRequestRoutes.patch(`${MENU}/settings`, async (c) => {
  const { organization, user } = requireRole(c, MANAGER_ROLES);
  const qrOrderMode = oneOf(await readBody(c), "qrOrderMode", QR_ORDER_MODES);
  // Affects only QR orders still to come, since one already placed carries its own acceptanceMode.
  tableRequests(organization).settings = { qrOrderMode, updatedAt: nowIso(), updatedByUserId: user.id };
  return c.json(settingsOf(organization));
});

/** Devices filter these by status but not by branch, so each gets only those of its own. */
function branchRequests(c: RouteContext) {
  const { organization, device, user } = requireCaller(c);
  const { waiterCalls, qrOrders } = tableRequests(organization);
  // A caller without a device, or with a device not tied to a branch, gets the requests of the
  // whole organization.
  const isHere = (request: TableRequest) => !device?.branchId || request.branchId === device.branchId;
  return {
    waiterCalls: waiterCalls.filter(isHere),
    qrOrders: qrOrders.filter(isHere),
    userId: user?.id ?? null,
  };
}

/**
 * The clock is read once, so resolvedAt and updatedAt are always equal.
 */
function resolutionBy(userId: string | null) {
  const now = nowIso();
  return { resolvedAt: now, resolvedByUserId: userId, updatedAt: now };
}

function settingsOf(organization: Organization) {
  return { organizationId: organization.id, ...tableRequests(organization).settings };
}
