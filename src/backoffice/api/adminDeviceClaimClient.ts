import * as read from "#src/lib/readers.ts";
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { readAdminApi } from "#src/store/api/adminReplies.ts";
import type { AdminDevicePairingForm } from "../rules/adminDeviceRules.ts";

const claim = read.record({
  pairingCode: read.text,
  qrPayload: read.text,
  expiresAt: read.text,
  ttlSeconds: read.number,
});

export type AdminDeviceClaim = read.Result<typeof claim>;

/** Creates the temporary code with which a new device links itself to a branch. */
export function claimAdminDevice(
  body: AdminDevicePairingForm,
  options: AdminApiOptions,
): Promise<AdminDeviceClaim> {
  return readAdminApi(claim, { ...options, method: "POST", path: "/v1/auth/device/claim", body });
}
