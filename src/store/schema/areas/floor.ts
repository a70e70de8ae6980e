/**
 * Describes the layout of a branch: rooms hold dining tables, and preparation areas are opened to
 * users through an access table. Deleting a room deletes its tables, so any table worth keeping
 * must first get another room_id. The number is text, which admits values like 'A1' but sorts '10'
 * before '2'. Position and shape may be null, so readers must handle a table with no layout. The
 * access key is the pair of user and area, so granting the same area twice fails unless the insert
 * tolerates conflicts.
 */
export const tables = `
CREATE TABLE IF NOT EXISTS rooms (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  name TEXT NOT NULL,
  sort_order INTEGER NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS dining_tables (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  room_id TEXT NOT NULL,
  number TEXT NOT NULL,
  seats INTEGER NOT NULL,
  status TEXT NOT NULL,
  layout_x REAL,
  layout_y REAL,
  shape TEXT CHECK (shape IS NULL OR shape IN ('square', 'rect', 'round')),
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (room_id) REFERENCES rooms(id) ON DELETE CASCADE
);

-- Kitchen tickets are made per area; station only routes them, whatever the area is called.
CREATE TABLE IF NOT EXISTS preparation_areas (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  name TEXT NOT NULL,
  station TEXT NOT NULL DEFAULT 'kitchen',
  sort_order INTEGER NOT NULL,
  active INTEGER NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS user_preparation_area_access (
  organization_id TEXT NOT NULL,
  user_id TEXT NOT NULL,
  preparation_area_id TEXT NOT NULL,
  created_at TEXT NOT NULL,
  PRIMARY KEY (user_id, preparation_area_id),
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (user_id) REFERENCES users(id) ON DELETE CASCADE,
  FOREIGN KEY (preparation_area_id) REFERENCES preparation_areas(id) ON DELETE CASCADE
);
`;

/**
 * The preparation area index can return one branch's active areas already in sort_order. Access
 * needs an index of its own by area because the primary key starts with user_id and cannot seek on
 * the area alone.
 */
export const indexes = `
CREATE INDEX IF NOT EXISTS idx_rooms_branch ON rooms (branch_id);
CREATE INDEX IF NOT EXISTS idx_tables_branch ON dining_tables (branch_id);
CREATE INDEX IF NOT EXISTS idx_preparation_areas_branch ON preparation_areas (branch_id, active, sort_order);
CREATE INDEX IF NOT EXISTS idx_user_preparation_area_access_user ON user_preparation_area_access (user_id);
CREATE INDEX IF NOT EXISTS idx_user_preparation_area_access_area
  ON user_preparation_area_access (preparation_area_id);
`;
