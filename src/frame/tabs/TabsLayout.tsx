/*
 * Lays out the tab bar with the screens of the visited tabs. Each visited tab that the role may
 * open stays mounted in its own scene, so returning to it finds its state, and only the current
 * one is uncovered. The count of pending online orders is obtained here and reaches the hub
 * buttons through context. Without a session nothing is drawn, and an effect leads to "/".
 */
import { useEffect } from "react";
import { usePendingOnlineOrdersCount } from "#src/customers/screens/onlineOrders/usePendingOnlineOrdersCount.ts";
import { canRoleAccessTab } from "#src/identity/rules/roleAccess.ts";
import { TAB_TITLES } from "#src/identity/screens/hubs/hubs.ts";
import { PendingOnlineOrders } from "#src/identity/screens/hubs/pendingOnlineOrders.ts";
import type { TabId } from "#src/store/rules/screenPaths.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import type { Entry } from "#src/ui/navigation/navigationState.ts";
import { router } from "#src/ui/navigation/router.ts";
import { tabOfPath } from "#src/ui/navigation/routes.ts";
import { canOpenRoute } from "../guard/routeAccess.ts";
import { RouteScreen } from "../stack/RouteScreen.tsx";
import { Scene } from "../stack/Scene.tsx";
import type { RouteTable } from "../stack/screenCode.ts";
import { PosTabBar } from "./PosTabBar.tsx";
import styles from "./TabsLayout.module.css";

interface TabsLayoutProps {
  currentTab: TabId;
  visited: readonly Entry[];
  routes: RouteTable;
}

export function TabsLayout({ currentTab, visited, routes }: TabsLayoutProps) {
  const session = getCurrentLocalSession();
  // Access is passed as an argument because a hook can't be called conditionally; for the same
  // reason this stands before the early return.
  const pendingOnlineOrders = usePendingOnlineOrdersCount(
    session !== null && canRoleAccessTab(session.role, "pedidos"),
  );

  // Navigating changes state that the parent draws from, so it waits for an effect and doesn't
  // happen during rendering.
  useEffect(() => {
    if (!session) router.replace("/");
  }, [session]);

  if (!session) return null;
  // Being visited grants nothing: a tab closed to this role gets no scene, so its code isn't
  // loaded from here.
  const allowed = visited.filter(({ path }) => canOpenRoute(path, session.role));
  return (
    <PendingOnlineOrders value={pendingOnlineOrders}>
      <div className={styles.layout}>
        <PosTabBar session={session} currentTab={currentTab} />
        <div role="tabpanel" aria-label={TAB_TITLES[currentTab]} className={styles.scenes}>
          {allowed.map((entry) => (
            <Scene key={entry.key} current={tabOfPath(entry.path) === currentTab}>
              <RouteScreen entry={entry} routes={routes} />
            </Scene>
          ))}
        </div>
      </div>
    </PendingOnlineOrders>
  );
}
