/**
 * Stores an order from opening to payment: its lines, the modifiers and combo components chosen on
 * each line, adjustments, and payments that can be split over lines. Everything hangs from the
 * order and cascades with it, down to payment_lines, which go when either their payment or their
 * line is deleted. Saving an order or a line by deleting and inserting it again would therefore
 * wipe its children, so changes need an update. Amounts are integers, which keeps sums exact.
 */
export const tables = `
-- The folio counts per branch and business day (folio_date). An order absorbed when tables are joined is
-- cancelled and names the receiving order in merged_into_order_id. Of those that never leave the device,
-- unreconciled marks an order that a pull may have left at odds with its lines and payments.
CREATE TABLE IF NOT EXISTS orders (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  folio INTEGER,
  folio_date TEXT,
  table_id TEXT,
  customer_id TEXT,
  service_type TEXT NOT NULL,
  status TEXT NOT NULL,
  guest_count INTEGER NOT NULL,
  opened_by_user_id TEXT,
  note TEXT,
  source TEXT,
  merged_into_order_id TEXT,
  opened_at TEXT NOT NULL,
  sent_at TEXT,
  closed_at TEXT,
  subtotal INTEGER NOT NULL,
  tip INTEGER NOT NULL,
  total INTEGER NOT NULL,
  sync_status TEXT NOT NULL,
  unreconciled INTEGER NOT NULL DEFAULT 0,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (table_id) REFERENCES dining_tables(id) ON DELETE SET NULL,
  FOREIGN KEY (customer_id) REFERENCES customers(id) ON DELETE SET NULL,
  FOREIGN KEY (opened_by_user_id) REFERENCES users(id) ON DELETE SET NULL
);

-- Names, price and area are copies taken at capture, so later menu edits never change a bill. Each
-- correction raises revision, from which the server derives one stock deduction.
CREATE TABLE IF NOT EXISTS order_lines (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  order_id TEXT NOT NULL,
  menu_item_id TEXT NOT NULL,
  name TEXT NOT NULL,
  kitchen_name TEXT,
  customer_name TEXT,
  quantity INTEGER NOT NULL,
  unit_price INTEGER NOT NULL,
  tax_rate_bps INTEGER NOT NULL DEFAULT 1600,
  station TEXT NOT NULL,
  show_on_sales_ticket INTEGER NOT NULL DEFAULT 1,
  requires_preparation INTEGER NOT NULL DEFAULT 1,
  preparation_area_id TEXT,
  preparation_area_name TEXT,
  course TEXT NOT NULL DEFAULT 'main'
    CHECK (course IN ('beverage', 'appetizer', 'main', 'dessert', 'other')),
  expected_prep_minutes INTEGER NOT NULL DEFAULT 12 CHECK (expected_prep_minutes > 0),
  status TEXT NOT NULL,
  notes TEXT,
  created_at TEXT NOT NULL,
  sent_at TEXT,
  fired_at TEXT,
  ready_at TEXT,
  served_at TEXT,
  revision INTEGER NOT NULL DEFAULT 0,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (order_id) REFERENCES orders(id) ON DELETE CASCADE,
  FOREIGN KEY (menu_item_id) REFERENCES menu_items(id) ON DELETE RESTRICT,
  FOREIGN KEY (preparation_area_id) REFERENCES preparation_areas(id) ON DELETE SET NULL
);

CREATE TABLE IF NOT EXISTS order_line_modifiers (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  order_line_id TEXT NOT NULL,
  modifier_group_id TEXT NOT NULL,
  modifier_id TEXT NOT NULL,
  group_name TEXT NOT NULL,
  name TEXT NOT NULL,
  price_delta INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (order_line_id) REFERENCES order_lines(id) ON DELETE CASCADE,
  FOREIGN KEY (modifier_group_id) REFERENCES modifier_groups(id) ON DELETE RESTRICT,
  FOREIGN KEY (modifier_id) REFERENCES modifiers(id) ON DELETE RESTRICT
);

CREATE TABLE IF NOT EXISTS order_line_combo_components (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  order_line_id TEXT NOT NULL,
  combo_group_id TEXT NOT NULL,
  combo_option_id TEXT NOT NULL,
  menu_item_id TEXT NOT NULL,
  group_name TEXT NOT NULL,
  name TEXT NOT NULL,
  kitchen_name TEXT,
  customer_name TEXT,
  quantity INTEGER NOT NULL,
  included_quantity INTEGER NOT NULL,
  extra_price INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (order_line_id) REFERENCES order_lines(id) ON DELETE CASCADE,
  FOREIGN KEY (combo_group_id) REFERENCES menu_combo_groups(id) ON DELETE RESTRICT,
  FOREIGN KEY (combo_option_id) REFERENCES menu_combo_options(id) ON DELETE RESTRICT,
  FOREIGN KEY (menu_item_id) REFERENCES menu_items(id) ON DELETE RESTRICT
);

-- Without an order_line_id the adjustment applies to the whole order.
CREATE TABLE IF NOT EXISTS order_adjustments (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  order_id TEXT NOT NULL,
  order_line_id TEXT,
  type TEXT NOT NULL,
  amount INTEGER NOT NULL,
  reason TEXT NOT NULL,
  created_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (order_id) REFERENCES orders(id) ON DELETE CASCADE,
  FOREIGN KEY (order_line_id) REFERENCES order_lines(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS payments (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  order_id TEXT NOT NULL,
  method TEXT NOT NULL,
  amount INTEGER NOT NULL,
  tip_amount INTEGER NOT NULL,
  status TEXT NOT NULL,
  external_reference TEXT,
  payment_terminal_id TEXT,
  created_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (order_id) REFERENCES orders(id) ON DELETE CASCADE,
  FOREIGN KEY (payment_terminal_id) REFERENCES payment_terminals(id) ON DELETE SET NULL
);

-- The share of a payment that pays one line, for split bills.
CREATE TABLE IF NOT EXISTS payment_lines (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  payment_id TEXT NOT NULL,
  order_line_id TEXT NOT NULL,
  quantity INTEGER NOT NULL,
  amount INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (payment_id) REFERENCES payments(id) ON DELETE CASCADE,
  FOREIGN KEY (order_line_id) REFERENCES order_lines(id) ON DELETE CASCADE
);
`;

