import { topEntry } from "#src/ui/navigation/navigationState.ts";
import { RouteScreen } from "./stack/RouteScreen.tsx";
import { Scene } from "./stack/Scene.tsx";
import type { RouteTable } from "./stack/screenCode.ts";
import { useNavigationState } from "./stack/useNavigationState.ts";
import { ThemedPage } from "./ThemedPage.tsx";

/** A customer's browser gets its one page: no database, no probes and none of the staff's code. */
export function PublicLayout({ routes }: { routes: RouteTable }) {
  const entry = topEntry(useNavigationState());
  return (
    <ThemedPage>
      <Scene key={entry.key} current>
        <RouteScreen entry={entry} routes={routes} />
      </Scene>
    </ThemedPage>
  );
}
