/*
 * Lists the orders that guests have placed by QR code, each as a card with its dishes, note,
 * subtotal and the buttons to accept or reject it. Grouping and layout are left to
 * `ActivityPanel`, which calls back with one order and its bucket. Accepting goes straight to the
 * caller, whereas rejecting first passes through a question. The caller owns the orders, the error
 * and the busy mark, so a card changes only when new props arrive.
 */
import type { QrOrder } from "#src/customers/rules/tableRequests.ts";
import { askRejection } from "#src/customers/screens/askRejection.ts";
import { MXN } from "#src/lib/money.ts";
import { Mono, Muted } from "#src/ui/display/Text.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { describeQrOrderLines, requestTableLabel } from "../../../rules/floor/realtimeActivity.ts";
import { ActivityButton, ActivityCard, ActivityPanel } from "./ActivityPanel.tsx";

interface QrOrdersPanelProps {
  orders: readonly QrOrder[];
  error: string | null;
  /**
   * Holds one id at most, so a single card can be busy at a time; null leaves every button
   * enabled.
   */
  busyOrderId: string | null;
  currentUserId: string | null;
  /**
   * The card stays until the caller passes a list without this order.
   */
  onAccept(order: QrOrder): unknown;
  onReject(order: QrOrder): unknown;
}

export function QrOrdersPanel({
  orders,
  error,
  busyOrderId,
  currentUserId,
  onAccept,
  onReject,
}: QrOrdersPanelProps) {
  return (
    <ActivityPanel
      title="Pedidos QR"
      summary={orders.length > 0 ? `${orders.length} por aceptar` : "Sin pedidos QR pendientes"}
      icon="receipt"
      tone="accent"
      error={error}
      items={orders}
      currentUserId={currentUserId}
    >
      {(order, bucket) => {
        // Both buttons share this flag, so an order being accepted can't be rejected meanwhile, or
        // the reverse.
        const busy = order.id === busyOrderId;
        // `onReject` runs only after a truthy answer to the question; otherwise the order is left
        // as it was.
        const reject = async () => (await askRejection(requestTableLabel(order))) && onReject(order);
        const actions = (
          <>
            <ActivityButton label="Rechazar" variant="secondary" busy={busy} onPress={reject} />
            <ActivityButton label="Aceptar" variant="ink" busy={busy} onPress={() => onAccept(order)} />
          </>
        );
        return (
          <ActivityCard
            key={order.id}
            request={order}
            bucket={bucket}
            width={294}
            highlighted={bucket === "mine"}
            actions={actions}
          >
            <Muted color="ink2" lines={2}>
              {describeQrOrderLines(order)}
            </Muted>
            {order.customerNote && <Muted lines={1}>{order.customerNote}</Muted>}
            <Row justify="between">
              <Mono weight={700}>{MXN(order.subtotal)}</Mono>
              <Muted size={11}>
                {order.preferredAssignmentId ? "Asignado desde QR de mesa" : "Sin mesero asignado"}
              </Muted>
            </Row>
          </ActivityCard>
        );
      }}
    </ActivityPanel>
  );
}
