/**
 * Stores the tickets an order sends to the kitchen and the alert preferences of the screen that
 * shows them. Tickets go with their order, but losing a preparation area only clears
 * preparation_area_id, and preparation_area_name still says where the ticket belonged. A ticket
 * inserted without sync_status counts as 'pending'. The settings table has no foreign keys, so
 * deleting an organization leaves it untouched.
 */
export const tables = `
CREATE TABLE IF NOT EXISTS kitchen_tickets (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  order_id TEXT NOT NULL,
  station TEXT NOT NULL,
  preparation_area_id TEXT,
  preparation_area_name TEXT,
  status TEXT NOT NULL,
  course TEXT NOT NULL DEFAULT 'main'
    CHECK (course IN ('beverage', 'appetizer', 'main', 'dessert', 'other')),
  expected_ready_at TEXT,
  started_at TEXT,
  ready_at TEXT,
  served_at TEXT,
  recalled_at TEXT,
  created_at TEXT NOT NULL,
  sync_status TEXT NOT NULL DEFAULT 'pending',
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (order_id) REFERENCES orders(id) ON DELETE CASCADE,
  FOREIGN KEY (preparation_area_id) REFERENCES preparation_areas(id) ON DELETE SET NULL
);

-- A single row, 'default': the preferences belong to the device, not to an employee.
CREATE TABLE IF NOT EXISTS kds_alert_settings (
  id TEXT PRIMARY KEY NOT NULL,
  enabled INTEGER NOT NULL,
  sound_enabled INTEGER NOT NULL,
  vibration_enabled INTEGER NOT NULL,
  station_kitchen INTEGER NOT NULL,
  station_bar INTEGER NOT NULL,
  station_expo INTEGER NOT NULL,
  alert_ready INTEGER NOT NULL,
  alert_overdue INTEGER NOT NULL,
  alert_recall INTEGER NOT NULL,
  alert_attention INTEGER NOT NULL,
  sound_name TEXT NOT NULL,
  sound_repeat INTEGER NOT NULL DEFAULT 1,
  font_scale TEXT NOT NULL DEFAULT 'md',
  polling_interval_ms INTEGER NOT NULL,
  updated_at TEXT NOT NULL
);
`;

/**
 * The course index yields tickets in created_at order only when branch, area, course and status
 * are all fixed; the station index answers the broader question of one station's tickets by
 * status.
 */
export const indexes = `
CREATE INDEX IF NOT EXISTS idx_kitchen_tickets_station ON kitchen_tickets (branch_id, station, status);
CREATE INDEX IF NOT EXISTS idx_kitchen_tickets_course
  ON kitchen_tickets (branch_id, preparation_area_id, course, status, created_at);
`;
