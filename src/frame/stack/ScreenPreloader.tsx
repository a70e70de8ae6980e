import { useEffect } from "react";
import { useLocalWorkspace } from "#src/store/workspace/useLocalWorkspace.ts";
import type { RoutePath } from "#src/ui/navigation/routes.ts";
import { loadScreen, type RouteTable } from "./screenCode.ts";

/** Those that an employee lands on come first. */
const SERVICE_SCREENS: readonly RoutePath[] = [
  "/(tabs)/home",
  "/(tabs)/tables",
  "/(tabs)/kds",
  "/order",
  "/charge",
  "/(tabs)/pedidos",
];

/** Fetches the code of the service's screens while the first PIN is being typed, so that no tap waits for it. */
export function ScreenPreloader({ routes }: { routes: RouteTable }) {
  const isReady = useLocalWorkspace().status === "ready";
  useEffect(() => {
    // A screen that fails to load says so when it is opened.
    if (isReady) preloadWhenIdle(routes).catch(() => {});
  }, [isReady, routes]);
  return null;
}

async function preloadWhenIdle(routes: RouteTable): Promise<void> {
  for (const load of SERVICE_SCREENS.flatMap((path) => routes[path] ?? [])) {
    await new Promise((idle) => requestIdleCallback(idle));
    await loadScreen(load);
  }
}
