import { type ComponentType, memo, useEffect, useState } from "react";
import type { Entry } from "#src/ui/navigation/navigationState.ts";
import type { RoutePath } from "#src/ui/navigation/routes.ts";
import { EntryContext } from "#src/ui/navigation/screenHooks.ts";
import { ScreenErrorBoundary } from "../errors/ScreenErrorBoundary.tsx";

type ScreenLoader = () => Promise<{ default: ComponentType }>;
export type RouteTable = Partial<Record<RoutePath, ScreenLoader>>;

const loadedScreens = new Map<ScreenLoader, ComponentType>();

/** Not `React.lazy`: Suspense holds a screen back for 300 ms, and a local chunk arrives in a few. */
function LazyScreen({ load }: { load: ScreenLoader }) {
  const [Screen, setScreen] = useState(() => loadedScreens.get(load));
  const [failure, setFailure] = useState<{ error: unknown }>();

  useEffect(() => {
    load().then(
      (module) => {
        loadedScreens.set(load, module.default);
        setScreen(() => module.default);
      },
      (error: unknown) => setFailure({ error }),
    );
  }, [load]);

  if (failure) throw failure.error;
  return Screen ? <Screen /> : null;
}

/** Memoised, so that navigating redraws no screen but those that watch their focus or params. */
export const RouteScreen = memo(function RouteScreen({
  entry,
  routes,
}: {
  entry: Entry;
  routes: RouteTable;
}) {
  const load = routes[entry.path];
  return (
    <EntryContext value={entry}>
      <ScreenErrorBoundary>{load && <LazyScreen load={load} />}</ScreenErrorBoundary>
    </EntryContext>
  );
});
