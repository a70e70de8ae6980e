import { IS_IN_KITCHEN, IS_OPEN_ORDER } from "#src/store/database/statusSql.ts";

/**
 * A delivery platform's order is prepaid, is never charged here and stays open for ever, so these pile up.
 * The two conditions below, on orders named `o`, reach what is unfinished without walking them.
 */
const PLATFORMS = "('uber', 'rappi')";

/** The restaurant's own. It repeats the condition of `idx_orders_own_open` exactly. */
export const OWN_OPEN_ORDERS = `o.status ${IS_OPEN_ORDER} AND COALESCE(o.source, '') NOT IN ${PLATFORMS}`;

/** Those that the kitchen still has. Each "+" makes SQLite start from the tickets and not from the orders. */
export const PLATFORM_ORDERS_IN_KITCHEN = `
  o.id IN (SELECT order_id FROM kitchen_tickets WHERE status NOT IN ('served', 'cancelled'))
  AND +o.status ${IS_OPEN_ORDER} AND +o.source IN ${PLATFORMS}`;

/** An order with no active line and no payment has nothing to settle. */
export const IS_BILL = `(EXISTS (SELECT 1 FROM order_lines WHERE order_id = o.id AND status <> 'cancelled')
  OR EXISTS (SELECT 1 FROM payments WHERE order_id = o.id AND status <> 'cancelled'))`;

/** Whether the kitchen has a dish of the order named `o`, as 1 or 0. */
export const HAS_DISH_IN_KITCHEN = `EXISTS (SELECT 1 FROM order_lines WHERE order_id = o.id AND status ${IS_IN_KITCHEN})`;

/** What is still to be settled, in every branch. Each is on the floor or in one of the orders tab's lists. */
export const OPEN_BILL_IDS = `
  SELECT o.id FROM orders o INDEXED BY idx_orders_own_open WHERE ${OWN_OPEN_ORDERS} AND ${IS_BILL}
  UNION ALL SELECT o.id FROM orders o WHERE ${PLATFORM_ORDERS_IN_KITCHEN}`;
