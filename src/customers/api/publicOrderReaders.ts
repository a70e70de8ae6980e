import * as read from "#src/lib/readers.ts";
import { PUBLIC_ORDER_STATUSES, PUBLIC_PAYMENT_MODES } from "../rules/publicOrders.ts";
import { count, type NumberReader, textEntries } from "./lineReaders.ts";

export function filledTextOrNull(value: unknown): string | null {
  return typeof value === "string" && value.trim() ? value : null;
}

export const paymentMode = read.oneOfOr(PUBLIC_PAYMENT_MODES, "pay_at_pickup");

/** What the staff and the customer read alike of an order, bar its lines. */
export function publicOrderFields(amount: NumberReader) {
  return {
    id: read.textOrEmpty,
    organizationId: read.textOrEmpty,
    branchId: read.textOrEmpty,
    channelId: read.textOrEmpty,
    publicCustomerId: filledTextOrNull,
    fulfillmentType: read.oneOfOr(["delivery"], "pickup"),
    deliveryMethodId: filledTextOrNull,
    deliveryZoneId: filledTextOrNull,
    statusTokenHash: read.textOrEmpty,
    customerName: read.textOrEmpty,
    customerEmail: filledTextOrNull,
    customerPhone: filledTextOrNull,
    deliveryAddress: filledTextOrNull,
    deliveryNeighborhood: filledTextOrNull,
    deliveryPostalCode: filledTextOrNull,
    deliveryReference: filledTextOrNull,
    customerNote: filledTextOrNull,
    status: read.oneOfOr(PUBLIC_ORDER_STATUSES, "pending_confirmation"),
    paymentMode,
    subtotalCents: amount,
    deliveryFeeCents: amount,
    totalCents: amount,
    posOrderId: filledTextOrNull,
    acceptedAt: filledTextOrNull,
    acceptedByUserId: filledTextOrNull,
    rejectedAt: filledTextOrNull,
    rejectedByUserId: filledTextOrNull,
    rejectionReason: filledTextOrNull,
    createdAt: read.textOrEmpty,
    updatedAt: read.textOrEmpty,
  };
}

export function publicLineFields(amount: NumberReader) {
  return {
    id: read.textOrEmpty,
    publicOrderId: read.textOrEmpty,
    menuItemId: read.textOrEmpty,
    name: read.textOrEmpty,
    quantity: count(amount),
    unitPriceCents: amount,
    lineTotalCents: amount,
    notes: filledTextOrNull,
    modifierIds: textEntries,
    createdAt: read.textOrEmpty,
  };
}
