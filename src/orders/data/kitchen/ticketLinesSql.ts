/**
 * A ticket keeps no list of its lines: they share its order, area, course and instant of sending. A delivery company need
 * not tell that instant, and may add dishes later: its order has one ticket for each area and course.
 * This is a condition on the tables aliased `line` and `ticket`.
 */
export const IS_LINE_OF_TICKET = `line.order_id = ticket.order_id
  AND line.course = ticket.course
  AND (line.sent_at = ticket.created_at OR (SELECT source FROM orders WHERE id = ticket.order_id) NOTNULL)
  AND (line.preparation_area_id = ticket.preparation_area_id
    OR (line.preparation_area_id IS NULL AND line.station = ticket.station))`;

/**
 * Paid for before it was handed over. Such a dish counts as served at the very instant of its payment, of its card's
 * approval, or of the closing of a bill that cost nothing, also once the payment is annulled. One that was handed over has
 * an instant of its own. A table is charged only once it is served. This is a condition on the table aliased `line`, as is
 * the next.
 */
export const IS_PAID_AHEAD = `(line.status = 'served'
  AND (SELECT service_type FROM orders WHERE id = line.order_id) <> 'table' AND (
  line.served_at = (SELECT closed_at FROM orders WHERE id = line.order_id AND status = 'paid')
  OR EXISTS (SELECT 1 FROM payments LEFT JOIN payment_lines share ON share.payment_id = payments.id
    WHERE payments.order_id = line.order_id AND line.served_at IN (payments.created_at, share.created_at))))`;

/** A takeout that is paid in advance is still to be cooked. */
export const IS_PAID_UNCOOKED = `(line.ready_at IS NULL AND ${IS_PAID_AHEAD})`;
