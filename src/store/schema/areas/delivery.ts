/**
 * Defines the delivery side of an order: one row per order, keyed by order_id and removed with it.
 * Name, phone and address are stored here, so they outlast the customer row, whose deletion only
 * clears customer_id. The schema does not tie delivered_at to delivery_status, so writers must set
 * both together.
 */
export const tables = `
CREATE TABLE IF NOT EXISTS order_delivery_details (
  order_id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  customer_id TEXT,
  customer_name TEXT NOT NULL,
  phone TEXT NOT NULL,
  address TEXT NOT NULL,
  delivery_status TEXT NOT NULL
    CHECK (delivery_status IN ('preparing', 'ready', 'out_for_delivery', 'delivered', 'cancelled')),
  driver_user_id TEXT,
  notes TEXT NOT NULL,
  promised_at TEXT,
  delivered_at TEXT,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (order_id) REFERENCES orders(id) ON DELETE CASCADE,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (customer_id) REFERENCES customers(id) ON DELETE SET NULL,
  FOREIGN KEY (driver_user_id) REFERENCES users(id) ON DELETE SET NULL
);
`;

/**
 * The driver index serves a driver's deliveries by status; filtering on status alone cannot seek
 * in it or in the branch index.
 */
export const indexes = `
CREATE INDEX IF NOT EXISTS idx_order_delivery_details_branch
  ON order_delivery_details (branch_id, delivery_status);
CREATE INDEX IF NOT EXISTS idx_order_delivery_details_customer ON order_delivery_details (customer_id);
CREATE INDEX IF NOT EXISTS idx_order_delivery_details_driver
  ON order_delivery_details (driver_user_id, delivery_status);
`;
