import { roundHalfUp } from "#src/lib/numbers.ts";
import { getPaymentStatusForMethod } from "#src/orders/rules/orderTotals.ts";
import type { PaymentMethod } from "#src/store/rules/orderVocabulary.ts";
import { sanitizeCashInput } from "../cash/cashForms.ts";
import { isExternalTerminal, isIntegratedTerminal, type PaymentTerminal } from "../paymentTerminals.ts";
import type { PaymentAction } from "./chargeActions.ts";
import type { ChargeBill } from "./chargeBill.ts";
import type { ChargeSelection } from "./chargeSelection.ts";
import { parsePercent, parsePesos } from "./typedAmounts.ts";

const DEFAULT_PAYMENT_TIP_PERCENT = 0;

export interface PaymentForm {
  method: PaymentMethod;
  tipPercent: number;
  /** Null unless the cashier chose to type the percentage. */
  customTipText: string | null;
  amountText: string;
  cashReceivedText: string;
  referenceText: string;
  integratedTerminalId: string | null;
  externalTerminalId: string | null;
  giftCardId: string | null;
}

export const DEFAULT_TIP = { tipPercent: DEFAULT_PAYMENT_TIP_PERCENT, customTipText: null };
const NOTHING_TYPED = { amountText: "", cashReceivedText: "", referenceText: "" };

export const INITIAL_PAYMENT_FORM: PaymentForm = {
  method: "cash",
  ...DEFAULT_TIP,
  ...NOTHING_TYPED,
  integratedTerminalId: null,
  externalTerminalId: null,
  giftCardId: null,
};

export function tipOn(chargeBase: number, percent: number): number {
  return roundHalfUp((chargeBase * percent) / 100);
}

export function typedTip(text: string): Partial<PaymentForm> {
  const tipPercent = parsePercent(text);
  return { tipPercent, customTipText: tipPercent === 100 ? "100" : sanitizeCashInput(text) };
}

/** Money that is taken elsewhere can be found again only by its reference. */
function needsReference(method: PaymentMethod): boolean {
  return getPaymentStatusForMethod(method) === "registered_external";
}

/** Another terminal may stand in for one that is gone. Another gift card never does: it is someone else's. */
export function keepValidChoices(form: PaymentForm, bill: ChargeBill): PaymentForm {
  const { paymentTerminals, engagementOptions } = bill;
  const keepOrFirst = (terminals: PaymentTerminal[], id: string | null) =>
    (findById(terminals, id) ?? terminals[0])?.id ?? null;
  return {
    ...form,
    integratedTerminalId: keepOrFirst(
      paymentTerminals.filter(isIntegratedTerminal),
      form.integratedTerminalId,
    ),
    externalTerminalId: keepOrFirst(paymentTerminals.filter(isExternalTerminal), form.externalTerminalId),
    giftCardId: findById(engagementOptions.giftCards, form.giftCardId)?.id ?? null,
  };
}

/**
 * A payment by amount carried the tip on all that was owed, so neither the remainder nor a dish that came meanwhile is
 * tipped unasked. Those who pay their own dishes each tip them, and a card that is declined leaves its tip to the next.
 */
export function formAfterPayment(
  form: PaymentForm,
  { isPartial, lineIds }: PaymentAction,
  isPending: boolean,
): PaymentForm {
  const keepsTip = !isPartial && (lineIds.length > 0 || isPending);
  return { ...form, ...NOTHING_TYPED, ...(!keepsTip && DEFAULT_TIP) };
}

export type PaymentQuote = ReturnType<typeof quotePayment>;

/** Every figure of the payment step, and the payment that confirming it would make. */
export function quotePayment(bill: ChargeBill, selection: ChargeSelection, form: PaymentForm) {
  const { method } = form;
  const giftCard =
    method === "gift_card" ? findById(bill.engagementOptions.giftCards, form.giftCardId) : null;
  const integratedTerminal = findById(bill.paymentTerminals, form.integratedTerminalId);
  const externalTerminal = findById(bill.paymentTerminals, form.externalTerminalId);
  const externalReference = needsReference(method) ? form.referenceText.trim() : "";

  const tipAmount = tipOn(selection.chargeBase, form.tipPercent);
  const amountDue = selection.owed + tipAmount;
  const amount = Math.min(
    amountDue,
    parsePesos(form.amountText) ?? amountDue,
    giftCard?.currentBalance ?? amountDue,
  );
  const cashReceived = (method === "cash" ? parsePesos(form.cashReceivedText) : null) ?? amount;
  const shortfall = Math.max(0, amount - cashReceived);

  const lacksDetails =
    (needsReference(method) && externalReference === "") ||
    (method === "integrated_card" && !integratedTerminal) ||
    (method === "gift_card" && !giftCard);
  const payment: PaymentAction = {
    kind: "payment",
    bill,
    method,
    amount,
    tipAmount: Math.min(tipAmount, amount),
    externalReference,
    integratedTerminal,
    externalTerminalId: externalTerminal?.id ?? null,
    giftCard,
    lineIds: selection.lineIds,
    change: Math.max(0, cashReceived - amount),
    isPartial: amount < amountDue,
  };
  const isComplete = amount > 0 && shortfall === 0 && !lacksDetails;
  return { tipAmount, amountDue, shortfall, giftCard, externalTerminal, payment, isComplete };
}

function findById<Item extends { id: string }>(items: readonly Item[], id: string | null): Item | null {
  return items.find((item) => item.id === id) ?? null;
}
