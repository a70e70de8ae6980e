/*
 * Draws the pills that switch between the tabs of one hub. The role comes from the current session
 * and the number of waiting orders from context, while `hubs.ts` decides which tabs the role sees.
 */
import { use } from "react";
import { getTabRoute, type TabId } from "#src/store/rules/screenPaths.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { TabPill } from "#src/ui/controls/Chip.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { NO_SESSION_FALLBACK_ROLE } from "../../rules/roleAccess.ts";
import { getHubDefinition, getVisibleHubTabsForRole, type HubId, shouldShowHubSubTabs } from "./hubs.ts";
import { PendingOnlineOrders } from "./pendingOnlineOrders.ts";

/** The sub-tabs at the top of a hub's screens; nothing for a role that may open only one of them. */
export function HubTabs({ hub, active }: { hub: HubId; active: TabId }) {
  const pendingOrders = use(PendingOnlineOrders);
  // With nobody signed in the fallback role decides, so the strip can still render.
  const role = getCurrentLocalSession()?.role ?? NO_SESSION_FALLBACK_ROLE;
  // The hub `cocina` has the single tab `kds`, so it shows no strip for any role.
  if (!shouldShowHubSubTabs(role, hub)) return null;
  // The order count belongs to `pedidos` alone; other pills get 0. Pressing the active pill does
  // nothing, which keeps a second copy of the same route from being pushed.
  return (
    <Row wrap role="tablist" aria-label={getHubDefinition(hub).label}>
      {getVisibleHubTabsForRole(role, hub).map(({ tab, label }) => (
        <TabPill
          key={tab}
          label={label}
          active={tab === active}
          badge={tab === "pedidos" ? pendingOrders : 0}
          onPress={() => tab === active || router.push(getTabRoute(tab))}
        />
      ))}
    </Row>
  );
}
