import type { PushRegistrationResult } from "./pushRegistration.ts";

/** What a platform's push service offers. */
export interface PushDevice {
  /** Answers how a notification is shown while the application is open. */
  configurePushNotificationHandler(): Record<"banner" | "list" | "sound" | "badge", boolean>;
  registerDeviceForPush(): Promise<PushRegistrationResult>;
  addPushResponseListener(): { remove(): void };
}

/**
 * The desktop has no push service.
 * @public
 */
export const desktopPushDevice: PushDevice = {
  configurePushNotificationHandler: () => ({ banner: true, list: true, sound: true, badge: false }),
  registerDeviceForPush: async () => ({ status: "skipped", reason: "web-unsupported", token: null }),
  addPushResponseListener: () => ({ remove() {} }),
};
