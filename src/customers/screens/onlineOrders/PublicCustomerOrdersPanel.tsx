/*
 * Shows the online orders that wait for an answer, with buttons to accept or reject them. The
 * panel keeps no state: orders, error and the busy order come in as props, and decisions go out
 * through two callbacks that are passed down to the rows. Accepting calls back at once, while
 * rejecting asks for confirmation first.
 */
import { MXN } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Display, Muted, Text } from "#src/ui/display/Text.tsx";
import { Settling } from "#src/ui/layout/Settling.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { buildDeliveryAddress } from "../../rules/publicOrderNote.ts";
import type { PublicCustomerOrder, PublicPaymentMode } from "../../rules/publicOrders.ts";
import { askRejection } from "../askRejection.ts";
import styles from "./PublicCustomerOrdersPanel.module.css";

const TITLE = "Pedidos online";

/**
 * Worded for the staff, about what the customer will do. The Record type makes a new payment mode
 * fail to compile until it has a label here.
 */
const PAYMENT_LABELS: Record<PublicPaymentMode, string> = {
  prepaid: "Prepago",
  pay_on_delivery: "Paga al recibir",
  pay_at_pickup: "Paga al recoger",
};

/**
 * Accepting hands over the whole order and rejecting just its id, in line with what
 * acceptOnlineOrder and rejectOnlineOrder take.
 */
interface Decisions {
  onAccept(order: PublicCustomerOrder): void;
  onReject(orderId: string): void;
}

interface PanelProps extends Decisions {
  /** Null until the server has answered. */
  orders: readonly PublicCustomerOrder[] | null;
  error: string | null;
  /**
   * Holds one id, so a single row at a time is shown as busy; null leaves all the buttons enabled.
   */
  busyOrderId: string | null;
  /** Leaves out the outer margin, for a screen that places the card itself. */
  bare?: boolean;
}

export function PublicCustomerOrdersPanel({
  orders,
  error,
  busyOrderId,
  bare = false,
  ...decisions
}: PanelProps) {
  // Null and an empty list both count as 0. The text below tells them apart: null reads as still
  // searching, an empty list as nothing pending.
  const count = orders?.length ?? 0;
  // An error replaces the empty-list text, but orders already loaded stay on screen beneath it.
  // The joined ids given to Settling change when an order arrives, leaves or moves, and not when
  // just its contents change.
  return (
    <section aria-label={TITLE} className={bare ? undefined : styles.inset}>
      <Card accent gap={8}>
        <Row justify="between">
          <Display as="h2" size={18} weight={700}>
            {TITLE}
          </Display>
          {count > 0 && <Pill tone="accent" size="md">{`${count} nuevos`}</Pill>}
        </Row>
        {error && (
          <Text size={13} color="danger">
            {error}
          </Text>
        )}
        {count === 0 && !error && (
          <Muted>{orders ? "Sin pedidos pendientes. Buen trabajo." : "Buscando pedidos..."}</Muted>
        )}
        {orders && count > 0 && (
          <Settling layout={orders.map(({ id }) => id).join()}>
            <ul className={styles.orders}>
              {orders.map((order) => (
                <OrderRow key={order.id} order={order} busy={order.id === busyOrderId} {...decisions} />
              ))}
            </ul>
          </Settling>
        )}
      </Card>
    </section>
  );
}

function OrderRow({
  order,
  busy,
  onAccept,
  onReject,
}: Decisions & { order: PublicCustomerOrder; busy: boolean }) {
  const isDelivery = order.fulfillmentType === "delivery";
  // The count is of lines, not units: three tacos on one line count as one.
  const summary = [
    isDelivery ? "Delivery" : "Para llevar",
    `${order.lines.length} productos`,
    PAYMENT_LABELS[order.paymentMode],
  ];
  // onReject runs only if the dialog resolves to true; going back leaves the order as it was.
  const reject = async () => (await askRejection(order.customerName)) && onReject(order.id);
  // While the order is busy both buttons are disabled, so a second tap can't send another answer.
  // The address needs a street as well as a delivery, since buildDeliveryAddress gives "" without
  // one and the row would show an empty line.
  return (
    <li className={styles.order}>
      <Stack gap={2} className={styles.summary}>
        <Row gap={0}>
          <Text weight={700} lines={1}>
            {order.customerName}
          </Text>
          <Text weight={700} className={styles.total}>{` · ${MXN(order.totalCents)}`}</Text>
        </Row>
        <Muted lines={1}>{summary.join(" · ")}</Muted>
        {isDelivery && order.deliveryAddress && <Muted lines={2}>{buildDeliveryAddress(order)}</Muted>}
        {order.customerNote && <Muted color="warning">{order.customerNote}</Muted>}
      </Stack>
      <Row gap={24}>
        <Button
          label={busy ? "..." : "Rechazar"}
          variant="secondary"
          size="sm"
          disabled={busy}
          onPress={reject}
        />
        <Button
          label={busy ? "..." : "Aceptar"}
          variant="ink"
          size="sm"
          disabled={busy}
          onPress={() => onAccept(order)}
        />
      </Row>
    </li>
  );
}
