/*
 * Checks the checkout rules from an empty cart to the request sent to the server, with no mocks:
 * the functions take plain values and return plain values. The builders below give one storefront
 * and one cart, and a test overrides just the fields it is about. Money is in cents, with a taco
 * at 4000, so the expected totals can be worked out by hand.
 */
import { expect, it } from "vitest";
import {
  createPublicOrderingCheckoutDraft,
  type PublicOrderingCheckoutDraft as Draft,
  fulfillmentChoice,
  setPublicOrderingLineQuantity,
} from "./checkoutDraft.ts";
import {
  buildPublicOrderingCustomerOrderInput,
  calculatePublicOrderingCheckout,
  formatPublicOrderingMoney,
} from "./publicOrderingCheckout.ts";
import { toRegistration } from "./registrationForm.ts";
import type { PublicOrderingChannel, PublicOrderingStorefront } from "./storefront.ts";

/**
 * Two tacos come to 8000 and miss this minimum of 10000; three come to 12000 and meet it. The
 * tests below lean on both cases.
 */
const zone = (id: string, deliveryFeeCents: number) => ({
  id,
  name: id,
  deliveryFeeCents,
  minimumOrderCents: 10000,
  etaMinutes: 45,
});

/**
 * The channel holds just the fields that the rules under test read, hence the cast. A rule that
 * starts reading another one gets undefined here until it is added.
 */
function storefront(channel: Partial<PublicOrderingChannel> = {}): PublicOrderingStorefront {
  const open = { acceptingOrders: true, pickupEnabled: true, deliveryEnabled: true, minPickupOrderCents: 0 };
  return {
    restaurant: { id: "", name: "" },
    branch: { id: "", name: "" },
    channel: { ...open, ...channel } as PublicOrderingChannel,
    paymentModes: ["pay_on_delivery", "prepaid"],
    deliveryMethods: [
      { id: "bike", name: "", type: "own_delivery", zones: [] },
      { id: "car", name: "", type: "own_delivery", zones: [zone("Centro", 3000), zone("Roma", 5000)] },
    ],
    menu: { items: [{ id: "taco", name: "Taco", priceCents: 4000 }] },
    generatedAt: "",
  };
}

const tacos = (quantity: number) => ({ lines: [{ menuItemId: "taco", quantity }] });
/**
 * Built from the default storefront, so it starts as a pickup of two tacos paid by the first mode,
 * "pay_on_delivery". Overriding the channel in a test changes what the cart is checked against,
 * not the cart.
 */
const draft = (fields: Partial<Draft> = {}) => ({
  ...createPublicOrderingCheckoutDraft(storefront()),
  ...tacos(2),
  ...fields,
});
/**
 * The spaces around the address are there to be trimmed. Any postal code that isn't blank will do,
 * since the code itself is not matched to a zone.
 */
const DELIVERY = {
  fulfillmentType: "delivery",
  deliveryAddress: " Mesones 21 ",
  deliveryPostalCode: "99",
} as const;

it("starts with what the channel offers first, and never pays on delivery once pickup is chosen", () => {
  expect(createPublicOrderingCheckoutDraft(storefront({ pickupEnabled: false }))).toMatchObject({
    fulfillmentType: "delivery",
    paymentMode: "pay_on_delivery",
  });
  // "pay_on_delivery" is first in the list but is dropped for a pickup, which leaves "prepaid".
  expect(fulfillmentChoice(storefront(), "pickup").paymentMode).toBe("prepaid");
  expect(fulfillmentChoice({ ...storefront(), paymentModes: [] }, "delivery").paymentMode).toBe(
    "pay_at_pickup",
  );
});

it("keeps one line of whole units for each item, the last changed at the end", () => {
  const cart = setPublicOrderingLineQuantity(draft(), "flan", 1);
  const flan = { menuItemId: "flan", quantity: 1 };
  // 3.7 is rounded down to 3, and the taco line moves behind the flan although it was there first.
  expect(setPublicOrderingLineQuantity(cart, "taco", 3.7).lines).toEqual([flan, ...tacos(3).lines]);
  // 0.9 is rounded down to 0, which removes the line.
  expect(setPublicOrderingLineQuantity(cart, "taco", 0.9).lines).toEqual([flan]);
});

// A subtotal equal to the minimum passes: two tacos are exactly 8000. In the last row the same
// 8000 falls short of the 10000 that the zone asks for.
it.each<[Partial<PublicOrderingChannel>, Partial<Draft>, string[]]>([
  [{ minPickupOrderCents: 8000 }, {}, []],
  [{ minPickupOrderCents: 100_000 }, {}, ["El pedido mínimo para recoger es $1000.00."]],
  [{}, { lines: [{ menuItemId: "gone", quantity: 1 }] }, []],
  [
    { acceptingOrders: false, pickupEnabled: false },
    { lines: [], paymentMode: "pay_at_pickup" },
    [
      "Agrega al menos un producto.",
      "El restaurante no esta recibiendo pedidos en este momento.",
      "Selecciona una forma de pago disponible.",
      "Recoger no esta disponible.",
    ],
  ],
  [
    { deliveryEnabled: false },
    { fulfillmentType: "delivery", deliveryPostalCode: " " },
    ["Domicilio no esta disponible.", "Captura la dirección de entrega.", "Captura el código postal."],
  ],
  [{}, DELIVERY, ["El pedido mínimo para Centro es $100.00."]],
])("on a channel with %j, a cart with %j has the issues %j", (channel, fields, issues) => {
  // The array must match in length and order too, so moving a check in the calculation breaks
  // these rows.
  const checkout = calculatePublicOrderingCheckout(storefront(channel), draft(fields));
  expect(checkout).toMatchObject({ issues, canSubmit: issues.length === 0 });
});

it("charges a delivery the first zone's fee, and sends its address only while it is a delivery", () => {
  // 3 × 4000 = 12000, plus Centro's fee of 3000, gives 15000. The method "bike" comes first but
  // has no zones, so the route falls to "car".
  const cart = draft({ ...DELIVERY, ...tacos(3), customerName: " Ana " });
  expect(calculatePublicOrderingCheckout(storefront(), cart)).toMatchObject({
    subtotalCents: 12000,
    totalCents: 15000,
    selectedDeliveryZoneId: "Centro",
  });
  expect(buildPublicOrderingCustomerOrderInput(storefront(), cart)).toMatchObject({
    customerName: "Ana",
    customerPhone: null,
    deliveryAddress: "Mesones 21",
    deliveryMethodId: "car",
  });
  // The draft still holds the address after the switch to pickup; it is left out when the request
  // is built.
  expect(
    buildPublicOrderingCustomerOrderInput(storefront(), { ...cart, fulfillmentType: "pickup" }),
  ).toMatchObject({
    deliveryAddress: null,
    deliveryPostalCode: null,
    deliveryMethodId: null,
  });
  expect(formatPublicOrderingMoney(-5)).toBe("$0.00");
});

it("registers with a name and an e-mail, and a phone where the channel asks for one", () => {
  const form = { name: " Ana ", email: "ana@example.com", phone: " " };
  const strict = { customerPhoneRequired: true };
  expect(toRegistration(form, { customerPhoneRequired: false })).toEqual({
    ...form,
    name: "Ana",
    phone: null,
  });
  expect(() => toRegistration(form, strict)).toThrow("Captura tu teléfono para registrarte.");
  // The phone is missing here as well, but the e-mail is checked first and gives the message.
  expect(() => toRegistration({ ...form, email: "" }, strict)).toThrow("Captura tu correo para registrarte.");
});
