/*
 * Describes what guests at a table can send, a call for the waiter or an order, and the setting
 * for how orders are taken in. Both requests share the fields for table, preferred waiter and
 * resolution, and add their own status. The status and mode types are derived from constant lists,
 * so the values exist at run time as well.
 */
import type { RequestedComboComponent, RequestedLine } from "./publicOrders.ts";

export const WAITER_CALL_STATUSES = ["open", "acknowledged", "cancelled"] as const;
export const QR_ORDER_STATUSES = ["pending", "accepted", "rejected", "cancelled"] as const;
export const QR_ORDER_MODES = ["auto_append", "manual_acceptance"] as const;

/**
 * Derived from the list above, so a status added there joins the type by itself.
 */
export type WaiterCallStatus = (typeof WAITER_CALL_STATUSES)[number];
export type QrOrderStatus = (typeof QR_ORDER_STATUSES)[number];
export type QrOrderMode = (typeof QR_ORDER_MODES)[number];

/** Something that guests asked for through their table's QR code. */
export interface TableRequest {
  id: string;
  organizationId: string;
  branchId: string;
  tableId: string;
  tableNumber: string;
  roomName: string | null;
  preferredWaiterUserId: string | null;
  preferredAssignmentId: string | null;
  createdAt: string;
  updatedAt: string;
  resolvedAt: string | null;
  resolvedByUserId: string | null;
}

/**
 * The claim and the resolution are separate: claimedByUserId can be set while resolvedByUserId is
 * still null.
 */
export interface WaiterCall extends TableRequest {
  status: WaiterCallStatus;
  note: string | null;
  requesterLabel: string | null;
  /** The employee who took the call, which stays open until it is resolved. */
  claimedByUserId: string | null;
  claimedAt: string | null;
}

/**
 * Shares its requested part with the lines of online orders, so code that needs just the item,
 * quantity, notes and choices can take either kind.
 */
export interface QrOrderLine extends RequestedLine {
  name: string;
  unitPrice: number;
  lineTotal: number;
  modifiers: { modifierId: string; name: string; priceDelta: number }[];
  comboComponents: (RequestedComboComponent & { extraPrice: number })[];
}

export interface QrOrder extends TableRequest {
  status: QrOrderStatus;
  /**
   * The order carries a mode of its own, apart from the one in the organization's settings.
   */
  acceptanceMode: QrOrderMode;
  customerName: string | null;
  customerNote: string | null;
  acceptedByUserId: string | null;
  acceptedAt: string | null;
  subtotal: number;
  lines: QrOrderLine[];
  rejectionReason: string | null;
}

export interface QrOrderSettings {
  organizationId: string;
  qrOrderMode: QrOrderMode;
  updatedAt: string;
  updatedByUserId: string | null;
}
