/*
 * Turns order summaries into the titles, subtitles, button labels and notices of the order lists.
 * Takeout, delivery and platform orders each have their own row function, and the three put the
 * same bill number in the subtitle, since folios differ between devices. The functions only format
 * what they are given and keep no state.
 */
import { formatTime } from "#src/lib/dates.ts";
import { MXN } from "#src/lib/money.ts";
import { billNumber } from "../orderFolio.ts";
import type { DeliveryOrderSummary, PlatformOrderSummary, TakeoutOrderSummary } from "../orderSummaries.ts";
import type { DeliveryStatus } from "./deliveryOrderRules.ts";
import type { TakeoutOrderListAction } from "./takeoutOrderRules.ts";

type RowTexts = { title: string; subtitle: string };

/**
 * `satisfies` stops the build when an action has no button, and `as const` keeps the exact variant
 * names in the type that takeoutActionVariant returns.
 */
const TAKEOUT_BUTTONS = {
  charge: { label: "Cobrar", variant: "primary" },
  mark_served: { label: "Servir", variant: "ink" },
  edit: { label: "Editar", variant: "secondary" },
  view: { label: "Ver", variant: "secondary" },
} as const satisfies Record<TakeoutOrderListAction, unknown>;

/**
 * Statuses without an entry, such as preparing, get the general text in deliveryAdvanceNotice.
 */
const ADVANCE_NOTICES: Partial<Record<DeliveryStatus, string>> = {
  ready: "Entrega lista para salir.",
  out_for_delivery: "Entrega marcada en camino.",
  delivered: "Entrega marcada como entregada. Ya puedes cobrar.",
};

/**
 * The total stands in only when the subtotal is 0.
 */
const amountOf = (order: { subtotal: number; total: number }) => MXN(order.subtotal || order.total);

/** What the kitchen's display and every paper call it too. */
const numberOnEveryDevice = (order: { id: string }) => `Cuenta ${billNumber(order.id)}`;

export function takeoutRowTexts(order: TakeoutOrderSummary): RowTexts {
  return {
    title: order.customerName ? `#${order.folio} · ${order.customerName}` : `#${order.folio}`,
    subtitle: [
      numberOnEveryDevice(order),
      `${order.itemCount} productos`,
      amountOf(order),
      formatTime(order.openedAt),
    ].join(" · "),
  };
}

export function deliveryRowTexts(order: DeliveryOrderSummary): RowTexts {
  // Null or empty when there is no driver name. The filter below drops it, as it does a false
  // `takenElsewhere` or an empty address, so no separator is left with nothing beside it.
  const driver = order.driverName && `Repartidor: ${order.driverName}`;
  return {
    title: `${order.customerName || "Delivery"} · ${amountOf(order)}`,
    subtitle: [
      `#${order.folio}`,
      numberOnEveryDevice(order),
      order.takenElsewhere && "Tomada en otro equipo",
      order.address,
      driver,
    ]
      .filter(Boolean)
      .join(" · "),
  };
}

/**
 * Shows the total directly, because a platform summary has no subtotal for amountOf to read.
 */
export function platformRowTexts(order: PlatformOrderSummary): RowTexts {
  return {
    title: `${platformSourceLabel(order.source)} · ${MXN(order.total)}`,
    subtitle: [
      order.customerName || "Cliente plataforma",
      numberOnEveryDevice(order),
      `${order.itemCount} productos`,
    ].join(" · "),
  };
}

/**
 * Takes any string, and whatever is not "uber" reads as Rappi.
 */
export function platformSourceLabel(source: string): string {
  return source === "uber" ? "Uber Eats" : "Rappi";
}

export function takeoutActionLabel(action: TakeoutOrderListAction): string {
  return TAKEOUT_BUTTONS[action].label;
}

export function takeoutActionVariant(action: TakeoutOrderListAction) {
  return TAKEOUT_BUTTONS[action].variant;
}

export function deliveryAdvanceNotice(status: DeliveryStatus): string {
  return ADVANCE_NOTICES[status] ?? "Entrega actualizada.";
}
