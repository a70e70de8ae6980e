/*
 * Opens the demo branch to online orders and lets tests place one directly. Seeding registers a
 * channel under a fixed token; placing an order later finds the shop by that same token, registers
 * the customer and then places the order, all within one edit of the organization. The channel
 * must therefore have been seeded before an order is placed.
 */
import type { PublicOrderingCustomerOrderInput } from "#src/customers/rules/storefront/publicOrderingCheckout.ts";
import { addOrderingChannel, requireShop } from "../server/ordering/channels.ts";
import { registerCustomer } from "../server/ordering/onlineCustomers.ts";
import { placeOrder } from "../server/ordering/onlineOrders.ts";
import type { Organization } from "../server/organization/organization.ts";
import type { StandInServer } from "../server/standInServer.ts";
import { DEMO, demoId } from "./demoRestaurant.ts";

export const DEMO_ORDERING_TOKEN = "el-trompo-centro";

/** The customer's page, under the address that any device's pages are served at. */
export const DEMO_ORDERING_PATH = `/public-ordering/${DEMO_ORDERING_TOKEN}`;

/**
 * Shared by the channel and the orders, so that a delivery names a method the channel offers.
 */
const DELIVERY_METHOD_ID = "delivery_propio";

export function seedOnlineOrdering(organization: Organization): void {
  // Amounts are in cents, like the menu's prices: the fee is 30 pesos and the minimum 150.
  const zone = {
    id: "zone_centro",
    name: "Centro",
    deliveryFeeCents: 3000,
    minimumOrderCents: 15_000,
    etaMinutes: 40,
  };
  addOrderingChannel(organization, {
    token: DEMO_ORDERING_TOKEN,
    branchId: DEMO.branchId,
    deliveryEnabled: true,
    paymentModes: ["pay_at_pickup", "pay_on_delivery"],
    deliveryMethods: [
      { id: DELIVERY_METHOD_ID, name: "Reparto propio", type: "own_delivery", zones: [zone] },
    ],
  });
}

/**
 * For tests: an online order without the page. By default Sofía Luna picks up two "Tacos al pastor";
 * with a `deliveryAddress` it is a delivery.
 */
export function placeDemoOnlineOrder(
  server: StandInServer,
  fields: Partial<PublicOrderingCustomerOrderInput> = {},
) {
  // An empty address counts as none, which leaves the order a pickup.
  const isDelivery = Boolean(fields.deliveryAddress);
  // A given customerName reaches both the registered customer and the order.
  const contact = {
    name: fields.customerName ?? "Sofía Luna",
    email: "sofia@example.com",
    phone: "5550100200",
  };
  return server.edit(DEMO.organizationId, (organization) => {
    const shop = requireShop([organization], DEMO_ORDERING_TOKEN);
    // The given fields are spread last and win over the defaults, including an explicit null.
    return placeOrder(shop, registerCustomer(shop, contact).customer, {
      fulfillmentType: isDelivery ? "delivery" : "pickup",
      paymentMode: isDelivery ? "pay_on_delivery" : "pay_at_pickup",
      customerName: contact.name,
      customerEmail: contact.email,
      customerPhone: contact.phone,
      deliveryAddress: null,
      deliveryNeighborhood: null,
      deliveryPostalCode: null,
      deliveryReference: null,
      customerNote: null,
      deliveryMethodId: isDelivery ? DELIVERY_METHOD_ID : null,
      lines: [{ menuItemId: demoId("item", "Tacos al pastor"), quantity: 2 }],
      ...fields,
    });
  });
}
