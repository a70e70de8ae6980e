/*
 * Shows the orders that are not tied to a table, together with the sheets that create them and the
 * picker for their drivers. One call of `useOrdersTab` supplies the state, and its parts are
 * handed down to the header, the lists and the sheets. The local load decides between the loading,
 * error, no-restaurant and list views. Both sheets and the picker stand beside that view and not
 * inside it, so they do not depend on how the load went.
 */
import { PublicCustomerOrdersPanel } from "#src/customers/screens/onlineOrders/PublicCustomerOrdersPanel.tsx";
import { LoadView, NoRestaurantPanel } from "#src/ui/display/StatePanel.tsx";
import { HeaderAddButton, RefreshButton } from "#src/ui/headers/HeaderButtons.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { Settling } from "#src/ui/layout/Settling.tsx";
import { useIsTablet } from "#src/ui/layout/viewport.ts";
import { ServiceHeader } from "../service/ServiceHeader.tsx";
import { DeliveryDriverPicker } from "./DeliveryDriverPicker.tsx";
import type { CounterOrders } from "./loadCounterOrders.ts";
import { NewDeliverySheet } from "./NewDeliverySheet.tsx";
import { NewTakeoutSheet } from "./NewTakeoutSheet.tsx";
import styles from "./OrderRows.module.css";
import { DeliveryOrderRow, PlatformOrderRow, TakeoutOrderRow } from "./OrderRows.tsx";
import { OrdersSection } from "./OrdersSection.tsx";
import { type OrdersTab, useOrdersTab } from "./useOrdersTab.ts";

export function OrdersScreen() {
  // Children get this object as a prop and do not call the hook themselves, so the header's
  // buttons open the very sheets that are drawn below.
  const tab = useOrdersTab();
  const { local, steps, newTakeout, newDelivery } = tab;
  const header = (
    <ServiceHeader
      active="pedidos"
      right={<HeaderActions tab={tab} />}
      notice={tab.notice}
      showNotice={tab.showNotice}
    />
  );
  // A load can succeed with null, which means no restaurant and leads to its own panel, not to the
  // error view. The driver picker is busy while a delivery is being created or while a step runs
  // on an order, which a non-null `advancingId` tells. That `busy` follows the spread, so it wins
  // over one that `driverPicker` might carry.
  return (
    <Screen header={header}>
      <LoadView
        state={local.state}
        loadingTitle="Cargando pedidos"
        errorTitle="No se pudieron cargar los pedidos"
        onRetry={tab.refresh}
      >
        {(lists) =>
          lists ? (
            <OrderLists tab={tab} lists={lists} />
          ) : (
            <NoRestaurantPanel message="Crea el restaurante inicial para operar pedidos." />
          )
        }
      </LoadView>
      <NewTakeoutSheet {...newTakeout.sheet} />
      <NewDeliverySheet {...newDelivery.sheet} />
      <DeliveryDriverPicker
        {...steps.driverPicker}
        busy={newDelivery.sheet.busy || steps.advancingId !== null}
      />
    </Screen>
  );
}

/** A wide window has no bottom bar with its new-order button, so nothing else there opens these two sheets. */
function HeaderActions({ tab }: { tab: OrdersTab }) {
  // The `useIsTablet` call inside the markup runs on every render, as React requires of hooks. A
  // condition placed in front of it would break the order of hooks.
  return (
    <>
      <RefreshButton
        refreshing={tab.refreshing}
        screenStatus={tab.local.state.status}
        onPress={tab.refresh}
      />
      {useIsTablet() && (
        <>
          <HeaderAddButton
            label="Delivery"
            accessibilityLabel="Nueva orden: Delivery"
            onPress={tab.newDelivery.open}
          />
          <HeaderAddButton
            label="Para llevar"
            accessibilityLabel="Nueva orden: Para llevar"
            tone="accent"
            onPress={tab.newTakeout.open}
          />
        </>
      )}
    </>
  );
}

function OrderLists({ tab: { onlineOrders, steps }, lists }: { tab: OrdersTab; lists: CounterOrders }) {
  const { takeoutOrders, deliveryOrders, platformOrders } = lists;
  // An order that comes in moves every button below it.
  const rows = [...(onlineOrders.orders ?? []), ...takeoutOrders, ...deliveryOrders, ...platformOrders];
  // The joined ids serve as the layout key: orders a and b give `a,b`, and a new c between them
  // gives `a,c,b`, while a change that keeps the ids and their order leaves the key alone. Online
  // orders are part of it because their panel stands above the other sections, and a missing list
  // counts as empty. The platform section disappears when it has no orders, whereas the takeout
  // and delivery sections stay and show their empty text.
  return (
    <Settling layout={rows.map(({ id }) => id).join()} className={styles.lists}>
      <PublicCustomerOrdersPanel bare {...onlineOrders} />
      <OrdersSection
        title="Para llevar"
        badge={takeoutOrders.length > 0 ? `${takeoutOrders.length} activas` : "Sin órdenes"}
        emptyText="Sin órdenes para llevar activas."
      >
        {takeoutOrders.map((order) => (
          <TakeoutOrderRow key={order.id} order={order} steps={steps} />
        ))}
      </OrdersSection>
      <OrdersSection
        title="Delivery"
        badge={deliveryOrders.length > 0 ? `${deliveryOrders.length} activas` : "Sin entregas"}
        emptyText="Sin entregas activas."
      >
        {deliveryOrders.map((order) => (
          <DeliveryOrderRow key={order.id} order={order} steps={steps} />
        ))}
      </OrdersSection>
      {platformOrders.length > 0 && (
        <OrdersSection title="Plataformas" badge="Prepagadas" badgeTone="success">
          {platformOrders.map((order) => (
            <PlatformOrderRow key={order.id} order={order} steps={steps} />
          ))}
        </OrdersSection>
      )}
    </Settling>
  );
}
