import type { ComboSelection } from "#src/orders/rules/menu/comboRules.ts";

export const PUBLIC_ORDER_STATUSES = [
  "pending_confirmation",
  "rejected",
  "accepted",
  "awaiting_payment",
  "payment_failed",
  "paid",
  "imported_to_pos",
  "preparing",
  "ready",
  "out_for_delivery",
  "delivered",
  "completed",
  "cancelled",
] as const;

export const PUBLIC_PAYMENT_MODES = ["prepaid", "pay_at_pickup", "pay_on_delivery"] as const;

/** What a customer is told of an order that the staff turned down, online or at a table. */
export const POS_REJECTION_REASON = "Rechazado en POS";

export type PublicOrderStatus = (typeof PUBLIC_ORDER_STATUSES)[number];
export type PublicPaymentMode = (typeof PUBLIC_PAYMENT_MODES)[number];
export type FulfillmentType = "pickup" | "delivery";

/** The part of a customer's line that reaches the local order; prices come from the local menu. */
export interface RequestedLine {
  menuItemId: string;
  quantity: number;
  notes: string | null;
  modifierIds: string[];
  comboSelections: Required<ComboSelection>[];
}

export interface RequestedComboComponent {
  groupId: string;
  groupName: string;
  optionId: string;
  menuItemId: string;
  name: string;
  includedQuantity: number;
}

export interface PublicCustomerOrderLine extends RequestedLine {
  id: string;
  publicOrderId: string;
  name: string;
  unitPriceCents: number;
  lineTotalCents: number;
  modifiers: { modifierId: string; name: string; priceDeltaCents: number }[];
  comboComponents: (RequestedComboComponent & { extraPriceCents: number })[];
  createdAt: string;
}

/** An order placed on the public ordering page, as the server holds it. */
export interface PublicCustomerOrder {
  id: string;
  organizationId: string;
  branchId: string;
  channelId: string;
  publicCustomerId: string | null;
  fulfillmentType: FulfillmentType;
  deliveryMethodId: string | null;
  deliveryZoneId: string | null;
  statusTokenHash: string;
  customerName: string;
  customerEmail: string | null;
  customerPhone: string | null;
  deliveryAddress: string | null;
  deliveryNeighborhood: string | null;
  deliveryPostalCode: string | null;
  deliveryReference: string | null;
  customerNote: string | null;
  status: PublicOrderStatus;
  paymentMode: PublicPaymentMode;
  subtotalCents: number;
  deliveryFeeCents: number;
  totalCents: number;
  posOrderId: string | null;
  acceptedAt: string | null;
  acceptedByUserId: string | null;
  rejectedAt: string | null;
  rejectedByUserId: string | null;
  rejectionReason: string | null;
  createdAt: string;
  updatedAt: string;
  lines: PublicCustomerOrderLine[];
}
