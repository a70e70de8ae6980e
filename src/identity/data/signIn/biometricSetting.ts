/*
 * Stores which employee may use biometrics, by organization, and whether that is switched on.
 * SQLite has no boolean type, so the flag is written as 1 or 0 and turned back into a boolean on
 * reading. Switching it off keeps the chosen employee, while clearing forgets him; the login
 * refuses in both cases.
 */
import { nowIso } from "#src/lib/dates.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";

/** The one employee of an organization who may enter on this device without typing his PIN. */
export type LocalBiometricSetting = {
  organizationId: string;
  userId: string;
  /**
   * Null when the user has no name or no longer has a row, as the join keeps the setting either
   * way.
   */
  userDisplayName: string | null;
  enabled: boolean;
  updatedAt: string;
};

export async function loadLocalBiometricSetting(
  db: SqlHandle,
  organizationId: string,
): Promise<LocalBiometricSetting | null> {
  const row = await db.getFirstAsync<Omit<LocalBiometricSetting, "enabled"> & { enabled: number }>(
    `SELECT setting.organization_id AS organizationId, setting.user_id AS userId,
            users.display_name AS userDisplayName, setting.enabled, setting.updated_at AS updatedAt
     FROM local_biometric_settings setting
     LEFT JOIN users ON users.id = setting.user_id
     WHERE setting.organization_id = ?`,
    [organizationId],
  );
  // No row stays null, and only a stored 1 counts as enabled.
  return row && { ...row, enabled: row.enabled === 1 };
}

export async function saveLocalBiometricSetting(
  db: SqlHandle,
  setting: { organizationId: string; userId: string; enabled: boolean; updatedAt?: string },
): Promise<void> {
  const { organizationId, userId, enabled, updatedAt = nowIso() } = setting;
  // On a conflict SQLite deletes the old row and inserts a new one, so each value is given here
  // and nothing is carried over.
  await db.runAsync(
    `INSERT OR REPLACE INTO local_biometric_settings (organization_id, user_id, enabled, updated_at)
     VALUES (?, ?, ?, ?)`,
    [organizationId, userId, enabled ? 1 : 0, updatedAt],
  );
}

export async function clearLocalBiometricSetting(db: SqlHandle, organizationId: string): Promise<void> {
  await db.runAsync("DELETE FROM local_biometric_settings WHERE organization_id = ?", [organizationId]);
}
