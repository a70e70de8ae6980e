/*
 * Lists a customer's orders in this store with their status, lines, totals and handover details.
 * The history object supplies the orders, the loading state, the error and the reload, and this
 * view keeps no state of its own. Without a customer it explains that registration is needed
 * instead of showing a list. The amounts come from each order as received, and are not worked out
 * again from the menu.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { KeyValueRow } from "#src/ui/display/Figures.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { Display, Muted, Text } from "#src/ui/display/Text.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { Divider, Row, Stack } from "#src/ui/layout/Stack.tsx";
import { formatPublicOrderingMoney } from "../../rules/storefront/publicOrderingCheckout.ts";
import type {
  PublicOrderingCustomer,
  PublicOrderingCustomerOrder,
} from "../../rules/storefront/storefront.ts";
import {
  customerStatusLabel,
  describeHandover,
  FULFILLMENT_LABELS,
  PAYMENT_MODE_LABELS,
} from "../../rules/storefront/storefrontTexts.ts";
import { CustomerBox } from "./CustomerBox.tsx";
import styles from "./storefront.module.css";
import { Totals } from "./Totals.tsx";
import type { Ordering } from "./useOrdering.ts";

interface HistoryViewProps {
  customer: PublicOrderingCustomer | null;
  /**
   * Typed from the ordering hook's result, so a change to the history there is checked here too.
   */
  history: Ordering["history"];
}

export function HistoryView({ customer, history }: HistoryViewProps) {
  const { orders, error, loading, reload } = history;
  // Built once because both branches below place it: an error is passed on whether or not a
  // customer is known.
  const failure = <Notice tone="danger">{error}</Notice>;
  if (!customer) {
    return (
      <>
        <TitledCard title="Mis pedidos">
          <Muted>Registrate para consultar el historial y estatus de tus pedidos.</Muted>
        </TitledCard>
        {failure}
      </>
    );
  }
  // Reload is disabled while a load runs, so tapping again can't start a second one from here. The
  // text about having no orders also requires that there is no error, since a failed load says
  // nothing about how many exist. Orders already in the list stay visible beside an error.
  return (
    <>
      <TitledCard title="Mis pedidos" right={loading && <Spinner color="accent" />}>
        <CustomerBox customer={customer} />
        <Button full variant="secondary" label="Actualizar estatus" disabled={loading} onPress={reload} />
      </TitledCard>
      {failure}
      {orders.length === 0 && !error && <Muted align="center">Aun no tienes pedidos en esta tienda.</Muted>}
      {orders.map((order) => (
        <OrderCard key={order.id} order={order} />
      ))}
    </>
  );
}

/**
 * A line without an id falls back to its menu item's id as key, so two such lines of the same item
 * in one order would clash. The handover lines are keyed by their own text and must therefore
 * differ within an order. A rejection reason appears only when it is not empty.
 */
function OrderCard({ order }: { order: PublicOrderingCustomerOrder }) {
  return (
    <Card role="article">
      <Row justify="between" align="start" gap={12}>
        <Stack gap={2} grow>
          <Text as="h3" size={14} weight={700}>
            {customerStatusLabel(order.status)}
          </Text>
          <Muted>{`${FULFILLMENT_LABELS[order.fulfillmentType]} · ${PAYMENT_MODE_LABELS[order.paymentMode]}`}</Muted>
        </Stack>
        <Display size={18} className={styles.amount}>
          {formatPublicOrderingMoney(order.totalCents)}
        </Display>
      </Row>
      <Stack gap={6}>
        {order.lines.map((line) => (
          <KeyValueRow
            key={line.id || line.menuItemId}
            label={`${line.quantity}x ${line.name}`}
            value={formatPublicOrderingMoney(line.lineTotalCents)}
          />
        ))}
      </Stack>
      <Divider />
      <Totals amounts={order} />
      <Stack gap={4}>
        {describeHandover(order).map((line) => (
          <Muted key={line}>{line}</Muted>
        ))}
      </Stack>
      {order.rejectionReason && (
        <Text size={13} weight={600} color="danger">
          {order.rejectionReason}
        </Text>
      )}
    </Card>
  );
}
