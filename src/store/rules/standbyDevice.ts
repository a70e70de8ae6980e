/** What stands for this device while the server has not described it. */
export const STANDBY_DEVICE = {
  id: "local_device",
  name: "Tolmar",
  type: "terminal",
  platform: "unknown",
  status: "active",
  blockedAt: null,
  blockedReason: "",
} as const;
