import { sumBy } from "#src/lib/numbers.ts";
import type { FulfillmentType, PublicPaymentMode } from "../publicOrders.ts";
import type {
  PublicOrderingCustomer,
  PublicOrderingCustomerOrder,
  PublicOrderingStorefront,
} from "./storefront.ts";

/** A customer's cart. It is a value: every change gives a new draft. */
export interface PublicOrderingCheckoutDraft {
  fulfillmentType: FulfillmentType;
  paymentMode: PublicPaymentMode;
  customerName: string;
  customerEmail: string;
  customerPhone: string;
  deliveryAddress: string;
  deliveryNeighborhood: string;
  deliveryPostalCode: string;
  deliveryReference: string;
  customerNote: string;
  lines: { menuItemId: string; quantity: number }[];
}

type Draft = PublicOrderingCheckoutDraft;

const FALLBACK_PAYMENT_MODE = "pay_at_pickup";

export function createPublicOrderingCheckoutDraft(storefront: PublicOrderingStorefront): Draft {
  return {
    fulfillmentType: storefront.channel.pickupEnabled ? "pickup" : "delivery",
    paymentMode: storefront.paymentModes[0] ?? FALLBACK_PAYMENT_MODE,
    customerName: "",
    customerEmail: "",
    customerPhone: "",
    deliveryAddress: "",
    deliveryNeighborhood: "",
    deliveryPostalCode: "",
    deliveryReference: "",
    customerNote: "",
    lines: [],
  };
}

/** The cart that the page opens with. A line whose item left the menu would have no row to remove it from. */
export function openingDraft(
  storefront: PublicOrderingStorefront,
  { draft, customer }: { draft: Draft | null; customer: PublicOrderingCustomer | null },
): Draft {
  if (!draft)
    return { ...createPublicOrderingCheckoutDraft(storefront), ...(customer && contactOf(customer)) };
  const offeredIds = new Set(storefront.menu.items.map((item) => item.id));
  return { ...draft, lines: draft.lines.filter((line) => offeredIds.has(line.menuItemId)) };
}

export function contactOf({ name, email, phone }: PublicOrderingCustomer) {
  return { customerName: name, customerEmail: email, customerPhone: phone ?? "" };
}

/** The changed line goes last; a quantity below 1 removes it. */
export function setPublicOrderingLineQuantity(draft: Draft, menuItemId: string, quantity: number): Draft {
  const units = Math.floor(quantity);
  const others = draft.lines.filter((line) => line.menuItemId !== menuItemId);
  return { ...draft, lines: units > 0 ? [...others, { menuItemId, quantity: units }] : others };
}

/** An order that the restaurant has, and whether nothing was put in the cart after it had left. */
export interface OrderArrival {
  order: PublicOrderingCustomerOrder;
  isWholeCart: boolean;
}

/** The menu stays open while an order is on its way, and while nobody knows whether it arrived. */
export function takeOrderOutOfCart(order: PublicOrderingCustomerOrder, cart: Draft) {
  const draft = { ...cart, lines: linesAddedSince(order, cart) };
  const arrival: OrderArrival = { order, isWholeCart: draft.lines.length === 0 };
  return { draft, arrival };
}

/** A reply that names no dishes can't tell. */
function linesAddedSince({ lines: ordered }: PublicOrderingCustomerOrder, draft: Draft): Draft["lines"] {
  if (ordered.length === 0) return [];
  const unitsOf = (itemId: string) =>
    sumBy(ordered, ({ menuItemId, quantity }) => (menuItemId === itemId ? quantity : 0));
  return draft.lines
    .map((line) => ({ ...line, quantity: line.quantity - unitsOf(line.menuItemId) }))
    .filter(({ quantity }) => quantity > 0);
}

export function paymentModesFor(
  storefront: PublicOrderingStorefront,
  type: FulfillmentType,
): PublicPaymentMode[] {
  return [...new Set(storefront.paymentModes)].filter(
    (mode) => type === "delivery" || mode !== "pay_on_delivery",
  );
}

/** Choosing how to receive the order also starts its payment over, at the first mode that suits. */
export function fulfillmentChoice(storefront: PublicOrderingStorefront, fulfillmentType: FulfillmentType) {
  const [paymentMode = FALLBACK_PAYMENT_MODE] = paymentModesFor(storefront, fulfillmentType);
  return { fulfillmentType, paymentMode };
}
