/*
 * Works out which follow-up actions a bill offers, what their sheets are called and why a payment
 * can't be started. The answers derive from order and payment status alone; roles and PINs play no
 * part here.
 */
import type { OrderDetails } from "#src/orders/rules/orderRecords.ts";
import type { OrderStatus, PaymentStatus, ServiceType } from "#src/store/rules/orderVocabulary.ts";
import { DELIVERY_NOT_DELIVERED_MESSAGE } from "../payments/paymentRules.ts";

/** The actions that need a reason and, by role, a manager's PIN. */
export type ChargeControlledAction = "reprintTicket" | "reopenOrder" | "paymentCancel";

type BillStanding = { paymentCount: number; orderStatus: OrderStatus };

const SHEET_TITLES: Record<ChargeControlledAction, string> = {
  paymentCancel: "Anular pago",
  reprintTicket: "Reimprimir ticket",
  reopenOrder: "Reabrir cuenta",
};

export function getOrderDiscountActionLabel(orderDiscount: number): string {
  return orderDiscount > 0 ? "Editar" : "Aplicar";
}

export function canCancelChargePayment(status: PaymentStatus): boolean {
  return status !== "cancelled";
}

function shouldShowChargeControlledActions({ paymentCount, orderStatus }: BillStanding): boolean {
  // The count includes annulled payments, as controlledActionsOf passes the length of the whole
  // list. A bill whose one payment was annulled can therefore still reprint its ticket.
  return paymentCount > 0 || orderStatus === "paid";
}

function getChargeControlledActions(standing: BillStanding): ChargeControlledAction[] {
  if (!shouldShowChargeControlledActions(standing)) return [];
  // Cancelling a payment is not listed, because it depends on the single payment and goes through
  // canCancelChargePayment.
  return standing.orderStatus === "paid" ? ["reprintTicket", "reopenOrder"] : ["reprintTicket"];
}

export function controlledActionsOf({ order, payments }: OrderDetails): ChargeControlledAction[] {
  return getChargeControlledActions({ paymentCount: payments.length, orderStatus: order.status });
}

export function getChargeControlledSheetTitle(action: ChargeControlledAction): string {
  return SHEET_TITLES[action];
}

export function getStartPaymentBlockedReason(input: {
  serviceType: ServiceType;
  orderStatus: OrderStatus;
  hasOpenCashRegister: boolean;
}): string | null {
  // Checked before the register: an undelivered order gets the delivery message even when no
  // register is open.
  if (input.serviceType === "delivery" && input.orderStatus !== "ready_for_payment") {
    return DELIVERY_NOT_DELIVERED_MESSAGE;
  }
  return input.hasOpenCashRegister ? null : "Abre caja antes de registrar cobros.";
}
