/**
 * Indexes that are no part of the stored format and exist only to keep a query from growing with the
 * restaurant's history. Add one here with a line on what it serves. An existing database keeps an index
 * by its name, so a changed definition needs a new name.
 */
export const SPEED_INDEXES = `
-- The migration's backfills, which run at every online sign-in. These hold only rows still to be filled.
CREATE INDEX IF NOT EXISTS idx_order_lines_without_area ON order_lines (branch_id)
  WHERE requires_preparation = 1 AND preparation_area_id IS NULL;
CREATE INDEX IF NOT EXISTS idx_order_lines_without_names ON order_lines (order_id)
  WHERE min(coalesce(kitchen_name, ''), coalesce(customer_name, '')) = '';

-- The next folio of a business day.
CREATE INDEX IF NOT EXISTS idx_orders_folio ON orders (branch_id, folio_date, folio);

-- An order's tickets, when it is served, corrected, merged or paid.
CREATE INDEX IF NOT EXISTS idx_kitchen_tickets_order ON kitchen_tickets (order_id);

-- The kitchen display: what is being cooked, and the last served tickets of a branch or of some areas.
CREATE INDEX IF NOT EXISTS idx_order_lines_in_kitchen ON order_lines (order_id)
  WHERE status IN ('sent', 'in_preparation', 'ready');
CREATE INDEX IF NOT EXISTS idx_kitchen_tickets_served
  ON kitchen_tickets (branch_id, status, COALESCE(served_at, created_at));
CREATE INDEX IF NOT EXISTS idx_kitchen_tickets_served_by_area
  ON kitchen_tickets (branch_id, status, preparation_area_id, COALESCE(served_at, created_at));
`;
