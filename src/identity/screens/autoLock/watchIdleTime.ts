import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { subscribeToForeground } from "#src/ui/foreground.ts";
import { AUTO_LOCK_IDLE_MS, isAutoLockedRole, shouldAutoLock } from "../../rules/signIn/autoLock.ts";
import { lockToPinScreen } from "../pinScreenNavigation.ts";

const CHECK_INTERVAL_MS = 30_000;

/**
 * Starts watching and answers the function that stops it. Only presses count as activity. The time is that of a
 * clock which nobody can set.
 */
export function watchIdleTime(): () => void {
  let lastActivity = performance.now();
  const restartClock = () => {
    lastActivity = performance.now();
  };

  const check = () => {
    const role = getCurrentLocalSession()?.role;
    if (shouldAutoLock(role, performance.now() - lastActivity, AUTO_LOCK_IDLE_MS)) {
      restartClock();
      lockToPinScreen();
    } else if (!isAutoLockedRole(role)) {
      // Time with nobody or a cashier signed in is not the next employee's idle time.
      restartClock();
    }
  };

  // The first press after the computer slept may come before any timer, and must not pass for activity.
  const press = () => {
    check();
    restartClock();
  };

  // Captured at the window, so that presses in sheets and on disabled controls are seen too.
  window.addEventListener("pointerdown", press, { capture: true });
  const timer = setInterval(check, CHECK_INTERVAL_MS);
  const unsubscribe = subscribeToForeground(check);
  return () => {
    window.removeEventListener("pointerdown", press, { capture: true });
    clearInterval(timer);
    unsubscribe();
  };
}
