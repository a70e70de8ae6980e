/**
 * Keeps the records of what happened in a branch: cash moved, documents printed, actions by users
 * and stock changes. Most links to orders, shifts, registers and printers are nullable and are
 * cleared when the target goes, so the record itself stays. Deleting the branch or organization
 * does remove the rows. Print jobs carry no sync_status, unlike the other three tables.
 */
export const tables = `
CREATE TABLE IF NOT EXISTS cash_movements (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  cash_register_id TEXT,
  cash_shift_id TEXT,
  order_id TEXT,
  type TEXT NOT NULL,
  method TEXT NOT NULL,
  amount INTEGER NOT NULL,
  reason TEXT,
  created_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (cash_register_id) REFERENCES cash_registers(id) ON DELETE SET NULL,
  FOREIGN KEY (cash_shift_id) REFERENCES cash_shifts(id) ON DELETE SET NULL,
  FOREIGN KEY (order_id) REFERENCES orders(id) ON DELETE SET NULL
);

CREATE TABLE IF NOT EXISTS print_jobs (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  printer_id TEXT,
  order_id TEXT,
  type TEXT NOT NULL,
  status TEXT NOT NULL,
  payload TEXT NOT NULL,
  attempts INTEGER NOT NULL,
  last_error TEXT,
  created_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (printer_id) REFERENCES printers(id) ON DELETE SET NULL,
  FOREIGN KEY (order_id) REFERENCES orders(id) ON DELETE SET NULL
);

CREATE TABLE IF NOT EXISTS audit_events (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  actor_user_id TEXT NOT NULL,
  actor_display_name TEXT NOT NULL,
  actor_role TEXT NOT NULL,
  action TEXT NOT NULL,
  entity_type TEXT NOT NULL,
  entity_id TEXT NOT NULL,
  reason TEXT,
  metadata_json TEXT NOT NULL,
  created_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (actor_user_id) REFERENCES users(id) ON DELETE RESTRICT
);

-- The unique key lets a line deduct each ingredient once; rows without a line never collide.
CREATE TABLE IF NOT EXISTS inventory_movements (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  ingredient_id TEXT NOT NULL,
  order_id TEXT,
  order_line_id TEXT,
  type TEXT NOT NULL,
  quantity_delta REAL NOT NULL,
  unit TEXT NOT NULL,
  unit_cost INTEGER NOT NULL,
  reason TEXT NOT NULL,
  created_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  UNIQUE (order_line_id, ingredient_id, type),
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (ingredient_id) REFERENCES ingredients(id) ON DELETE RESTRICT,
  FOREIGN KEY (order_id) REFERENCES orders(id) ON DELETE SET NULL,
  FOREIGN KEY (order_line_id) REFERENCES order_lines(id) ON DELETE SET NULL
);
`;

/**
 * Columns compared for equality come first and created_at last, so a date range is read as one
 * stretch of the index. As created_at is text, this works only while all timestamps share a format
 * whose text order is time order.
 */
export const indexes = `
CREATE INDEX IF NOT EXISTS idx_cash_movements_branch ON cash_movements (branch_id, created_at);
CREATE INDEX IF NOT EXISTS idx_cash_movements_shift ON cash_movements (cash_shift_id, created_at);
CREATE INDEX IF NOT EXISTS idx_print_jobs_status ON print_jobs (branch_id, status);
CREATE INDEX IF NOT EXISTS idx_audit_events_branch ON audit_events (branch_id, created_at);
CREATE INDEX IF NOT EXISTS idx_audit_events_actor ON audit_events (actor_user_id, created_at);
CREATE INDEX IF NOT EXISTS idx_audit_events_entity ON audit_events (entity_type, entity_id, created_at);
CREATE INDEX IF NOT EXISTS idx_inventory_movements_ingredient
  ON inventory_movements (ingredient_id, created_at);
CREATE INDEX IF NOT EXISTS idx_inventory_movements_branch
  ON inventory_movements (branch_id, type, created_at);
`;
