import { PLATFORM } from "#src/ui/layout/insets.ts";
import { useWindowSize } from "#src/ui/layout/viewport.ts";

const MIN_FREE_ROTATION_SIDE = 600;

type OrientationLock = "default" | "portrait";

/** Phones are held upright; tablets and desktops turn freely. */
export function getDarvoOrientationLock(screen: {
  platform: string;
  width: number;
  height: number;
}): OrientationLock {
  if (screen.platform !== "android" && screen.platform !== "ios") return "default";
  const shortestSide = Math.min(screen.width, screen.height);
  return Number.isFinite(shortestSide) && shortestSide >= MIN_FREE_ROTATION_SIDE ? "default" : "portrait";
}

/** The lock that the window calls for. A desktop window can't be locked, so nothing is applied. */
export function useResponsiveOrientationLock(): OrientationLock {
  return getDarvoOrientationLock({ platform: PLATFORM, ...useWindowSize() });
}
