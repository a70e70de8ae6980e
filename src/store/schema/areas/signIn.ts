/**
 * Tables that let this device check a PIN or biometrics by itself and count failed attempts.
 * Deleting a user removes that user's credentials and biometric setting, but not the attempt
 * count, which belongs to the organization. Biometrics also have one row per organization, so a
 * single user at a time can hold them.
 */
export const tables = `
-- A credential whose synced_at is too old is refused until the server confirms it again.
CREATE TABLE IF NOT EXISTS local_auth_credentials (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  user_id TEXT NOT NULL,
  email TEXT NOT NULL,
  pin_hash TEXT NOT NULL,
  pin_salt TEXT NOT NULL,
  created_at TEXT NOT NULL,
  synced_at TEXT NOT NULL DEFAULT '',
  must_change INTEGER NOT NULL DEFAULT 0,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (user_id) REFERENCES users(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS local_biometric_settings (
  organization_id TEXT PRIMARY KEY NOT NULL,
  user_id TEXT NOT NULL,
  enabled INTEGER NOT NULL,
  updated_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (user_id) REFERENCES users(id) ON DELETE CASCADE
);

-- One row per organization: a lockout stops every employee on this device.
CREATE TABLE IF NOT EXISTS pin_attempt_locks (
  organization_id TEXT PRIMARY KEY NOT NULL,
  failed_attempts INTEGER NOT NULL,
  locked_until TEXT,
  updated_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE
);
`;

/**
 * The two user indexes also serve the cascade from users. The last one holds locked_until beside
 * the organization, so a lock can be read from the index alone.
 */
export const indexes = `
CREATE INDEX IF NOT EXISTS idx_auth_credentials_user ON local_auth_credentials (user_id);
CREATE INDEX IF NOT EXISTS idx_local_biometric_settings_user ON local_biometric_settings (user_id);
CREATE INDEX IF NOT EXISTS idx_pin_attempt_locks_organization
  ON pin_attempt_locks (organization_id, locked_until);
`;
