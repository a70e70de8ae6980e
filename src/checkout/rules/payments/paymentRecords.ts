import type { OrderStatus, PaymentMethod, PaymentStatus } from "#src/store/rules/orderVocabulary.ts";

export interface PaymentRegistration {
  orderId: string;
  method: PaymentMethod;
  /** Cents, tip included; cut to the balance. Absent means the whole balance. */
  amount?: number;
  tipAmount?: number;
  externalReference?: string | null;
  paymentTerminalId?: string | null;
  giftCardId?: string | null;
  giftCardCode?: string | null;
  /** The lines that this payment is for. None means the whole order. */
  lineIds?: readonly string[];
  statusOverride?: PaymentStatus;
  /** The cash handed over. It is not stored. */
  amountReceived?: number;
  authorizedByUserId: string;
}

export interface PaymentRegistrationResult {
  paymentId: string;
  status: "paid" | "partial" | "pending_integrated";
  /** A pending payment does not lower it, and adds its tip. */
  balanceDue: number;
}

export interface PaymentCancellationResult {
  orderId: string;
  orderStatus: OrderStatus;
  balanceDue: number;
}

export const PAYMENT_METHOD_LABELS: Readonly<Record<PaymentMethod, string>> = {
  cash: "Efectivo",
  external_card: "Terminal externa",
  integrated_card: "Terminal integrada",
  gift_card: "Gift card",
  transfer: "Transferencia",
};

export const PAYMENT_STATUS_LABELS: Readonly<Record<PaymentStatus, string>> = {
  approved: "aprobado",
  registered_external: "registrado",
  pending_integrated: "pendiente",
  cancelled: "cancelado",
};