/**
 * Children are indexed by the parent they are read and cascaded with, so loading or deleting an
 * order does not scan the tables of lines, adjustments and payments. Payment shares can be reached
 * from the payment or from the line, the latter to add up what has been paid on it. The indexes on
 * modifier_id and combo_option_id serve the RESTRICT checks when a menu choice is deleted. Orders
 * are found by status within a table or a branch, for instance to see what is open at a table; as
 * table_id may be null, orders without a table are found through the branch.
 */
export const indexes = `
CREATE INDEX IF NOT EXISTS idx_orders_table_status ON orders (table_id, status);
CREATE INDEX IF NOT EXISTS idx_orders_branch_status ON orders (branch_id, status);
CREATE INDEX IF NOT EXISTS idx_order_lines_order ON order_lines (order_id);
CREATE INDEX IF NOT EXISTS idx_order_line_modifiers_line ON order_line_modifiers (order_line_id);
CREATE INDEX IF NOT EXISTS idx_order_line_modifiers_modifier ON order_line_modifiers (modifier_id);
CREATE INDEX IF NOT EXISTS idx_order_line_combo_components_line
  ON order_line_combo_components (order_line_id);
CREATE INDEX IF NOT EXISTS idx_order_line_combo_components_option
  ON order_line_combo_components (combo_option_id);
CREATE INDEX IF NOT EXISTS idx_order_adjustments_order ON order_adjustments (order_id);
CREATE INDEX IF NOT EXISTS idx_order_adjustments_line ON order_adjustments (order_line_id);
CREATE INDEX IF NOT EXISTS idx_payments_order ON payments (order_id);
CREATE INDEX IF NOT EXISTS idx_payment_lines_payment ON payment_lines (payment_id);
CREATE INDEX IF NOT EXISTS idx_payment_lines_line ON payment_lines (order_line_id);
`;
