/*
 * Draws the navigation stack as layered scenes, with the top entry's scene current and the others
 * mounted beneath it. An entry on a tab path renders the whole tab layout, fed with the visited
 * tabs of the same state; another entry renders its own screen if the role may open it.
 */
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { PLATFORM } from "#src/ui/layout/insets.ts";
import { topEntry } from "#src/ui/navigation/navigationState.ts";
import { tabOfPath } from "#src/ui/navigation/routes.ts";
import { useTheme } from "#src/ui/theme/ThemeProvider.tsx";
import { canOpenRoute } from "../guard/routeAccess.ts";
import { TabsLayout } from "../tabs/TabsLayout.tsx";
import { RouteScreen } from "./RouteScreen.tsx";
import { Scene } from "./Scene.tsx";
import type { RouteTable } from "./screenCode.ts";
import { createDarvoStackScreenOptions, SCREEN_ANIMATIONS } from "./screenOptions.ts";
import { useNavigationState } from "./useNavigationState.ts";

/** Every open screen, bottom first. One that the signed-in role may not open is never mounted. */
export function ScreenStack({ routes }: { routes: RouteTable }) {
  const state = useNavigationState();
  const { animation } = createDarvoStackScreenOptions({ platform: PLATFORM, tokens: useTheme().t });
  const role = getCurrentLocalSession()?.role;

  return state.stack.map((entry) => {
    // All tabs share the key "tabs", so switching between them keeps the layout mounted. This
    // relies on the stack holding at most one tab entry, since two would have the same key.
    const tab = tabOfPath(entry.path);
    return (
      <Scene
        key={tab ? "tabs" : entry.key}
        current={entry.key === topEntry(state).key}
        animation={SCREEN_ANIMATIONS[entry.path] ?? animation}
      >
        {tab ? (
          <TabsLayout currentTab={tab} visited={state.tabs} routes={routes} />
        ) : (
          canOpenRoute(entry.path, role) && <RouteScreen entry={entry} routes={routes} />
        )}
      </Scene>
    );
  });
}
