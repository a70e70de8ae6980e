/*
 * Draws the rows for takeout, delivery and platform orders, each with one button for the next
 * step. The rules turn an order into its texts and, for takeout and delivery, into an action,
 * which the row maps to opening a screen or to a call on `steps`. A press on a takeout or delivery
 * row opens the order, while a platform row cannot be pressed and asks for confirmation before its
 * one step. The three share `OrderListRow` for their layout.
 */
import type { ReactNode } from "react";
import { Button, type ButtonVariant } from "#src/ui/controls/Button.tsx";
import type { IconName } from "#src/ui/display/Icon.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { useIsTablet } from "#src/ui/layout/viewport.ts";
import { askConfirmation } from "#src/ui/overlays/dialogs.ts";
import type {
  DeliveryOrderSummary,
  PlatformOrderSummary,
  TakeoutOrderSummary,
} from "../../rules/orderSummaries.ts";
import {
  deliveryActionLabel,
  deliveryActionVariant,
  deliveryStatusLabel,
  deliveryStatusTone,
  getDeliveryOrderListAction,
} from "../../rules/pedidos/deliveryOrderRules.ts";
import {
  deliveryRowTexts,
  platformRowTexts,
  platformSourceLabel,
  takeoutActionLabel,
  takeoutActionVariant,
  takeoutRowTexts,
} from "../../rules/pedidos/orderRowTexts.ts";
import { getTakeoutOrderListAction } from "../../rules/pedidos/takeoutOrderRules.ts";
import { openChargeScreen, openToGoOrderScreen } from "../service/openScreens.ts";
import styles from "./OrderRows.module.css";
import type { OrderSteps } from "./useOrderSteps.ts";

type RowProps<Order> = { order: Order; steps: OrderSteps };

/**
 * Depends on no order data, so one element serves the takeout and delivery rows alike.
 */
const ONLINE_PILL = <Pill tone="accent">En línea</Pill>;

/** Nobody cooks it yet. An order that a customer placed comes in like this, too. */
const UNSENT_PILL = <Pill tone="warning">Sin enviar</Pill>;

export function TakeoutOrderRow({ order, steps }: RowProps<TakeoutOrderSummary>) {
  // The status alone decides here, whereas the delivery rule is given the whole order.
  const action = getTakeoutOrderListAction(order.status);
  const open = () => openToGoOrderScreen("takeout", { orderId: order.id });

  // Charging opens its own screen and `mark_served` runs the step. Whatever else the rules return
  // opens the order, just as a press on the row does.
  function act(): unknown {
    if (action === "charge") return openChargeScreen(order.id);
    return action === "mark_served" ? steps.serveTakeout(order.id) : open();
  }

  const pills = (
    <>
      {order.status === "open" && UNSENT_PILL}
      {order.publicOrderId && ONLINE_PILL}
    </>
  );
  return (
    <OrderListRow {...takeoutRowTexts(order)} icon="bag" pills={pills} onPress={open}>
      <StepButton
        label={takeoutActionLabel(action)}
        variant={takeoutActionVariant(action)}
        busy={steps.isServing(order.id)}
        onPress={act}
      />
    </OrderListRow>
  );
}

export function DeliveryOrderRow({ order, steps }: RowProps<DeliveryOrderSummary>) {
  const action = getDeliveryOrderListAction(order);
  const open = () => openToGoOrderScreen("delivery", { orderId: order.id });

  // The fallback is the reverse of the takeout row's: whatever is not `charge`, `edit` or `view`
  // advances the delivery. A new action that must not move the order on needs a branch of its own
  // here.
  function act(): unknown {
    if (action === "charge") return openChargeScreen(order.id);
    return action === "edit" || action === "view" ? open() : steps.advanceDelivery(order);
  }

  // A trip starts as "En cocina", before any dish has been sent there.
  const isUnsent = order.status === "open";
  // For an order taken elsewhere, the trip's status is shown only once it is `delivered`. Taken
  // elsewhere and `ready` gives no status pill, while the same status on an order not taken
  // elsewhere does. An open order shows the unsent pill instead, whatever this says.
  const knowsTrip = !order.takenElsewhere || order.deliveryStatus === "delivered";
  const pills = (
    <>
      {isUnsent && UNSENT_PILL}
      {!isUnsent && knowsTrip && (
        <Pill dot tone={deliveryStatusTone(order.deliveryStatus)}>
          {deliveryStatusLabel(order.deliveryStatus)}
        </Pill>
      )}
      {order.publicOrderId && ONLINE_PILL}
    </>
  );
  return (
    <OrderListRow {...deliveryRowTexts(order)} notes={order.notes} icon="truck" pills={pills} onPress={open}>
      <StepButton
        label={deliveryActionLabel(action)}
        variant={deliveryActionVariant(action)}
        busy={steps.isAdvancing(order.id)}
        onPress={act}
      />
    </OrderListRow>
  );
}

export function PlatformOrderRow({ order, steps }: RowProps<PlatformOrderSummary>) {
  const platform = platformSourceLabel(order.source);
  // Belongs to this row alone, so marking one platform order leaves the buttons of the others as
  // they are.
  const marking = useAction();

  async function confirmHandOver(): Promise<void> {
    const confirmed = await askConfirmation({
      title: "Marcar como listo",
      message: `¿El pedido de ${platform} ya quedó preparado y entregado al repartidor? La cocina lo verá como servido y saldrá de esta lista.`,
      cancelLabel: "Todavía no",
      confirmLabel: "Sí, listo",
    });
    // The button becomes busy only after the question is answered with yes; a refusal changes
    // nothing.
    if (confirmed) await marking.run(() => steps.handOverPlatformOrder(order.id));
  }

  return (
    <OrderListRow {...platformRowTexts(order)} icon="store">
      <Button
        size="sm"
        variant="ink"
        label="Listo"
        accessibilityLabel={`Marcar pedido de ${platform} como listo`}
        className={styles.step}
        busy={marking.busy}
        onPress={confirmHandOver}
      />
    </OrderListRow>
  );
}

interface OrderListRowProps {
  title: string;
  subtitle: string;
  notes?: string;
  icon: IconName;
  pills?: ReactNode;
  /**
   * Left out by the platform row. The row then gets no press handler and no accessibility label,
   * though the article around it still carries the title.
   */
  onPress?: () => unknown;
  /** The order's one button. */
  children: ReactNode;
}

function OrderListRow({ title, subtitle, notes, icon, pills, onPress, children }: OrderListRowProps) {
  // The icon is given up on a narrower window, which leaves more width for the texts.
  const wide = useIsTablet();
  return (
    <article aria-label={title}>
      <ListRow
        icon={wide ? icon : undefined}
        title={
          <Text as="div" lines={2}>
            {title}
          </Text>
        }
        subtitle={
          <>
            <Text as="div" lines={2}>
              {subtitle}
            </Text>
            {notes && (
              <Text as="div" color="warning">
                {notes}
              </Text>
            )}
          </>
        }
        right={pills}
        actions={children}
        accessibilityLabel={onPress && title}
        onPress={onPress}
      />
    </article>
  );
}

/**
 * Takes `label` and `busy` out of the props and passes the rest to the button. While busy, dots
 * replace the label and the button is disabled, so a second press cannot start the same step
 * again.
 */
function StepButton({
  label,
  busy,
  ...props
}: {
  label: string;
  variant: ButtonVariant;
  busy: boolean;
  onPress(): unknown;
}) {
  return <Button {...props} size="sm" className={styles.step} label={busy ? "..." : label} disabled={busy} />;
}
