/*
 * Puts the order screen together from the one model that useOrderScreen returns: the parts here
 * read their state from it and send their events back to it. The column holds the header and
 * notices, then a body that depends on the load state, then the sheets that can open over it. A
 * block other than null stops the capture: it disables the guest chip and the products and, once
 * loading is done, shows its reason. The action bar and the account sheets also need a loaded
 * order.
 */
import { Notice } from "#src/ui/display/Notice.tsx";
import { ErrorPanel, LoadingPanel, NoRestaurantPanel } from "#src/ui/display/StatePanel.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { isToGo, orderScreenTitle, resolveCaptureServiceType } from "../../rules/order/orderCapture.ts";
import { OtherBillsNotice } from "../service/OtherBillsNotice.tsx";
import { AccountSheets } from "./account/AccountSheets.tsx";
import { GuestChip } from "./GuestChip.tsx";
import { GuestCountPrompt } from "./GuestCountPrompt.tsx";
import { ItemConfigurationSheet } from "./menu/ItemConfigurationSheet.tsx";
import { MenuFilterBar } from "./menu/MenuFilterBar.tsx";
import { ProductGrid } from "./menu/ProductGrid.tsx";
import { ActionBarPlace, OrderActionBar } from "./OrderActionBar.tsx";
import { OrderHeader } from "./OrderHeader.tsx";
import styles from "./OrderScreen.module.css";
import { type OrderScreenModel, useOrderScreen } from "./useOrderScreen.ts";

/**
 * The screen looks up the block here and spreads the entry into the notice, so each reason needs
 * an entry, and its fields must be named like the props of Notice.
 */
const CAPTURE_BLOCKS = {
  charge_only: {
    title: "Modo cobro",
    children: "Como cajero solo puedes cobrar esta mesa. La captura de productos la hace el mesero.",
  },
  order_closed: {
    title: "Orden enviada",
    children:
      "Para modificar productos enviados se cancela con autorización desde Cuenta. Para cobrar, primero marcala como servida.",
  },
  order_cancelled: { title: "Orden cancelada", children: "Para pedir otra cosa, crea una orden nueva." },
};

/** Takes the order of a table, or one to go. */
export function OrderScreen() {
  const screen = useOrderScreen();
  const { params, load, busy, block, guests, products, layout } = screen;
  // For anything but table service this is false, which renders nothing and also makes the header
  // drop the dot before the chip.
  const guestChip = resolveCaptureServiceType(params) === "table" && (
    <GuestChip guests={guests.count} disabled={block !== null} onPress={guests.ask} />
  );

  // The configuration sheet is keyed by the menu item, so configuring another product starts with
  // fresh state instead of the choices made for the previous one.
  return (
    <div className={styles.column} style={{ width: layout.contentWidth }}>
      <Stack gap={10} padding={`16px ${layout.horizontalPadding}px 0`}>
        <OrderHeader
          title={orderScreenTitle(params, load.table)}
          toGo={isToGo(params.serviceType)}
          busy={busy.any}
          guestChip={guestChip}
          notice={screen.notice}
          onDismissNotice={() => screen.showNotice("")}
        />
        <OtherBillsNotice
          bills={load.otherBills}
          onOpen={(orderId) =>
            router.replace({ pathname: "/order", params: { tableId: load.table?.id, orderId } })
          }
        />
        {load.state.status === "ready" && <MenuFilterBar filter={screen.filter} />}
        {load.state.status === "ready" && block && (
          <Notice tone="neutral" icon="lock" {...CAPTURE_BLOCKS[block]} />
        )}
      </Stack>
      <OrderBody screen={screen} />

      {products.configuring && (
        <ItemConfigurationSheet
          key={products.configuring.item.id}
          profile={products.configuring}
          onConfirm={products.addConfigured}
          onClose={products.stopConfiguring}
        />
      )}
      {load.order && (
        <AccountSheets order={load.order} account={screen.account} onNotice={screen.showNotice} />
      )}
      <GuestCountPrompt {...guests.prompt} />
    </div>
  );
}

/**
 * Returns early for loading, empty and error, so the code after the checks can count on a finished
 * load. The order can still be missing there, in which case the products show without the bar.
 */
function OrderBody({ screen }: { screen: OrderScreenModel }) {
  const { load, layout, kitchen } = screen;
  const { state } = load;
  if (state.status === "loading") return <LoadingPanel title="Cargando menu local" />;
  if (state.status === "empty") {
    return <NoRestaurantPanel message="Completa el alta inicial antes de tomar ordenes." />;
  }
  // The panel takes the place of the body alone: the header and its way back stay on screen, and a
  // retry calls load.loadAll.
  if (state.status === "error") {
    return <ErrorPanel title="No se pudo cargar la orden" message={state.error} onRetry={load.loadAll} />;
  }
  return (
    <>
      <ProductGrid
        filter={screen.filter}
        layout={layout}
        disabled={screen.block !== null}
        isBusy={screen.busy.has}
        onAdd={screen.products.press}
      />
      {screen.block === null && <ActionBarPlace bottom={layout.actionBarBottom} />}
      {state.order && screen.hasActionBar && (
        <OrderActionBar
          order={state.order}
          bottom={layout.actionBarBottom}
          sending={kitchen.sending}
          serving={screen.serving.busy}
          canCharge={screen.canCharge}
          onOpenAccount={screen.account.open}
          onSend={kitchen.send}
          onServe={screen.serving.serveAll}
        />
      )}
    </>
  );
}
