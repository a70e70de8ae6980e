import { memo, useEffect, useState } from "react";
import { ScreenErrorBoundary } from "#src/identity/screens/ScreenErrorBoundary.tsx";
import type { Entry } from "#src/ui/navigation/navigationState.ts";
import { EntryContext } from "#src/ui/navigation/screenHooks.ts";
import { getLoadedScreen, loadScreen, type RouteTable, type ScreenLoader } from "./screenCode.ts";

/** Not `React.lazy`: Suspense holds a screen back for 300 ms, and a local chunk arrives in a few. */
function LazyScreen({ load }: { load: ScreenLoader }) {
  const [Screen, setScreen] = useState(() => getLoadedScreen(load));
  const [failure, setFailure] = useState<{ error: unknown }>();

  useEffect(() => {
    loadScreen(load).then(
      (screen) => setScreen(() => screen),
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
      <div data-route={entry.path} style={{ display: "contents" }}>
        <ScreenErrorBoundary>{load && <LazyScreen load={load} />}</ScreenErrorBoundary>
      </div>
    </EntryContext>
  );
});
