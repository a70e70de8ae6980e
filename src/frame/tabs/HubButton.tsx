/*
 * Draws one hub as a tab button that opens the tab where the role enters that hub. The number of
 * pending orders comes through context from the tabs layout, so the bar in between doesn't pass it
 * along.
 */
import { use } from "react";
import { type AppHub, getHubEntryTabForRole } from "#src/identity/screens/hubs/hubs.ts";
import { PendingOnlineOrders } from "#src/identity/screens/hubs/pendingOnlineOrders.ts";
import { getTabRoute } from "#src/store/rules/screenPaths.ts";
import { cx } from "#src/ui/classNames.ts";
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { CountBadge } from "#src/ui/display/Pill.tsx";
import { router } from "#src/ui/navigation/router.ts";
import styles from "./HubButton.module.css";

interface HubButtonProps {
  hub: AppHub;
  role: string;
  active: boolean;
  /**
   * True in the side rail, which has larger icons (26 against 24); false in the bottom bar.
   */
  rail: boolean;
}

export function HubButton({ hub, role, active, rail }: HubButtonProps) {
  const pendingOrders = use(PendingOnlineOrders);
  // Depends on the role as well as the hub. Without an entry tab the button still shows, but
  // pressing it does nothing.
  const entryTab = getHubEntryTabForRole(role, hub.id);
  return (
    <Pressable
      role="tab"
      aria-selected={active}
      accessibilityLabel={hub.label}
      className={cx(styles.button, rail ? styles.rail : styles.bottom)}
      onPress={() => entryTab && router.push(getTabRoute(entryTab))}
    >
      <span className={styles.icon}>
        <Icon name={hub.icon} size={rail ? 26 : 24} stroke={active ? 2.3 : 2} />
        {hub.id === "servicio" && <CountBadge count={pendingOrders} className={styles.badge} />}
      </span>
      {hub.label}
    </Pressable>
  );
}
