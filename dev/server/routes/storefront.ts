/*
 * Serves the public ordering channel of a shop, which is found from the token in the path.
 * Registration and the storefront need just that token, while the order routes also need a
 * customer, identified by the authorization header within the same shop. A new order goes through
 * readOrderInput and then placeOrder; reads go through ownOrders, which narrows the organization's
 * online orders to that customer.
 */
import { PUBLIC_PAYMENT_MODES } from "#src/customers/rules/publicOrders.ts";
import type { PublicOrderingCustomerOrderInput } from "#src/customers/rules/storefront/publicOrderingCheckout.ts";
import { badRequest, requireById } from "../http/errors.ts";
import { integer, type Json, objectList, oneOf, readBody, text, textOrNull } from "../http/input.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import { requireShop, storefrontOf } from "../ordering/channels.ts";
import { registerCustomer, requireCustomer } from "../ordering/onlineCustomers.ts";
import { onlineOrders, placeOrder } from "../ordering/onlineOrders.ts";

const CHANNEL = "/v1/public/ordering/:token";

export const storefrontRoutes = createRoutes();

storefrontRoutes.get(CHANNEL, (c) => c.json(storefrontOf(shopOf(c))));

storefrontRoutes.post(`${CHANNEL}/customers/register`, async (c) => {
  const shop = shopOf(c);
  const body = await readBody(c);
  const registration = {
    name: text(body, "name"),
    email: text(body, "email"),
    phone: textOrNull(body, "phone", null),
  };
  if (!registration.email.includes("@")) throw badRequest("Escribe un correo válido.");
  // The phone is read as optional and becomes required only for shops whose channel asks for it;
  // an empty one is refused like null.
  if (shop.channel.customerPhoneRequired && !registration.phone) throw badRequest("Escribe tu teléfono.");
  return c.json(registerCustomer(shop, registration), 201);
});

storefrontRoutes.post(`${CHANNEL}/orders`, async (c) => {
  // The customer is settled before the body is read, so a caller whom requireCustomer refuses
  // never reaches input validation.
  const { shop, customer } = signedInCustomer(c);
  return c.json(placeOrder(shop, customer, readOrderInput(await readBody(c))), 201);
});

storefrontRoutes.get(`${CHANNEL}/orders`, (c) => c.json({ orders: ownOrders(c).toReversed() }));

// Searching only the customer's own orders makes someone else's order id answer just like one that
// doesn't exist.
storefrontRoutes.get(`${CHANNEL}/orders/:id`, (c) =>
  c.json(requireById(ownOrders(c), c.req.param("id"), "El pedido no existe.")),
);

function shopOf(c: RouteContext) {
  return requireShop(c.var.state.organizations, c.req.param("token"));
}

function signedInCustomer(c: RouteContext) {
  const shop = shopOf(c);
  return { shop, customer: requireCustomer(shop, c.req.header("authorization")) };
}

function ownOrders(c: RouteContext) {
  const { shop, customer } = signedInCustomer(c);
  return onlineOrders(shop.organization).filter((order) => order.publicCustomerId === customer.id);
}

/**
 * Shapes the body without looking anything up. Lines keep an item id and a quantity only, so a
 * price sent by the client never reaches placeOrder.
 */
function readOrderInput(body: Json): PublicOrderingCustomerOrderInput {
  const optional = (name: string) => textOrNull(body, name, null);
  return {
    fulfillmentType: oneOf(body, "fulfillmentType", ["pickup", "delivery"]),
    paymentMode: oneOf(body, "paymentMode", PUBLIC_PAYMENT_MODES),
    customerName: text(body, "customerName"),
    customerEmail: optional("customerEmail"),
    customerPhone: optional("customerPhone"),
    deliveryAddress: optional("deliveryAddress"),
    deliveryNeighborhood: optional("deliveryNeighborhood"),
    deliveryPostalCode: optional("deliveryPostalCode"),
    deliveryReference: optional("deliveryReference"),
    customerNote: optional("customerNote"),
    deliveryMethodId: optional("deliveryMethodId"),
    lines: objectList(body, "lines").map((line) => ({
      menuItemId: text(line, "menuItemId"),
      quantity: integer(line, "quantity"),
    })),
  };
}
