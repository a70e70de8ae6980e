/*
 * Keeps the count of failed PINs and the end of the lock in the database, so that a restart
 * doesn't reset them. The state belongs to the organization, not to a user, because a wrong PIN
 * doesn't tell who typed it.
 */
import { nowIso } from "#src/lib/dates.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { type PinAttemptState, resetPinAttemptState } from "../../rules/signIn/pinLockout.ts";

export async function loadPinAttemptState(db: SqlHandle, organizationId: string): Promise<PinAttemptState> {
  const state = await db.getFirstAsync<PinAttemptState>(
    `SELECT failed_attempts AS failedAttempts, locked_until AS lockedUntil, updated_at AS updatedAt
     FROM pin_attempt_locks WHERE organization_id = ?`,
    [organizationId],
  );
  // No row means no failures yet, so callers get a fresh state and never null.
  return state ?? resetPinAttemptState();
}

export async function savePinAttemptState(db: SqlHandle, organizationId: string, state: PinAttemptState) {
  await db.runAsync(
    `INSERT OR REPLACE INTO pin_attempt_locks (organization_id, failed_attempts, locked_until, updated_at)
     VALUES (?, ?, ?, ?)`,
    [organizationId, state.failedAttempts, state.lockedUntil, state.updatedAt ?? nowIso()],
  );
}

/**
 * Deleting is enough to reset, since the next load then returns the fresh state.
 */
export async function clearPinAttemptState(db: SqlHandle, organizationId: string): Promise<void> {
  await db.runAsync("DELETE FROM pin_attempt_locks WHERE organization_id = ?", [organizationId]);
}
