/*
 * Holds the state of the charge screen's open forms and turns it into a ChargeAction. An editor is
 * a plain object filled from the order or line, changed by copying, and finally passed to
 * submitEditor with the current bill. That yields either an action or one message about what is
 * missing. Amounts are typed as pesos text but leave here in cents, and they are computed at
 * submission from the bill passed in, not from the one the form was opened with.
 */
import type { OrderDetails, OrderLine } from "#src/orders/rules/orderRecords.ts";
import { sanitizeCashInput } from "../cash/cashForms.ts";
import type { ChargeControlledAction } from "./chargeActionRules.ts";
import type { ChargeAction } from "./chargeActions.ts";
import {
  calculateExclusiveOrderDiscount,
  type OrderDiscountMode,
  orderDiscountBase,
  parseOrderDiscountInput,
} from "./orderDiscountMath.ts";
import { parsePesos, toPesosText } from "./typedAmounts.ts";

interface DiscountEntry {
  text: string;
  reason: string;
}

export type OrderDiscountEditor = DiscountEntry & { kind: "orderDiscount"; mode: OrderDiscountMode };
export type LineDiscountEditor = DiscountEntry & { kind: "lineDiscount"; lineId: string };
export type LineCancelEditor = {
  kind: "lineCancel";
  lineId: string;
  reason: string;
  /**
   * Null until somebody answers, which lineCancellation refuses; false is a real answer.
   */
  wasPrepared: boolean | null;
};
export type ControlledEditor = {
  kind: "controlled";
  action: ChargeControlledAction;
  /**
   * Set for paymentCancel; the other two actions concern the whole order.
   */
  paymentId: string | null;
  reason: string;
};

/** Sheets cover the screen; line editors stand in it, and stay open behind a sheet. */
export type ChargeSheet = OrderDiscountEditor | ControlledEditor;
export type LineEditor = LineDiscountEditor | LineCancelEditor;

/** The action that an editor's entries ask for, or what is missing from them. */
export type EditorSubmission = { action: ChargeAction } | { error: string };

const MISSING_REASONS: Record<ChargeControlledAction, string> = {
  paymentCancel: "Captura el motivo para anular el pago.",
  reprintTicket: "Captura el motivo para reimprimir.",
  reopenOrder: "Captura el motivo para reabrir la cuenta.",
};

export function orderDiscountEditor(bill: OrderDetails): OrderDiscountEditor {
  return {
    kind: "orderDiscount",
    mode: "amount",
    ...entryOf(bill.orderDiscountAmount, bill.orderDiscountReason),
  };
}

export function lineDiscountEditor(line: OrderLine): LineDiscountEditor {
  return { kind: "lineDiscount", lineId: line.id, ...entryOf(line.discountAmount, line.discountReason) };
}

export function lineCancelEditor(line: OrderLine): LineCancelEditor {
  return { kind: "lineCancel", lineId: line.id, reason: line.cancelReason ?? "", wasPrepared: null };
}

export function controlledEditor(
  action: ChargeControlledAction,
  paymentId: string | null = null,
): ControlledEditor {
  return { kind: "controlled", action, paymentId, reason: "" };
}

/**
 * The type parameter keeps the kind, mode or lineId of the editor that is passed in.
 */
export function withDiscountText<Editor extends DiscountEntry>(editor: Editor, text: string): Editor {
  return { ...editor, text: sanitizeCashInput(text) };
}

export function orderDiscountToApply({ mode, text }: OrderDiscountEditor, bill: OrderDetails): number {
  const value = parseOrderDiscountInput(mode, text);
  return calculateExclusiveOrderDiscount({ mode, value, baseAmount: orderDiscountBase(bill) });
}

export function submitEditor(editor: ChargeSheet | LineEditor, bill: OrderDetails): EditorSubmission {
  // Trimming first means that a reason of blanks counts as missing in all the cases below.
  const reason = editor.reason.trim();
  switch (editor.kind) {
    case "orderDiscount":
      return discount({
        kind: editor.kind,
        orderId: bill.order.id,
        amount: orderDiscountToApply(editor, bill),
        reason,
      });
    case "lineDiscount": {
      const line = bill.lines.find(({ id }) => id === editor.lineId);
      // The discount can't exceed the line's price. With 2 units at 4,500 cents, a typed amount of
      // 10,000 cents becomes 9,000. Text that gives no number, or a line no longer on the bill,
      // gives 0.
      const amount = Math.min(parsePesos(editor.text) ?? 0, line ? priceOf(line) : 0);
      return discount({ kind: editor.kind, lineId: editor.lineId, amount, reason });
    }
    case "lineCancel":
      return lineCancellation({ ...editor, reason }, bill);
    case "controlled":
      return reason
        ? { action: controlledAction({ ...editor, reason }, bill) }
        : { error: MISSING_REASONS[editor.action] };
  }
}

function entryOf(cents: number, reason: string | null): DiscountEntry {
  // No discount leaves the field empty instead of showing a zero to delete.
  return { text: cents > 0 ? toPesosText(cents) : "", reason: reason ?? "" };
}

/** A discount of 0 removes the earlier one and needs no reason. */
function discount(
  action: Extract<ChargeAction, { kind: "orderDiscount" | "lineDiscount" }>,
): EditorSubmission {
  return action.amount > 0 && action.reason === ""
    ? { error: "Captura el motivo del descuento." }
    : { action };
}

function lineCancellation(
  { lineId, reason, wasPrepared }: LineCancelEditor,
  bill: OrderDetails,
): EditorSubmission {
  // One message at a time: the reason is asked for before the question about preparation.
  if (reason === "") return { error: "Captura el motivo de la cancelacion." };
  if (wasPrepared === null) return { error: "Indica si el producto ya se había preparado." };
  const line = bill.lines.find(({ id }) => id === lineId);
  const amount = line ? priceOf(line) : 0;
  return { action: { kind: "lineCancel", lineId, amount, reason, wasPrepared } };
}

/**
 * The full price in cents, before the line's own discount.
 */
const priceOf = (line: OrderLine) => line.quantity * line.unitPrice;

function controlledAction({ action, paymentId, reason }: ControlledEditor, bill: OrderDetails): ChargeAction {
  // The editor and the action name these things differently, so reprintTicket becomes
  // ticketReprint and reopenOrder becomes orderReopen. Cancelling a payment keeps its name but
  // points to the payment, with the amount read from the bill.
  if (action !== "paymentCancel") {
    return {
      kind: action === "reprintTicket" ? "ticketReprint" : "orderReopen",
      orderId: bill.order.id,
      reason,
    };
  }
  const amount = bill.payments.find(({ id }) => id === paymentId)?.amount ?? 0;
  return { kind: action, paymentId: paymentId ?? "", amount, reason };
}
