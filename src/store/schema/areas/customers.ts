/**
 * Creates the SQLite tables for customers, loyalty points and gift cards. Balances are stored
 * beside the movements that explain them, and no trigger here links the two, so code that writes
 * one must also write the other. Deleting a customer removes the loyalty account and ledger rows
 * but keeps the gift cards, with `customer_id` set to null; deleting a card removes its movements.
 * These actions run only on connections with foreign keys enabled. `IF NOT EXISTS` makes a rerun
 * harmless, but a column edited here does not reach a table that already exists.
 */
export const tables = `
CREATE TABLE IF NOT EXISTS customers (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT,
  name TEXT NOT NULL,
  phone TEXT NOT NULL,
  email TEXT NOT NULL,
  address TEXT NOT NULL,
  notes TEXT NOT NULL,
  birthday TEXT NOT NULL DEFAULT '',
  active INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE SET NULL
);

CREATE TABLE IF NOT EXISTS loyalty_programs (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  name TEXT NOT NULL,
  spend_amount_per_point INTEGER NOT NULL,
  redemption_value_per_point INTEGER NOT NULL,
  min_redeem_points INTEGER NOT NULL,
  active INTEGER NOT NULL,
  updated_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS customer_loyalty_accounts (
  customer_id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  points_balance INTEGER NOT NULL,
  lifetime_points INTEGER NOT NULL,
  updated_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (customer_id) REFERENCES customers(id) ON DELETE CASCADE,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE
);

-- One movement of each type per customer and order; rows without an order never collide.
CREATE TABLE IF NOT EXISTS loyalty_ledger (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT,
  customer_id TEXT NOT NULL,
  order_id TEXT,
  type TEXT NOT NULL CHECK (type IN ('earn', 'redeem', 'adjust')),
  points_delta INTEGER NOT NULL,
  amount_basis INTEGER NOT NULL,
  reason TEXT NOT NULL,
  created_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  UNIQUE (customer_id, order_id, type),
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE SET NULL,
  FOREIGN KEY (customer_id) REFERENCES customers(id) ON DELETE CASCADE,
  FOREIGN KEY (order_id) REFERENCES orders(id) ON DELETE SET NULL
);

CREATE TABLE IF NOT EXISTS gift_cards (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT,
  customer_id TEXT,
  code TEXT NOT NULL,
  initial_balance INTEGER NOT NULL,
  current_balance INTEGER NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('active', 'redeemed', 'void', 'expired')),
  notes TEXT NOT NULL,
  issued_at TEXT NOT NULL,
  expires_at TEXT,
  sync_status TEXT NOT NULL,
  UNIQUE (organization_id, code),
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE SET NULL,
  FOREIGN KEY (customer_id) REFERENCES customers(id) ON DELETE SET NULL
);

CREATE TABLE IF NOT EXISTS gift_card_movements (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT,
  gift_card_id TEXT NOT NULL,
  order_id TEXT,
  payment_id TEXT,
  type TEXT NOT NULL CHECK (type IN ('issue', 'redemption', 'adjust', 'void')),
  amount INTEGER NOT NULL,
  balance_after INTEGER NOT NULL,
  reason TEXT NOT NULL,
  created_by_user_id TEXT,
  created_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE SET NULL,
  FOREIGN KEY (gift_card_id) REFERENCES gift_cards(id) ON DELETE CASCADE,
  FOREIGN KEY (order_id) REFERENCES orders(id) ON DELETE SET NULL,
  FOREIGN KEY (payment_id) REFERENCES payments(id) ON DELETE SET NULL,
  FOREIGN KEY (created_by_user_id) REFERENCES users(id) ON DELETE SET NULL
);
`;

/**
 * Run these after the tables, since an index on a table that does not exist fails. Column order
 * matters: with `organization_id` and `active` fixed, the first index returns customers already
 * sorted by name, but a search by name alone cannot seek in it. The ledger and movement indexes
 * likewise give one customer's or one card's history in order of `created_at`. The phone index is
 * not unique, so two customers may share a number. `IF NOT EXISTS` compares only the name, so an
 * index whose columns change needs a new name or a drop first.
 */
export const indexes = `
CREATE INDEX IF NOT EXISTS idx_customers_organization ON customers (organization_id, active, name);
CREATE INDEX IF NOT EXISTS idx_customers_branch ON customers (branch_id, active, name);
CREATE INDEX IF NOT EXISTS idx_customers_phone ON customers (organization_id, phone);
CREATE INDEX IF NOT EXISTS idx_loyalty_programs_organization ON loyalty_programs (organization_id, active);
CREATE INDEX IF NOT EXISTS idx_loyalty_accounts_customer
  ON customer_loyalty_accounts (customer_id, points_balance);
CREATE INDEX IF NOT EXISTS idx_loyalty_ledger_customer ON loyalty_ledger (customer_id, created_at);
CREATE INDEX IF NOT EXISTS idx_gift_cards_code ON gift_cards (organization_id, code);
CREATE INDEX IF NOT EXISTS idx_gift_cards_customer ON gift_cards (customer_id, status);
CREATE INDEX IF NOT EXISTS idx_gift_card_movements_card ON gift_card_movements (gift_card_id, created_at);
`;
