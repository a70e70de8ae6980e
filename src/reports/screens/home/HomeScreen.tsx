/*
 * Puts the home tab together from cards for sales, kitchen, online orders, top products and
 * shortcuts. The role decides which of the restricted cards exist, and useHome brings the data for
 * them in one object. Most cards are built once as constants and then placed in one of two
 * layouts, a single column or two columns on a tablet. A card the role may not see is false, which
 * React renders as nothing.
 */
import { PublicCustomerOrdersPanel } from "#src/customers/screens/onlineOrders/PublicCustomerOrdersPanel.tsx";
import { canRoleAccessTab, NO_SESSION_FALLBACK_ROLE } from "#src/identity/rules/roleAccess.ts";
import { HubTabs } from "#src/identity/screens/hubs/HubTabs.tsx";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { RefreshButton } from "#src/ui/headers/HeaderButtons.tsx";
import { ScreenHeader } from "#src/ui/headers/Headers.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { Settling } from "#src/ui/layout/Settling.tsx";
import { Grid, Row, Stack } from "#src/ui/layout/Stack.tsx";
import { useIsTablet } from "#src/ui/layout/viewport.ts";
import { homeDateLabel } from "../../rules/homeFigures.ts";
import { canRoleUseManagerPanel } from "../../rules/manager/managerBranchScope.ts";
import { SoldItems } from "../figures/SoldItems.tsx";
import styles from "./Home.module.css";
import { KitchenNowCard } from "./KitchenNowCard.tsx";
import { DayCloseCard, NewOrderCard, OwnerPanelEntry } from "./Shortcuts.tsx";
import { TodaySalesCard } from "./TodaySalesCard.tsx";
import { useHome } from "./useHome.ts";

const TOP_ITEM_COUNT = 4;
const GAP = 16;

export function HomeScreen() {
  // Every access check on this screen uses this one value, so without a session they all follow
  // the fallback role.
  const role = getCurrentLocalSession()?.role ?? NO_SESSION_FALLBACK_ROLE;
  // Settled before useHome is called, because the hook takes it as an option and the panel below
  // depends on the same answer.
  const showsOnlineOrders = canRoleAccessTab(role, "pedidos");
  const home = useHome({ showsOnlineOrders });
  const tablet = useIsTablet();

  const pills = (
    <>
      <Pill size="md" icon="store">
        <Text lines={1} className={styles.branch}>
          {home.branch?.name ?? "Tolmar"}
        </Text>
      </Pill>
      {tablet && (
        <Pill size="md" icon="calendar">
          {homeDateLabel(new Date())}
        </Pill>
      )}
      <RefreshButton {...home.refreshButton} />
    </>
  );
  const header = (
    <>
      <ScreenHeader title="Inicio" right={pills} />
      <HubTabs hub="inicio" active="home" />
      <Notice tone="danger">{home.error}</Notice>
    </>
  );

  const sales = <TodaySalesCard {...home} />;
  // The first four items are shown in the order of the report; a shorter list passes through
  // whole.
  const topItems = (
    <TitledCard title="Top del día" className={styles.topItems}>
      <SoldItems
        items={home.report.topItems.slice(0, TOP_ITEM_COUNT)}
        positionText={String}
        countText={(count) => `${count} unidades`}
      />
    </TitledCard>
  );
  // The layout value is the order ids joined by commas, such as "a1,b2". It changes when an order
  // arrives, leaves or moves, but not when only the details of an order change. It is undefined
  // while there are no orders to read.
  const online = showsOnlineOrders && (
    <Settling layout={home.onlineOrders.orders?.map(({ id }) => id).join()}>
      <PublicCustomerOrdersPanel bare {...home.onlineOrders} />
    </Settling>
  );
  // Below the cards, which stay where they are when it comes.
  const notice = home.notice && (
    <Notice tone="neutral" onDismiss={home.dismissNotice}>
      {home.notice}
    </Notice>
  );
  const kitchen = canRoleAccessTab(role, "kds") && <KitchenNowCard tickets={home.kitchenTickets} />;
  const dayClose = <DayCloseCard staleShift={home.staleShift} />;
  const ownerPanel = canRoleUseManagerPanel(role) && <OwnerPanelEntry />;

  // Online orders arrive after the rest, so no control of another card stands below them.
  if (!tablet) {
    // The single column has no NewOrderCard, so the day close card stands alone instead of sharing
    // a row.
    return (
      <Screen header={header} footer={notice}>
        {sales}
        {dayClose}
        {ownerPanel}
        {kitchen}
        {online}
        {topItems}
      </Screen>
    );
  }
  // minmax(0, …) lets a column become narrower than its content, which otherwise could push the
  // grid wider than the screen. With 996px available, the 16px gap leaves 980px, split into 580px
  // and 400px.
  return (
    <Screen header={header} footer={notice}>
      <Grid columns="minmax(0, 1.45fr) minmax(0, 1fr)" gap={GAP} className={styles.columns}>
        <Stack gap={GAP}>
          {sales}
          {kitchen}
        </Stack>
        <Stack gap={GAP}>
          <Row equal align="stretch" gap={GAP}>
            <NewOrderCard role={role} />
            {dayClose}
          </Row>
          {ownerPanel}
          {online}
          {topItems}
        </Stack>
      </Grid>
    </Screen>
  );
}
