/*
 * Turns a customer's checkout into a stored order awaiting confirmation. `placeOrder` prices each
 * line from the channel's current menu, finds the delivery zone, gathers the reasons to refuse,
 * and only then builds and stores the order. A refusal therefore leaves nothing behind. Amounts
 * are whole orders of work done on the server: the customer's input supplies quantities, never
 * prices.
 */
import { createHash } from "node:crypto";
import type { PublicCustomerOrderLine } from "#src/customers/rules/publicOrders.ts";
import type { PublicOrderingCustomerOrderInput } from "#src/customers/rules/storefront/publicOrderingCheckout.ts";
import type {
  DeliveryZone,
  PublicOrderingCustomer,
  PublicOrderingCustomerOrder,
} from "#src/customers/rules/storefront/storefront.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId, randomBase36 } from "#src/lib/ids.ts";
import { sumBy } from "#src/lib/numbers.ts";
import { ApiError } from "../http/errors.ts";
import { defineSection } from "../organization/sections.ts";
import { type Channel, offeredItems, type Shop } from "./channels.ts";

type OrderInput = PublicOrderingCustomerOrderInput;

/** Oldest first. None becomes a sync record: the device that accepts one makes the order and pushes it. */
export const onlineOrders = defineSection("onlineOrders", (): PublicOrderingCustomerOrder[] => []);

/** Prices the order and picks its zone. There is no idempotency key: every call is a new order. */
export function placeOrder(
  shop: Shop,
  customer: PublicOrderingCustomer,
  input: OrderInput,
): PublicOrderingCustomerOrder {
  const { organization, channel } = shop;
  const id = createLocalId("porder");
  const now = nowIso();
  // The order's id is made beforehand because each line carries it. A product off the menu throws
  // here, so that refusal lists one issue and the later checks don't run.
  const lines = input.lines.map((line) => priceLine(shop, line, id, now));
  const subtotalCents = sumBy(lines, (line) => line.lineTotalCents);
  const zone = zoneFor(channel, input);
  const issues = findIssues(channel, input, zone, subtotalCents);
  if (issues.length > 0) throw refusal(issues);

  // Pickup has no zone and so no fee.
  const deliveryFeeCents = zone?.deliveryFeeCents ?? 0;
  const statusToken = randomBase36(8).toUpperCase();
  // The input comes first so that the computed members replace any of the same name, above all
  // `lines`, which become the priced ones.
  const order: PublicOrderingCustomerOrder = {
    ...input,
    id,
    organizationId: organization.id,
    branchId: channel.branchId,
    channelId: channel.id,
    publicCustomerId: customer.id,
    deliveryZoneId: zone?.id ?? null,
    statusToken,
    statusTokenHash: createHash("sha256").update(statusToken).digest("hex"),
    status: "pending_confirmation",
    subtotalCents,
    deliveryFeeCents,
    totalCents: subtotalCents + deliveryFeeCents,
    posOrderId: null,
    acceptedAt: null,
    acceptedByUserId: null,
    rejectedAt: null,
    rejectedByUserId: null,
    rejectionReason: null,
    createdAt: now,
    updatedAt: now,
    lines,
  };
  onlineOrders(organization).push(order);
  return order;
}

function priceLine(
  shop: Shop,
  line: OrderInput["lines"][number],
  publicOrderId: string,
  createdAt: string,
): PublicCustomerOrderLine {
  // Looking in the offered items, not the whole menu, refuses products that are inactive or belong
  // to another branch.
  const item = offeredItems(shop).find(({ id }) => id === line.menuItemId);
  if (!item) throw refusal(["Uno de los productos ya no está en el menú."]);
  // Name and prices follow the spread, so the menu's values win. An item at 4500 cents with
  // quantity 2 gives a line total of 9000.
  return {
    id: createLocalId("pline"),
    publicOrderId,
    ...line,
    name: item.name,
    unitPriceCents: item.priceCents,
    lineTotalCents: item.priceCents * line.quantity,
    notes: null,
    modifierIds: [],
    modifiers: [],
    comboSelections: [],
    comboComponents: [],
    createdAt,
  };
}

function zoneFor(channel: Channel, input: OrderInput): DeliveryZone | undefined {
  if (input.fulfillmentType === "pickup") return undefined;
  // The chosen method's first zone applies whatever the address. An unknown method, or one without
  // zones, gives undefined, which `findIssues` refuses for a delivery.
  return channel.deliveryMethods.find(({ id }) => id === input.deliveryMethodId)?.zones[0];
}

function findIssues(channel: Channel, input: OrderInput, zone: DeliveryZone | undefined, subtotal: number) {
  const isDelivery = input.fulfillmentType === "delivery";
  // The minimum is compared with the subtotal, before the fee. With a minimum of 10000, a subtotal
  // of 9000 is refused even if a fee of 1500 would bring the total to 10500; exactly 10000 passes.
  const minimum = zone ? zone.minimumOrderCents : channel.minPickupOrderCents;
  // Each check yields false or its message, so the customer learns of all the failures at once.
  return [
    !(channel.acceptingOrders && channel.status === "active") && "El restaurante no está recibiendo pedidos.",
    !channel[`${input.fulfillmentType}Enabled`] && "Esa forma de entrega no está disponible.",
    !channel.paymentModes.includes(input.paymentMode) && "Esa forma de pago no está disponible.",
    isDelivery && !(zone && input.deliveryAddress) && "No podemos entregar en esa dirección.",
    (input.lines.length === 0 || input.lines.some((line) => line.quantity < 1)) && "Revisa tus productos.",
    subtotal < minimum && "El pedido no alcanza el mínimo.",
  ].filter((issue) => issue !== false);
}

function refusal(issues: string[]): ApiError {
  return new ApiError(400, "El pedido no es válido.", { code: "VALIDATION_ERROR", issues });
}
