/**
 * Tables for suppliers, what is bought from them, other expenses, and an outbox of expenses
 * awaiting their send. Deleting a supplier keeps the purchases and expenses and clears their
 * supplier_id, so the amounts survive. Deleting a purchase takes its lines along, but an
 * ingredient cannot be deleted while a line still names it. Quantities are REAL and amounts
 * INTEGER, and SQLite stores a fraction in an INTEGER column as it comes: 2.5 units at 1999 give
 * 4997.5, which would be kept as a REAL unless it is rounded before the insert.
 */
export const tables = `
CREATE TABLE IF NOT EXISTS suppliers (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  name TEXT NOT NULL,
  contact_name TEXT NOT NULL,
  phone TEXT NOT NULL,
  email TEXT NOT NULL,
  notes TEXT NOT NULL,
  active INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS supplier_purchases (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  supplier_id TEXT,
  total_amount INTEGER NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('draft', 'posted', 'cancelled')),
  notes TEXT NOT NULL,
  purchased_at TEXT NOT NULL,
  created_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (supplier_id) REFERENCES suppliers(id) ON DELETE SET NULL
);

CREATE TABLE IF NOT EXISTS supplier_purchase_lines (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  purchase_id TEXT NOT NULL,
  ingredient_id TEXT NOT NULL,
  quantity REAL NOT NULL,
  unit TEXT NOT NULL,
  unit_cost INTEGER NOT NULL,
  total_amount INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (purchase_id) REFERENCES supplier_purchases(id) ON DELETE CASCADE,
  FOREIGN KEY (ingredient_id) REFERENCES ingredients(id) ON DELETE RESTRICT
);

CREATE TABLE IF NOT EXISTS expenses (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  supplier_id TEXT,
  category TEXT NOT NULL,
  amount INTEGER NOT NULL,
  tax_amount INTEGER NOT NULL DEFAULT 0,
  payment_method TEXT NOT NULL,
  description TEXT NOT NULL,
  receipt_uri TEXT NOT NULL DEFAULT '',
  spent_at TEXT NOT NULL,
  created_by_user_id TEXT,
  created_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (supplier_id) REFERENCES suppliers(id) ON DELETE SET NULL,
  FOREIGN KEY (created_by_user_id) REFERENCES users(id) ON DELETE SET NULL
);

-- Back-office expenses captured offline. The id becomes the server's, so a repeated send cannot double
-- one. No foreign keys: an entry must outlive the branch or supplier it names.
CREATE TABLE IF NOT EXISTS admin_expense_outbox (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT,
  supplier_id TEXT,
  supplier_name_text TEXT NOT NULL DEFAULT '',
  category TEXT NOT NULL,
  amount_cents INTEGER NOT NULL,
  tax_cents INTEGER NOT NULL DEFAULT 0,
  payment_method TEXT NOT NULL,
  occurred_at TEXT NOT NULL,
  notes TEXT NOT NULL DEFAULT '',
  status TEXT NOT NULL DEFAULT 'posted',
  is_inventory_purchase INTEGER NOT NULL DEFAULT 0,
  photo_uri TEXT NOT NULL DEFAULT '',
  state TEXT NOT NULL DEFAULT 'pending',
  attempts INTEGER NOT NULL DEFAULT 0,
  next_attempt_at TEXT NOT NULL DEFAULT '',
  last_error TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
`;

/**
 * Suppliers come out by name only within one value of active; a list that mixes both values needs
 * a sort. The ingredient index also serves the RESTRICT rule, since each deletion of an ingredient
 * must look for lines that name it, and the supplier index on expenses serves SET NULL in the same
 * way. In the outbox index, entries of one state are ordered by next_attempt_at, and created_at
 * only settles ties. A query for all entries due up to some instant therefore does not get them
 * oldest first unless it sorts them itself.
 */
export const indexes = `
CREATE INDEX IF NOT EXISTS idx_suppliers_organization ON suppliers (organization_id, active, name);
CREATE INDEX IF NOT EXISTS idx_supplier_purchases_branch ON supplier_purchases (branch_id, purchased_at);
CREATE INDEX IF NOT EXISTS idx_supplier_purchase_lines_purchase ON supplier_purchase_lines (purchase_id);
CREATE INDEX IF NOT EXISTS idx_supplier_purchase_lines_ingredient ON supplier_purchase_lines (ingredient_id);
CREATE INDEX IF NOT EXISTS idx_expenses_branch ON expenses (branch_id, spent_at);
CREATE INDEX IF NOT EXISTS idx_expenses_supplier ON expenses (supplier_id, spent_at);
CREATE INDEX IF NOT EXISTS idx_admin_expense_outbox_pending
  ON admin_expense_outbox (state, next_attempt_at, created_at);
`;
