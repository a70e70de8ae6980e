/**
 * Tables for events to send, server events already applied and the position of each pull. The
 * UNIQUE pair in the outbox refuses a second row for the same organization and idempotency_key.
 * Deleting a branch clears branch_id but keeps the event, while deleting the organization removes
 * its events. Applied records and cursors have no foreign keys and outlive both.
 */
export const tables = `
CREATE TABLE IF NOT EXISTS sync_outbox (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT,
  aggregate_type TEXT NOT NULL,
  aggregate_id TEXT NOT NULL,
  event_type TEXT NOT NULL,
  event_version INTEGER NOT NULL,
  payload_json TEXT NOT NULL,
  occurred_at TEXT NOT NULL,
  idempotency_key TEXT NOT NULL,
  status TEXT NOT NULL,
  attempts INTEGER NOT NULL,
  last_error TEXT,
  rejected_by TEXT,
  synced_at TEXT,
  created_at TEXT NOT NULL,
  UNIQUE (organization_id, idempotency_key),
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE SET NULL
);

-- The last server event applied to each record, which a later pull may skip. Of an open order also what it held, and
-- when it came: whatever differs from that was done since.
CREATE TABLE IF NOT EXISTS sync_applied_records (
  aggregate_type TEXT NOT NULL,
  aggregate_id TEXT NOT NULL,
  last_sync_event_id TEXT NOT NULL,
  payload_json TEXT,
  applied_at TEXT,
  PRIMARY KEY (aggregate_type, aggregate_id)
);

-- Where each scope's incremental pull stands; without a row it starts from the beginning.
CREATE TABLE IF NOT EXISTS sync_pull_cursors (
  scope TEXT PRIMARY KEY,
  since TEXT,
  continue_after TEXT,
  sequence_read_at TEXT,
  types_key TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
`;

/**
 * The first index gives events of one status oldest first, the second finds them by synced_at. The
 * third gathers the events of one record, whatever their status.
 */
export const indexes = `
CREATE INDEX IF NOT EXISTS idx_sync_outbox_status ON sync_outbox (status, created_at);
CREATE INDEX IF NOT EXISTS idx_sync_outbox_status_synced ON sync_outbox (status, synced_at);
CREATE INDEX IF NOT EXISTS idx_sync_outbox_aggregate ON sync_outbox (aggregate_type, aggregate_id);
`;
