import { useEffect, useRef } from "react";
import type { PushDevice } from "./pushDevice.ts";

/** Acts only on a platform that passes `loadPushDevice`; the desktop has no push service and passes none. */
export function usePushRegistration(enabled: boolean, loadPushDevice?: () => Promise<PushDevice>): void {
  const registered = useRef(false);
  useEffect(() => {
    if (!enabled || !loadPushDevice) return;
    let stopped = false;
    let listener: { remove(): void } | undefined;

    function start(device: PushDevice): void {
      if (stopped) return;
      if (!registered.current) void device.registerDeviceForPush();
      registered.current = true;
      listener = device.addPushResponseListener();
    }

    // Notifications are a convenience: the application works the same without them.
    loadPushDevice().then(start, () => {});
    return () => {
      stopped = true;
      listener?.remove();
    };
  }, [enabled, loadPushDevice]);
}
