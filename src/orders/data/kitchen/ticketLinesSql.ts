/**
 * A ticket keeps no list of its lines: they share its order, area, course and instant of sending.
 * This is a condition on the tables aliased `line` and `ticket`.
 */
export const IS_LINE_OF_TICKET = `line.order_id = ticket.order_id
  AND line.course = ticket.course AND line.sent_at = ticket.created_at
  AND (line.preparation_area_id = ticket.preparation_area_id
    OR (line.preparation_area_id IS NULL AND line.station = ticket.station))`;

/** Paid for before it was handed over, which counts as served. A condition on a line alone, as is the next. */
export const IS_PAID_AHEAD = `(status = 'served'
  AND served_at >= (SELECT closed_at FROM orders WHERE id = order_id AND status = 'paid'))`;

/** A takeout that is paid in advance is still to be cooked. */
export const IS_PAID_UNCOOKED = `(ready_at IS NULL AND ${IS_PAID_AHEAD})`;
