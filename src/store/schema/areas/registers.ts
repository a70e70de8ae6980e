/**
 * Tables for cash registers, the shifts worked on them and the card terminals of a branch. A shift
 * row exists before its cash is counted, so expected_cash, counted_cash, difference and closed_at
 * accept NULL and readers must allow for it. Deleting a register deletes its shifts too.
 * stale_authorized_by_user_id has no foreign key, so it keeps the id even after that user's row is
 * gone.
 */
export const tables = `
CREATE TABLE IF NOT EXISTS cash_registers (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  name TEXT NOT NULL,
  status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE
);

-- The stale_authorized columns record who let the shift go on after its business day had ended.
CREATE TABLE IF NOT EXISTS cash_shifts (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  cash_register_id TEXT NOT NULL,
  status TEXT NOT NULL,
  opening_amount INTEGER NOT NULL,
  expected_cash INTEGER,
  counted_cash INTEGER,
  difference INTEGER,
  opened_at TEXT NOT NULL,
  closed_at TEXT,
  note TEXT,
  sync_status TEXT NOT NULL,
  stale_authorized_at TEXT,
  stale_authorized_by_user_id TEXT,
  stale_authorized_reason TEXT,
  auto_closed INTEGER NOT NULL DEFAULT 0,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (cash_register_id) REFERENCES cash_registers(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS payment_terminals (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  name TEXT NOT NULL,
  provider TEXT NOT NULL,
  integration_type TEXT NOT NULL,
  provider_label TEXT NOT NULL,
  terminal_reference TEXT NOT NULL,
  notes TEXT NOT NULL,
  status TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE
);
`;

/**
 * With register and status fixed, shifts lie in opened_at order, so the latest one is read from
 * the end of that range without a sort. Terminals are narrowed by branch, then status; a search by
 * provider that leaves out status can seek on the branch only.
 */
export const indexes = `
CREATE INDEX IF NOT EXISTS idx_cash_registers_branch ON cash_registers (branch_id);
CREATE INDEX IF NOT EXISTS idx_cash_shifts_register ON cash_shifts (cash_register_id, status, opened_at);
CREATE INDEX IF NOT EXISTS idx_payment_terminals_branch ON payment_terminals (branch_id, status, provider);
`;
