/*
 * Describes what the charge screen can ask for as one union told apart by kind, so that each
 * request can wait for authorization as plain data. CHARGE_ACTION_POLICIES maps the kind to the
 * permission it needs and to the texts shown when asking for it or when it fails. Because the bill
 * may change during that wait, getOutdatedActionReason compares the stored request with the bill
 * as it stands now.
 */
import type { SensitiveAction } from "#src/identity/rules/sensitiveActions.ts";
import type { OrderDetails } from "#src/orders/rules/orderRecords.ts";
import { isActiveLine, type PaymentMethod } from "#src/store/rules/orderVocabulary.ts";
import type { PaymentRegistrationResult } from "../payments/paymentRecords.ts";
import type { PaymentTerminal } from "../paymentTerminals.ts";
import { canCancelChargePayment, controlledActionsOf } from "./chargeActionRules.ts";

/**
 * Unlike the other kinds, which point to an order, a line or a payment by id, this one carries the
 * whole bill.
 */
export interface PaymentAction {
  kind: "payment";
  /** The bill as the cashier saw it. */
  bill: OrderDetails;
  method: PaymentMethod;
  amount: number;
  tipAmount: number;
  externalReference: string;
  integratedTerminal: PaymentTerminal | null;
  externalTerminalId: string | null;
  giftCard: { id: string; code: string } | null;
  lineIds: string[];
  /** The cash to hand back. */
  change: number;
  /** Less than was due, so more payments will follow. */
  isPartial: boolean;
}

export interface PromotionAction {
  kind: "promotion";
  orderId: string;
  promotionId: string;
  promotionName: string;
  /** The order's whole discount once the promotion is in it. */
  amount: number;
  promotionDiscount: number;
}

/** All that the charge screen does on somebody's authority. */
export type ChargeAction =
  | PaymentAction
  | PromotionAction
  | { kind: "orderDiscount"; orderId: string; amount: number; reason: string }
  | { kind: "lineDiscount"; lineId: string; amount: number; reason: string }
  | { kind: "lineCancel"; lineId: string; amount: number; reason: string; wasPrepared: boolean }
  | { kind: "orderClose"; orderId: string }
  | { kind: "ticketReprint"; orderId: string; reason: string }
  | { kind: "orderReopen"; orderId: string; reason: string }
  | { kind: "paymentCancel"; paymentId: string; amount: number; reason: string };

export interface TakenPayment extends PaymentRegistrationResult {
  method: PaymentMethod;
  amount: number;
  /** A card's unrecorded charge was stored in place of the payment that was asked for. */
  isEarlierCharge?: boolean;
}

type ActionPolicy = { action: SensitiveAction; title: string; fallbackError: string };

/**
 * The Record type makes the compiler demand a policy for each new kind of ChargeAction. Kinds may
 * share a permission: a promotion needs the same one as an order discount, and closing a bill the
 * same one as registering a payment. Only the texts differ then.
 */
export const CHARGE_ACTION_POLICIES: Readonly<Record<ChargeAction["kind"], ActionPolicy>> = {
  orderDiscount: {
    action: "order.discount.apply",
    title: "Autorizar descuento",
    fallbackError: "No se pudo aplicar el descuento.",
  },
  promotion: {
    action: "order.discount.apply",
    title: "Autorizar promoción",
    fallbackError: "No se pudo aplicar la promocion.",
  },
  lineDiscount: {
    action: "order.line.discount.apply",
    title: "Autorizar descuento",
    fallbackError: "No se pudo aplicar el descuento.",
  },
  lineCancel: {
    action: "order.line.cancel",
    title: "Autorizar cancelación",
    fallbackError: "No se pudo cancelar la línea.",
  },
  payment: {
    action: "order.payment.register",
    title: "Autorizar pago",
    fallbackError: "No se pudo registrar el pago.",
  },
  orderClose: {
    action: "order.payment.register",
    title: "Autorizar cierre",
    fallbackError: "No se pudo cerrar la cuenta.",
  },
  ticketReprint: {
    action: "print.job.requeue",
    title: "Autorizar reimpresión",
    fallbackError: "No se pudo reimprimir el ticket.",
  },
  orderReopen: {
    action: "order.reopen",
    title: "Autorizar reapertura",
    fallbackError: "No se pudo reabrir la cuenta.",
  },
  paymentCancel: {
    action: "order.payment.cancel",
    title: "Autorizar anulación de pago",
    fallbackError: "No se pudo anular el pago.",
  },
};

/** A sheet or the PIN prompt can stay open while the bill behind it is loaded again. */
export function getOutdatedActionReason(action: ChargeAction, bill: OrderDetails): string | null {
  switch (action.kind) {
    // The line must still be on the bill and be active; a colleague may have cancelled it in the
    // meantime.
    case "lineDiscount":
    case "lineCancel":
      return bill.lines.some((line) => line.id === action.lineId && isActiveLine(line))
        ? null
        : "La línea seleccionada ya no esta disponible.";
    // This and the next case ask controlledActionsOf again with the fresh bill, so the rule is the
    // one that offered the action. For example, a reopening no longer fits once the order has left
    // the paid status.
    case "ticketReprint":
      return controlledActionsOf(bill).includes("reprintTicket")
        ? null
        : "Esta cuenta ya no permite reimprimir el ticket.";
    case "orderReopen":
      return controlledActionsOf(bill).includes("reopenOrder") ? null : "Esta cuenta ya no se puede reabrir.";
    case "paymentCancel":
      // A payment that was annulled meanwhile is still in the list, so finding its id is not
      // enough and its status is checked too.
      return bill.payments.some(({ id, status }) => id === action.paymentId && canCancelChargePayment(status))
        ? null
        : "El pago seleccionado ya no se puede anular.";
    default:
      // Payments, promotions, order discounts and closings are not compared with the bill here;
      // null means that this function has no objection.
      return null;
  }
}
