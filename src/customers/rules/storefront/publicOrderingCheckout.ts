/*
 * Turns a storefront and a cart into what the checkout shows and what it sends. Both the totals
 * and the request choose the delivery route through the same function, so the fee shown and the
 * method sent belong together. Problems are gathered as Spanish sentences rather than thrown, and
 * an empty list is what allows the order to be submitted. Nothing here keeps state, so the result
 * has to be worked out again after a change to the cart.
 */
import { isBlank } from "#src/lib/formValidation.ts";
import { centsToDecimalText } from "#src/lib/money.ts";
import { sumBy } from "#src/lib/numbers.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";
import { trimmedOrNull } from "../inputText.ts";
import type { PublicOrderingCheckoutDraft as Draft } from "./checkoutDraft.ts";
import type { DeliveryZone, PublicOrderingStorefront as Storefront } from "./storefront.ts";

export const NOT_ACCEPTING_ORDERS_MESSAGE = "El restaurante no esta recibiendo pedidos en este momento.";

/**
 * Without a delivery route, as for a pickup or while the postal code is blank, the fee is 0 and
 * both selected ids are null.
 */
export interface PublicOrderingCheckout {
  subtotalCents: number;
  deliveryFeeCents: number;
  totalCents: number;
  selectedDeliveryMethodId: string | null;
  selectedDeliveryZoneId: string | null;
  canSubmit: boolean;
  issues: string[];
}

export type PublicOrderingCustomerOrderInput = ReturnType<typeof buildPublicOrderingCustomerOrderInput>;

/** Always two decimals and no grouping: "$1000.00". */
export function formatPublicOrderingMoney(cents: number): string {
  // A negative amount is shown as zero: -5 gives "$0.00".
  return `$${centsToDecimalText(Math.max(cents, 0))}`;
}

/** The totals that the customer sees, and all that stops the order from being sent. */
export function calculatePublicOrderingCheckout(
  storefront: Storefront,
  draft: Draft,
): PublicOrderingCheckout {
  // Prices are looked up in the menu because the cart's lines hold none. An item that the menu
  // lacks gives undefined, which the sum counts as 0.
  const priceOf = (menuItemId: string) =>
    storefront.menu.items.find(({ id }) => id === menuItemId)?.priceCents;
  const subtotalCents = sumBy(
    draft.lines,
    (line) => (priceOf(line.menuItemId) ?? 0) * wholeUnits(line.quantity),
  );
  // Undefined for a pickup, so the fee below falls to 0 even if the draft still has an address.
  const route = chooseDeliveryRoute(storefront, draft);
  const deliveryFeeCents = route?.zone.deliveryFeeCents ?? 0;
  // A check that passes gives false and is filtered out, so the sentences keep the order written
  // here. The minimums are held against the subtotal, before the delivery fee.
  const issues = [
    draft.lines.length === 0 && "Agrega al menos un producto.",
    !storefront.channel.acceptingOrders && NOT_ACCEPTING_ORDERS_MESSAGE,
    !storefront.paymentModes.includes(draft.paymentMode) && "Selecciona una forma de pago disponible.",
    ...(draft.fulfillmentType === "pickup"
      ? pickupIssues(storefront, subtotalCents)
      : deliveryIssues(storefront, draft, route?.zone, subtotalCents)),
  ].filter((issue) => issue !== false);

  return {
    subtotalCents,
    deliveryFeeCents,
    totalCents: subtotalCents + deliveryFeeCents,
    selectedDeliveryMethodId: route?.methodId ?? null,
    selectedDeliveryZoneId: route?.zone.id ?? null,
    canSubmit: issues.length === 0,
    issues,
  };
}

/** The request carries no prices and no zone: the server works them out for itself. */
export function buildPublicOrderingCustomerOrderInput(storefront: Storefront, draft: Draft) {
  // A customer may type an address and then switch to pickup. The draft keeps the text, but the
  // request must not carry it.
  const forDelivery = (text: string) => (draft.fulfillmentType === "pickup" ? null : trimmedOrNull(text));
  return {
    fulfillmentType: draft.fulfillmentType,
    paymentMode: draft.paymentMode,
    customerName: draft.customerName.trim(),
    customerEmail: trimmedOrNull(draft.customerEmail),
    customerPhone: trimmedOrNull(draft.customerPhone),
    deliveryAddress: forDelivery(draft.deliveryAddress),
    deliveryNeighborhood: forDelivery(draft.deliveryNeighborhood),
    deliveryPostalCode: forDelivery(draft.deliveryPostalCode),
    deliveryReference: forDelivery(draft.deliveryReference),
    customerNote: trimmedOrNull(draft.customerNote),
    deliveryMethodId: chooseDeliveryRoute(storefront, draft)?.methodId ?? null,
    lines: draft.lines.map(({ menuItemId, quantity }) => ({ menuItemId, quantity: wholeUnits(quantity) })),
  };
}

/** The storefront doesn't say which postal codes a zone covers, so any code gets the first zone. */
function chooseDeliveryRoute(storefront: Storefront, draft: Draft) {
  // The postal code is what unlocks a route: until it is filled in, no fee is shown.
  if (draft.fulfillmentType === "pickup" || isBlank(draft.deliveryPostalCode)) return undefined;
  // Flattening skips methods without zones. With "bike" empty and "car" serving Centro and Roma,
  // the first pair is car with Centro. The order of methods and zones therefore decides the fee.
  return storefront.deliveryMethods.flatMap(({ id, zones }) =>
    zones.map((zone) => ({ methodId: id, zone })),
  )[0];
}

function pickupIssues({ channel }: Storefront, subtotal: number) {
  return [
    !channel.pickupEnabled && "Recoger no esta disponible.",
    minimumIssue("recoger", channel.minPickupOrderCents, subtotal),
  ];
}

function deliveryIssues(
  { channel }: Storefront,
  draft: Draft,
  zone: DeliveryZone | undefined,
  subtotal: number,
) {
  // The zone's minimum can be checked only once there is a route; until then the last entry asks
  // for the postal code instead.
  return [
    !channel.deliveryEnabled && "Domicilio no esta disponible.",
    isBlank(draft.deliveryAddress) && "Captura la dirección de entrega.",
    zone ? minimumIssue(zone.name, zone.minimumOrderCents, subtotal) : "Captura el código postal.",
  ];
}

function minimumIssue(target: string, minimum: number, subtotal: number) {
  // Gives false when the minimum is met, and meeting it exactly is enough: 8000 against 8000
  // passes, while 8000 against 100000 asks for "$1000.00".
  return subtotal < minimum && `El pedido mínimo para ${target} es ${formatPublicOrderingMoney(minimum)}.`;
}
