/**
 * A ticket keeps no list of its lines: they share its order, area, course and instant of sending.
 * This is a condition on the tables aliased `line` and `ticket`.
 */
export const IS_LINE_OF_TICKET = `line.order_id = ticket.order_id
  AND line.course = ticket.course AND line.sent_at = ticket.created_at
  AND (line.preparation_area_id = ticket.preparation_area_id
    OR (line.preparation_area_id IS NULL AND line.station = ticket.station))`;

/**
 * A takeout that is paid in advance counts as served, and is still to be cooked. This is a condition on a line alone, in
 * parentheses.
 */
export const IS_PAID_UNCOOKED = `(status = 'served' AND ready_at IS NULL
  AND served_at = (SELECT closed_at FROM orders WHERE id = order_id AND status = 'paid'))`;
