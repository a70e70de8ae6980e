/*
 * Builds the main navigation from the session's role and the current tab. The hub buttons are made
 * once and handed to either the rail or the bottom bar, so both forms agree on which hubs exist
 * and which is active. The rail adds a theme switch and an account button; the bottom bar adds the
 * new order button, which floats over a gap between the two halves of the hubs.
 */
import type { ReactNode } from "react";
import { getHubForTab, getVisibleHubsForRole } from "#src/identity/screens/hubs/hubs.ts";
import {
  getNewOrderOptionsForRole,
  isNewOrderButtonVisibleForRole,
} from "#src/orders/screens/service/newOrder.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import { getTabRoute, type TabId } from "#src/store/rules/screenPaths.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Avatar, initialsOf } from "#src/ui/display/Avatar.tsx";
import { LogoMark } from "#src/ui/display/LogoMark.tsx";
import { ThemeToggleIcon } from "#src/ui/display/ThemeToggleIcon.tsx";
import { FAB_OVERHANG, PLATFORM, resolveBottomTabBarLayout } from "#src/ui/layout/insets.ts";
import { RAIL_WIDTH } from "#src/ui/layout/metrics.ts";
import { Spacer } from "#src/ui/layout/Stack.tsx";
import { useBottomSafeSpacing, useIsTablet } from "#src/ui/layout/viewport.ts";
import { router } from "#src/ui/navigation/router.ts";
import { useTheme } from "#src/ui/theme/ThemeProvider.tsx";
import { HubButton } from "./HubButton.tsx";
import { FAB_SIZE, NewOrderFab } from "./NewOrderFab.tsx";
import styles from "./PosTabBar.module.css";

/** One button per hub of the role: a rail on wide windows, a bottom bar on narrow ones. */
export function PosTabBar({ session, currentTab }: { session: LocalSession; currentTab: TabId }) {
  const { role, displayName } = session;
  const tablet = useIsTablet();
  // Compares hubs and not tabs, because a hub can cover several: on a tab that isn't its entry
  // tab, the hub's button still shows as active.
  const buttons = getVisibleHubsForRole(role).map((hub) => (
    <HubButton
      key={hub.id}
      hub={hub}
      role={role}
      active={hub.id === getHubForTab(currentTab)}
      rail={tablet}
    />
  ));
  return tablet ? (
    <Rail displayName={displayName} buttons={buttons} />
  ) : (
    <BottomBar role={role} buttons={buttons} />
  );
}

/**
 * The theme switch is labelled with the mode it leads to, while its icon receives the present one.
 * The account button opens the "more" tab.
 */
function Rail({ displayName, buttons }: { displayName: string; buttons: ReactNode[] }) {
  const { mode, toggle } = useTheme();
  return (
    <nav aria-label="Principal" className={styles.rail} style={{ width: RAIL_WIDTH }}>
      <LogoMark size={48} />
      <div role="tablist" aria-orientation="vertical" className={styles.railHubs}>
        {buttons}
      </div>
      <Spacer />
      <Pressable
        className={styles.themeSwitch}
        accessibilityLabel={mode === "dark" ? "Cambiar a modo claro" : "Cambiar a modo oscuro"}
        onPress={toggle}
      >
        <ThemeToggleIcon mode={mode} size={22} color="ink3" />
      </Pressable>
      <Pressable
        className={styles.account}
        accessibilityLabel="Cuenta y dispositivo"
        onPress={() => router.push(getTabRoute("more"))}
      >
        <Avatar initials={initialsOf(displayName)} size={44} tone="ink" />
      </Pressable>
    </nav>
  );
}

function BottomBar({ role, buttons }: { role: UserRole; buttons: ReactNode[] }) {
  // The layout styles the row of hubs, and its height also places the floating button, so the two
  // move together when the safe area changes.
  const layout = resolveBottomTabBarLayout({
    platform: PLATFORM,
    safeAreaBottom: useBottomSafeSpacing().systemBottom,
  });
  // Rounds up, so an odd button goes to the left: four split into 2 and 2, three into 2 and 1.
  const leftHalf = Math.ceil(buttons.length / 2);
  // The floating button's top edge ends FAB_OVERHANG above the bar. With a height of 80 and an
  // overhang of 20, say, the offset is 80 - (56 - 20) = 44 and the top lies at 100. The gap
  // follows the role's visibility check and the button follows its options, so the two must agree
  // for each role.
  return (
    <nav aria-label="Principal" className={styles.bottom}>
      <div role="tablist" className={styles.bottomHubs} style={layout}>
        {buttons.slice(0, leftHalf)}
        {isNewOrderButtonVisibleForRole(role) && <Spacer />}
        {buttons.slice(leftHalf)}
      </div>
      <NewOrderFab
        options={getNewOrderOptionsForRole(role)}
        bottomOffset={layout.height - (FAB_SIZE - FAB_OVERHANG)}
      />
    </nav>
  );
}
