/*
 * Holds the field readers that the staff's and the customer's order clients share. The functions
 * return plain field maps rather than finished readers, so a client can spread them into its own
 * record and add what differs. The number reader is passed in because the clients disagree on
 * whether text counts as a number.
 */
import * as read from "#src/lib/readers.ts";
import { PUBLIC_ORDER_STATUSES, PUBLIC_PAYMENT_MODES } from "../rules/publicOrders.ts";
import { count, type NumberReader, textEntries } from "./lineReaders.ts";

/**
 * An unknown mode becomes payment at pickup, so it never passes for an order already paid.
 */
export const paymentMode = read.oneOfOr(PUBLIC_PAYMENT_MODES, "pay_at_pickup");

/** What the staff and the customer read alike of an order, bar its lines. */
export function publicOrderFields(amount: NumberReader) {
  // The match for "delivery" is exact; other spellings give pickup. Texts that may be missing are
  // null when blank, while ids and names become empty texts.
  return {
    id: read.textOrEmpty,
    organizationId: read.textOrEmpty,
    branchId: read.textOrEmpty,
    channelId: read.textOrEmpty,
    publicCustomerId: read.filledTextOrNull,
    fulfillmentType: read.oneOfOr(["delivery"], "pickup"),
    deliveryMethodId: read.filledTextOrNull,
    deliveryZoneId: read.filledTextOrNull,
    statusTokenHash: read.textOrEmpty,
    customerName: read.textOrEmpty,
    customerEmail: read.filledTextOrNull,
    customerPhone: read.filledTextOrNull,
    deliveryAddress: read.filledTextOrNull,
    deliveryNeighborhood: read.filledTextOrNull,
    deliveryPostalCode: read.filledTextOrNull,
    deliveryReference: read.filledTextOrNull,
    customerNote: read.filledTextOrNull,
    status: read.oneOfOr(PUBLIC_ORDER_STATUSES, "pending_confirmation"),
    paymentMode,
    subtotalCents: amount,
    deliveryFeeCents: amount,
    totalCents: amount,
    posOrderId: read.filledTextOrNull,
    acceptedAt: read.filledTextOrNull,
    acceptedByUserId: read.filledTextOrNull,
    rejectedAt: read.filledTextOrNull,
    rejectedByUserId: read.filledTextOrNull,
    rejectionReason: read.filledTextOrNull,
    createdAt: read.textOrEmpty,
    updatedAt: read.textOrEmpty,
  };
}

export function publicLineFields(amount: NumberReader) {
  // The quantity goes through `count`, which makes whole units of what the reader returns: 2.9
  // gives 2, and 0 gives 1.
  return {
    id: read.textOrEmpty,
    publicOrderId: read.textOrEmpty,
    menuItemId: read.textOrEmpty,
    name: read.textOrEmpty,
    quantity: count(amount),
    unitPriceCents: amount,
    lineTotalCents: amount,
    notes: read.filledTextOrNull,
    modifierIds: textEntries,
    createdAt: read.textOrEmpty,
  };
}
