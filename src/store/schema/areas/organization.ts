/**
 * Script text for the organization, its branches, devices, users and staff time.
 * createLocalSchemaSql joins it ahead of the other areas' tables, and its closing INSERT relies on
 * schema_meta being created here. With foreign keys on, deleting an organization removes its rows
 * in each of these tables but schema_meta. Deleting a user takes that user's shifts, breaks and
 * branch access along, while a shift that the user merely opened or closed for somebody else
 * stays, with that column set to NULL. Setting deleted_at on a branch is an ordinary update, so no
 * cascade runs and its shifts and access rows remain.
 */
export const tables = `
-- This device's own small settings and marks.
CREATE TABLE IF NOT EXISTS schema_meta (
  key TEXT PRIMARY KEY NOT NULL,
  value TEXT NOT NULL
);

CREATE TABLE IF NOT EXISTS organizations (
  id TEXT PRIMARY KEY NOT NULL,
  name TEXT NOT NULL,
  country TEXT NOT NULL,
  currency TEXT NOT NULL,
  timezone TEXT NOT NULL,
  business_day_cutoff_hour INTEGER,
  cash_auto_close_enabled INTEGER,
  created_at TEXT NOT NULL
);

-- The only soft-deleted table: a branch is live while deleted_at is NULL.
CREATE TABLE IF NOT EXISTS branches (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  name TEXT NOT NULL,
  address TEXT NOT NULL,
  timezone TEXT NOT NULL,
  created_at TEXT NOT NULL,
  deleted_at TEXT,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE
);

-- The row with the newest updated_at is the one in force.
CREATE TABLE IF NOT EXISTS device_settings (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  device_id TEXT,
  branch_id TEXT,
  name TEXT NOT NULL,
  type TEXT NOT NULL,
  platform TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'active' CHECK (status IN ('active', 'disabled')),
  blocked_at TEXT,
  blocked_reason TEXT NOT NULL DEFAULT '',
  updated_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE SET NULL
);

CREATE TABLE IF NOT EXISTS users (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  display_name TEXT NOT NULL,
  role TEXT NOT NULL,
  pin_enabled INTEGER NOT NULL,
  status TEXT NOT NULL DEFAULT 'active' CHECK (status IN ('active', 'disabled')),
  blocked_at TEXT,
  blocked_reason TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS user_branch_access (
  organization_id TEXT NOT NULL,
  user_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  created_at TEXT NOT NULL,
  PRIMARY KEY (user_id, branch_id),
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (user_id) REFERENCES users(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS staff_shifts (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  user_id TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('open', 'closed')),
  clock_in_at TEXT NOT NULL,
  clock_out_at TEXT,
  opened_by_user_id TEXT,
  closed_by_user_id TEXT,
  notes TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (user_id) REFERENCES users(id) ON DELETE CASCADE,
  FOREIGN KEY (opened_by_user_id) REFERENCES users(id) ON DELETE SET NULL,
  FOREIGN KEY (closed_by_user_id) REFERENCES users(id) ON DELETE SET NULL
);

CREATE TABLE IF NOT EXISTS staff_breaks (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  staff_shift_id TEXT NOT NULL,
  user_id TEXT NOT NULL,
  started_at TEXT NOT NULL,
  ended_at TEXT,
  reason TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (staff_shift_id) REFERENCES staff_shifts(id) ON DELETE CASCADE,
  FOREIGN KEY (user_id) REFERENCES users(id) ON DELETE CASCADE
);
`;

/**
 * Column order decides what each index can serve: the columns compared for equality come first,
 * the one that sorts or bounds comes last. Shifts of one user with status 'open' are thus read in
 * clock_in_at order without a sort, but a search by status alone cannot seek here. SQLite treats
 * deleted_at IS NULL like an equality, so the live branches of an organization come out by
 * created_at. The primary key of user_branch_access starts with user_id, so searching by branch
 * needs its own index; SQLite adds none for foreign keys, and deleting a branch would otherwise
 * scan the whole table.
 */
export const indexes = `
CREATE INDEX IF NOT EXISTS idx_branches_organization ON branches (organization_id);
CREATE INDEX IF NOT EXISTS idx_branches_active ON branches (organization_id, deleted_at, created_at);
CREATE INDEX IF NOT EXISTS idx_device_settings_branch ON device_settings (branch_id);
CREATE INDEX IF NOT EXISTS idx_users_organization ON users (organization_id);
CREATE INDEX IF NOT EXISTS idx_user_branch_access_user ON user_branch_access (user_id);
CREATE INDEX IF NOT EXISTS idx_user_branch_access_branch ON user_branch_access (branch_id);
CREATE INDEX IF NOT EXISTS idx_staff_shifts_user_status ON staff_shifts (user_id, status, clock_in_at);
CREATE INDEX IF NOT EXISTS idx_staff_shifts_branch_status ON staff_shifts (branch_id, status, clock_in_at);
CREATE INDEX IF NOT EXISTS idx_staff_breaks_shift ON staff_breaks (staff_shift_id, started_at);
`;
