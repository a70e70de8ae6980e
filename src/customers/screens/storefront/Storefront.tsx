/*
 * Lays out the page a customer orders from, with one tab for the menu and checkout and another for
 * past orders. A single useOrdering call holds the state for the whole page, and its result is
 * handed down to the cards, which read it and report edits to it. What the menu tab shows depends
 * on whether an order has just been sent: the confirmation takes the place of the checkout cards.
 * The orders tab also warns about dishes still waiting in the cart.
 */
import { SegmentedControl } from "#src/ui/controls/SegmentedControl.tsx";
import { KeyValueRow } from "#src/ui/display/Figures.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Display, Muted, Text } from "#src/ui/display/Text.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import {
  formatPublicOrderingMoney,
  NOT_ACCEPTING_ORDERS_MESSAGE,
} from "../../rules/storefront/publicOrderingCheckout.ts";
import { type PublicOrderingStorefront, storefrontTitle } from "../../rules/storefront/storefront.ts";
import { ConfirmationCard } from "./ConfirmationCard.tsx";
import { CustomerCard } from "./CustomerCard.tsx";
import { FulfillmentCard } from "./FulfillmentCard.tsx";
import { HistoryView } from "./HistoryView.tsx";
import { MenuCard } from "./MenuCard.tsx";
import type { Visit } from "./openVisit.ts";
import { SummaryCard } from "./SummaryCard.tsx";
import styles from "./storefront.module.css";
import { type Ordering, useOrdering } from "./useOrdering.ts";

/**
 * The const assertion keeps the values as the literals "menu" and "orders" rather than plain
 * strings.
 */
const TABS = [
  { value: "menu", label: "Menu" },
  { value: "orders", label: "Mis pedidos" },
] as const;

export function Storefront({ visit }: { visit: Visit }) {
  // Called here, above the keyed Screen, so that the cart and the form survive when a new key
  // remounts everything inside it.
  const ordering = useOrdering(visit);
  const { arrival, sentOrder, tab, checkout } = ordering;
  // The running total is for someone still filling the cart. It disappears on the orders tab and
  // while the confirmation is shown.
  const isChoosing = tab === "menu" && !sentOrder;
  // The summary is screens away from the first dishes.
  const total = <KeyValueRow strong label="Total" value={formatPublicOrderingMoney(checkout.totalCents)} />;
  return (
    // The key returns the page to its top once the order is sent from its very end.
    <Screen key={arrival?.order.id} maxWidth={640} footer={isChoosing && total}>
      <Heading storefront={visit.storefront} />
      <nav className={styles.tabs}>
        <SegmentedControl
          accessibilityLabel="Vista"
          options={TABS}
          value={ordering.tab}
          onChange={ordering.setTab}
        />
      </nav>
      <CurrentView ordering={ordering} />
    </Screen>
  );
}

/**
 * When the channel is not accepting orders, the notice takes the place of the usual hint, but the
 * menu below stays readable.
 */
function Heading({ storefront }: { storefront: PublicOrderingStorefront }) {
  return (
    <Stack as="header" gap={4} padding="24px 0 4px">
      <Text size={13} weight={700} color="brandTx">
        {storefront.branch.name}
      </Text>
      <Display as="h1" size={28}>
        {storefrontTitle(storefront)}
      </Display>
      <Muted size={13.5}>
        {storefront.channel.acceptingOrders
          ? "Recibe confirmacion del restaurante antes de pagar o recoger."
          : NOT_ACCEPTING_ORDERS_MESSAGE}
      </Muted>
    </Stack>
  );
}

/**
 * The tab is tested before the sent order, so a customer can still open the history while a
 * confirmation is waiting on the menu tab.
 */
function CurrentView({ ordering }: { ordering: Ordering }) {
  const { tab, sentOrder, storefront } = ordering;
  if (tab === "orders") {
    return (
      <>
        <LeftInCart ordering={ordering} />
        <HistoryView customer={ordering.registeredCustomer} history={ordering.history} />
      </>
    );
  }
  if (sentOrder) return <ConfirmationCard restaurantName={storefrontTitle(storefront)} order={sentOrder} />;
  return (
    <>
      <MenuCard ordering={ordering} />
      <FulfillmentCard ordering={ordering} />
      <CustomerCard ordering={ordering} />
      <SummaryCard ordering={ordering} />
    </>
  );
}

/**
 * Warns that an order arrived while the cart holds dishes that were not part of it. It needs all
 * three: an arrived order, no confirmation on show, and at least one line in the draft.
 */
function LeftInCart({ ordering: { arrival, sentOrder, draft } }: { ordering: Ordering }) {
  if (!arrival || sentOrder || draft.lines.length === 0) return null;
  // The total of the order that arrived, not of what is left in the cart, so that the customer can
  // tell which one got through.
  const total = formatPublicOrderingMoney(arrival.order.totalCents);
  return (
    <Notice tone="warning">
      {`Tu pedido de ${total} ya llegó. Lo que agregaste después sigue en Menu, sin enviar.`}
    </Notice>
  );
}
