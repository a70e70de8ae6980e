/**
 * Tables for printers, ticket layout settings and the printed logo. Deleting a preparation area
 * leaves its printer in place with preparation_area_id NULL, whereas deleting the branch deletes
 * the printer. The settings and logo rows hang on no foreign key, so no cascade removes them.
 */
export const tables = `
-- Ticket layout follows chars_per_line; paper_width_mm is what the user is shown.
CREATE TABLE IF NOT EXISTS printers (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  name TEXT NOT NULL,
  station TEXT NOT NULL,
  preparation_area_id TEXT,
  connection TEXT NOT NULL,
  address TEXT NOT NULL,
  paper_width_mm INTEGER NOT NULL DEFAULT 80,
  chars_per_line INTEGER NOT NULL DEFAULT 48,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (preparation_area_id) REFERENCES preparation_areas(id) ON DELETE SET NULL
);

-- No foreign key: scope_id names an organization, a branch or a preparation area.
CREATE TABLE IF NOT EXISTS ticket_settings (
  scope_type TEXT NOT NULL CHECK (scope_type IN ('organization', 'branch', 'preparation_area')),
  scope_id TEXT NOT NULL,
  settings_json TEXT NOT NULL DEFAULT '{}',
  PRIMARY KEY (scope_type, scope_id)
);

CREATE TABLE IF NOT EXISTS print_logo (
  organization_id TEXT PRIMARY KEY NOT NULL,
  version TEXT NOT NULL,
  rasters_json TEXT NOT NULL DEFAULT '{}'
);
`;

/**
 * Serves both the list of a branch's printers and the cascade from branches. The other two tables
 * are found through their primary keys, which SQLite already indexes.
 */
export const indexes = `
CREATE INDEX IF NOT EXISTS idx_printers_branch ON printers (branch_id);
`;
