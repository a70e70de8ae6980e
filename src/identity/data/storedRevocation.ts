import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { DEVICE_REVOKED_CODE } from "../rules/revocation.ts";

/** Blocks the device, offline too, until the server gives it a workspace again. */
export async function storeRevocation(db: SqlHandle): Promise<void> {
  await db.runAsync("UPDATE device_settings SET status = 'disabled', blocked_reason = ?", [
    DEVICE_REVOKED_CODE,
  ]);
}
