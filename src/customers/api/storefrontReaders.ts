/*
 * Reads what the ordering channel sends to a customer: the storefront, his session and his orders.
 * The readers are built from small nested ones that fill in defaults, so a sparse reply still
 * gives a complete object. Numbers are converted more freely here than for the staff's online
 * orders.
 */
import * as read from "#src/lib/readers.ts";
import { listWith } from "./lineReaders.ts";
import { paymentMode, publicLineFields, publicOrderFields } from "./publicOrderReaders.ts";

/** Converts what it can: "1500" is 1500, and null and the empty text are 0. */
function numberOr(fallback: number) {
  return (value: unknown): number => {
    // Checked before `Number`, which would make 5 of [5] and may throw on an object. A missing
    // value converts to NaN and so takes the fallback too.
    const isCompound = typeof value === "object" && value !== null;
    return isCompound ? fallback : (read.numberOrNull(Number(value)) ?? fallback);
  };
}

const amount = numberOr(0);
const none = () => [];

const NAMED = { id: read.textOrEmpty, name: read.textOrEmpty };

/**
 * Missing flags take the side their reader names: `notFalse` gives true and `isTrue` false. A
 * channel without flags thus offers pickup but no delivery.
 */
const readChannel = read.lenientRecord({
  id: read.textOrEmpty,
  displayName: read.textOrEmpty,
  status: read.oneOfOr(["paused", "revoked"], "active"),
  acceptingOrders: read.notFalse,
  pickupEnabled: read.notFalse,
  deliveryEnabled: read.isTrue,
  minPickupOrderCents: amount,
  basePickupEtaMinutes: numberOr(20),
  baseDeliveryEtaMinutes: numberOr(45),
  customerEmailRequired: read.notFalse,
  customerPhoneRequired: read.isTrue,
});

const readZone = read.lenientRecord({
  ...NAMED,
  deliveryFeeCents: amount,
  minimumOrderCents: amount,
  etaMinutes: numberOr(45),
});

/**
 * Zones need an id to be kept, but the method itself stays without one.
 */
const readDeliveryMethod = read.lenientRecord({
  ...NAMED,
  type: read.oneOfOr(["external_manual"], "own_delivery"),
  zones: listWith(["id"], readZone),
});

const readItem = read.lenientRecord({ ...NAMED, priceCents: amount });

export const readStorefront = read.lenientRecord({
  restaurant: read.lenientRecord(NAMED),
  branch: read.lenientRecord(NAMED),
  channel: readChannel,
  paymentModes: read.list(paymentMode),
  deliveryMethods: read.list(readDeliveryMethod),
  menu: read.lenientRecord({ items: listWith(["id"], readItem) }),
  generatedAt: read.textOrEmpty,
});

export const readCustomerSession = read.lenientRecord({
  customer: read.lenientRecord({
    ...NAMED,
    organizationId: read.textOrEmpty,
    branchId: read.textOrEmpty,
    channelId: read.textOrEmpty,
    email: read.textOrEmpty,
    phone: read.filledTextOrNull,
    createdAt: read.textOrEmpty,
    updatedAt: read.textOrEmpty,
  }),
  session: read.lenientRecord({
    accessToken: read.textOrEmpty,
    // Ignores what the reply says, so the type is always the literal "Bearer".
    tokenType: () => "Bearer" as const,
    expiresInSeconds: amount,
  }),
});

/**
 * Modifiers and combos come out empty even when the reply has them, so the customer's lines show
 * name, quantity and prices without those choices.
 */
export const readCustomerOrder = read.lenientRecord({
  ...publicOrderFields(amount),
  statusToken: read.textOrEmpty,
  lines: read.list(
    read.lenientRecord({
      ...publicLineFields(amount),
      modifiers: none,
      comboSelections: none,
      comboComponents: none,
    }),
  ),
});
