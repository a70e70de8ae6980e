/*
 * Lets the staff list online orders, accept or reject the pending ones and report the progress of
 * the accepted ones. `namedOrder` finds the stored order, `change` updates that same object and
 * stamps it, and `forStaff` shapes what is sent back. `acceptedAt` and `rejectedAt` record the
 * decision apart from `status`, which keeps moving afterwards.
 */
import type { PublicCustomerOrder } from "#src/customers/rules/publicOrders.ts";
import type { PublicOrderingCustomerOrder } from "#src/customers/rules/storefront/storefront.ts";
import { nowIso } from "#src/lib/dates.ts";
import { requireCaller } from "../access/callers.ts";
import { conflict, requireById } from "../http/errors.ts";
import { oneOf, readBody, textOrNull } from "../http/input.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import { onlineOrders } from "../ordering/onlineOrders.ts";

const ORDERS = "/v1/public-ordering/orders";

/** A device may skip any of these, since it reports only the steps it saw. */
const PROGRESS = ["preparing", "ready", "out_for_delivery", "delivered", "completed", "cancelled"] as const;

export const onlineOrderRoutes = createRoutes();

// Every status and every branch: the devices do the filtering.
onlineOrderRoutes.get(ORDERS, (c) =>
  c.json({ orders: onlineOrders(requireCaller(c).organization).map(forStaff) }),
);

onlineOrderRoutes.post(`${ORDERS}/:id/accept`, (c) => {
  const { order, userId } = namedOrder(c);
  // This must precede `requirePending`: accepting changes the status, so a repeated request would
  // otherwise get a conflict instead of the order as it stands.
  if (order.acceptedAt) return c.json(forStaff(order));
  requirePending(order);
  // `acceptedAt` is set in both cases, so a prepaid order can already report progress while its
  // status is "awaiting_payment".
  const status = order.paymentMode === "prepaid" ? "awaiting_payment" : "accepted";
  return c.json(change(order, { status, acceptedAt: nowIso(), acceptedByUserId: userId }));
});

onlineOrderRoutes.post(`${ORDERS}/:id/reject`, async (c) => {
  const { order, userId } = namedOrder(c);
  const rejectionReason = textOrNull(await readBody(c), "rejectionReason", null);
  // A repeated rejection keeps the first reason and time; the new reason is dropped.
  if (order.rejectedAt) return c.json(forStaff(order));
  requirePending(order);
  return c.json(
    change(order, { status: "rejected", rejectedAt: nowIso(), rejectedByUserId: userId, rejectionReason }),
  );
});

onlineOrderRoutes.post(`${ORDERS}/:id/status`, async (c) => {
  const { order } = namedOrder(c);
  const status = oneOf(await readBody(c), "status", PROGRESS);
  // Tests the timestamp because the status changes with each step. A rejected order has no
  // `acceptedAt`, so it stops here too.
  if (!order.acceptedAt) throw conflict("El pedido no ha sido aceptado.");
  return c.json(change(order, { status }));
});

function namedOrder(c: RouteContext) {
  const { organization, user } = requireCaller(c);
  const order = requireById(onlineOrders(organization), c.req.param("id") ?? "", "El pedido no existe.");
  // A caller may have no user, in which case the decision is stored with a null user id.
  return { order, userId: user?.id ?? null };
}

function requirePending(order: PublicCustomerOrder): void {
  if (order.status !== "pending_confirmation") throw conflict("El pedido ya fue resuelto.");
}

function change(
  order: PublicOrderingCustomerOrder,
  changes: Partial<PublicCustomerOrder>,
): PublicCustomerOrder {
  // `Object.assign` returns the stored order itself, and `forStaff` then copies it without the
  // token, which stays on the stored one.
  return forStaff(Object.assign(order, changes, { updatedAt: nowIso() }));
}

/** The tracking code is the customer's alone; the staff get its hash. */
function forStaff({ statusToken: _statusToken, ...order }: PublicOrderingCustomerOrder): PublicCustomerOrder {
  return order;
}
