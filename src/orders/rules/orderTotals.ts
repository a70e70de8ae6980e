import { sumBy, wholeAmount } from "#src/lib/numbers.ts";
import {
  DEFAULT_TAX_RATE_BPS,
  isActiveLine,
  isCountedPayment,
  type OrderLineStatus,
  type PaymentMethod,
  type PaymentStatus,
} from "#src/store/rules/orderVocabulary.ts";

export type OrderTotalsLine = {
  id: string;
  quantity: number;
  unitPrice: number;
  taxRateBps?: number;
  status: OrderLineStatus;
  discountAmount?: number;
  paidAmount?: number;
};

/** All in cents. Prices include tax, so `taxIncluded` is a part of the subtotal, never added to it. */
export type OrderTotals = {
  grossSubtotal: number;
  discount: number;
  subtotal: number;
  taxIncluded: number;
  tip: number;
  total: number;
  paid: number;
  /** Without the tips of pending payments, which the total holds. */
  balanceDue: number;
};

type TotalsPayment = { amount: number; tipAmount?: number; status: PaymentStatus };

type TotalsOptions = {
  orderDiscountAmount?: number;
  payments?: readonly TotalsPayment[];
};

type PricedLine = { gross: number; discount: number; taxRateBps: number };

const BASIS_POINTS = 10_000;

export function calculateOrderTotals(
  lines: readonly OrderTotalsLine[],
  tipAmount = 0,
  { orderDiscountAmount = 0, payments = [] }: TotalsOptions = {},
): OrderTotals {
  const priced = lines.filter(isActiveLine).map(priceLine);
  const grossSubtotal = sumBy(priced, (line) => line.gross);
  const lineDiscounts = sumBy(priced, (line) => line.discount);
  const net = Math.max(0, grossSubtotal - lineDiscounts);
  const orderDiscount = Math.min(net, wholeAmount(orderDiscountAmount));
  const discount = lineDiscounts + orderDiscount;
  const subtotal = Math.max(0, grossSubtotal - discount);
  const taxIncluded = net > 0 ? sumBy(priced, (line) => taxInLine(line, net, orderDiscount)) : 0;
  const counted = payments.filter(isCountedPayment);
  // An order can arrive by sync without the tips of its payments, and these still pay for no dish.
  const tip = Math.max(wholeAmount(tipAmount), tipsOf(counted));
  const total = subtotal + tip;
  const received = sumBy(counted, (payment) => wholeAmount(payment.amount));
  const paid = Math.min(total, received);
  const balanceDue = Math.max(0, total - paid - awaitedTip(tip, payments));
  return { grossSubtotal, discount, subtotal, taxIncluded, tip, total, paid, balanceDue };
}

/**
 * The part of an order's tip that came with pending payments. Each brings its own or, once annulled, takes
 * it away, so nobody else owes it. A payment can arrive by sync before its order holds the tip.
 */
export function awaitedTip(orderTip: number, payments: readonly TotalsPayment[]): number {
  const pending = payments.filter(({ status }) => status === "pending_integrated");
  return Math.min(tipsOf(pending), Math.max(0, orderTip - tipsOf(payments.filter(isCountedPayment))));
}

function tipsOf(payments: readonly TotalsPayment[]): number {
  return sumBy(payments, ({ tipAmount }) => wholeAmount(tipAmount));
}

const STATUS_OF_METHOD: Record<PaymentMethod, PaymentStatus> = {
  cash: "approved",
  gift_card: "approved",
  integrated_card: "pending_integrated",
  external_card: "registered_external",
  transfer: "registered_external",
};

export function getPaymentStatusForMethod(method: PaymentMethod): PaymentStatus {
  return STATUS_OF_METHOD[method];
}

function priceLine(line: OrderTotalsLine): PricedLine {
  // Cleaned, so that a negative price received from elsewhere never turns into a negative discount.
  const gross = wholeAmount(line.quantity * line.unitPrice);
  return {
    gross,
    discount: Math.min(gross, wholeAmount(line.discountAmount ?? 0)),
    taxRateBps: Math.round(line.taxRateBps ?? DEFAULT_TAX_RATE_BPS),
  };
}

/** Lines may bear different rates, so each takes its share of the order discount before it is taxed. */
function taxInLine(line: PricedLine, orderNet: number, orderDiscount: number): number {
  const lineNet = line.gross - line.discount;
  const isTaxed = lineNet > 0 && line.taxRateBps > 0;
  if (!isTaxed) return 0;
  const taxable = Math.max(0, lineNet - (lineNet / orderNet) * orderDiscount);
  return Math.round((taxable * line.taxRateBps) / (BASIS_POINTS + line.taxRateBps));
}
