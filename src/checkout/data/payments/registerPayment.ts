/*
 * Turns a request to pay, a charge that a terminal has taken or a provider's approval into a
 * stored payment on an order. Each of these paths runs in one local transaction: it loads the bill
 * inside it, works out whether the payment is new, already stored or waiting as pending, and
 * leaves the writing of new and completed ones to writePayment. New payments get their amount from
 * the balance and the tip; completed ones keep the amount of their row. A sync is requested after
 * the transaction has ended with a result.
 */
import { calculateGiftCardRedemption } from "#src/customers/rules/engagement/giftCards.ts";
import { requireAuditActor } from "#src/identity/data/audit.ts";
import type { AuditActor } from "#src/identity/rules/audit/auditEvent.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { wholeAmount } from "#src/lib/numbers.ts";
import { loadDetailsOfOrder, loadOrderDetails } from "#src/orders/data/orderDetails.ts";
import { loadOrderRow } from "#src/orders/data/orderRows.ts";
import type { OrderDetails, OrderPayment } from "#src/orders/rules/orderRecords.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import type { PaymentRegistration, PaymentRegistrationResult } from "../../rules/payments/paymentRecords.ts";
import {
  assertDeliveryIsDelivered,
  assertLinesCanBeCharged,
  findPendingIntegratedPayment,
  resolvePaymentStatus,
  totalsWith,
} from "../../rules/payments/paymentRules.ts";
import type { TerminalCharge } from "../../rules/terminalCharges.ts";
import { requireRedeemableGiftCard } from "./giftCardPayments.ts";
import { takePendingSelection } from "./pendingSelection.ts";
import { writePayment } from "./writePayment.ts";

/** Charges the whole balance, a part of it, or the chosen lines. A refusal writes nothing. */
export function registerOrderPayment(
  db: LocalDatabase,
  input: PaymentRegistration,
): Promise<PaymentRegistrationResult> {
  return inPaymentTransaction(db, async (tx) => {
    const { method, externalReference, paymentTerminalId } = input;
    // Empty ids are dropped, and a missing list becomes an empty one, which stands for no
    // selection.
    const lineIds = input.lineIds?.filter(Boolean) ?? [];
    const order = await loadOrderRow(tx, input.orderId);
    assertDeliveryIsDelivered(order);
    const actor = await requireAuditActor(tx, input.authorizedByUserId);
    const bill = await loadDetailsOfOrder(tx, order);
    assertLinesCanBeCharged(bill, lineIds);

    const status = resolvePaymentStatus(method, input.statusOverride);
    // Looked up before an amount is decided. On a match, the amount, tip and gift card of the
    // input are ignored and the stored row is completed; otherwise the same charge would be
    // inserted a second time.
    const pending = findPendingIntegratedPayment(bill.payments, { method, status, externalReference });
    if (pending) return completePendingPayment(tx, bill, actor, pending, { paymentTerminalId, lineIds });

    const money = await decideAmount(tx, bill, input);
    return writePayment(tx, bill, actor, {
      ...money,
      id: createLocalId("pay"),
      method,
      status,
      externalReference,
      paymentTerminalId,
      lineIds,
    });
  });
}

/**
 * The two undefined fields come after the spread, so they win over anything the caller's object
 * still carries. Without an amount, decideAmount falls back to the whole balance plus the tip.
 */
export async function closeOrderWithPayment(
  db: LocalDatabase,
  input: Pick<
    PaymentRegistration,
    "orderId" | "method" | "tipAmount" | "externalReference" | "amountReceived" | "authorizedByUserId"
  >,
): Promise<void> {
  await registerOrderPayment(db, { ...input, amount: undefined, lineIds: undefined });
}

/**
 * Stores a charge that a terminal has already taken. The bill was checked before the terminal was
 * called; whatever it has become since, the record must show what the card paid, and show it once.
 */
export function recordTerminalCharge(
  db: LocalDatabase,
  { paymentId, orderId, ...charge }: TerminalCharge,
  authorizedByUserId: string,
): Promise<PaymentRegistrationResult> {
  // Neither the delivery nor the lines are checked here, unlike in registerOrderPayment, because a
  // refusal could not undo the charge.
  return inPaymentTransaction(db, async (tx) => {
    const bill = await loadDetailsOfOrder(tx, await loadOrderRow(tx, orderId));
    // The payment id was made when the terminal answered, and it stays the same over repeated
    // attempts. A second attempt therefore finds the first one's row and writes nothing.
    const stored = bill.payments.find(({ id }) => id === paymentId);
    if (stored) return resultOfStored(bill, stored);
    const actor = await requireAuditActor(tx, authorizedByUserId, { evenIfBlocked: true });
    return writePayment(tx, bill, actor, { ...charge, id: paymentId, method: "integrated_card" });
  });
}

/** Completes the payment that the provider reports paid. Null when it is no longer pending. */
export function approvePendingIntegratedPayment(
  db: LocalDatabase,
  input: { orderId: string; externalReference: string; authorizedByUserId: string },
): Promise<PaymentRegistrationResult | null> {
  return inPaymentTransaction(db, async (tx) => {
    const bill = await loadOrderDetails(tx, { orderId: input.orderId });
    // toReversed searches a copy, so the bill keeps its own order of payments. A missing bill
    // gives an empty list and ends as null below.
    const pending = findPendingIntegratedPayment(bill?.payments.toReversed() ?? [], {
      method: "integrated_card",
      status: "approved",
      externalReference: input.externalReference,
    });
    if (!bill || !pending) return null;
    // The actor is required once something is left to complete. With no terminal or lines given,
    // those stored with the pending payment are used.
    return completePendingPayment(tx, bill, await requireAuditActor(tx, input.authorizedByUserId), pending);
  });
}

async function inPaymentTransaction<Result>(
  db: LocalDatabase,
  work: (tx: LocalTransaction) => Promise<Result>,
): Promise<Result> {
  const result = await withLocalTransaction(db, work);
  // Runs after the commit, so a refusal that throws requests no sync, and neither does a null
  // result.
  if (result) requestSync("payment");
  return result;
}

/**
 * The amount includes the tip. With 100 due and a tip of 10 the limit is 110: no requested amount
 * gives 110, a request for 150 is cut to 110, and one for 50 stays 50, tip included. A gift card
 * may lower it further, as its own balance is weighed too.
 */
async function decideAmount(tx: LocalTransaction, bill: OrderDetails, input: PaymentRegistration) {
  const { organization_id: organizationId, branch_id: branchId } = bill.order;
  const tipAmount = wholeAmount(input.tipAmount);
  const orderBalance = bill.totals.balanceDue + tipAmount;
  const requestedAmount = Math.min(wholeAmount(input.amount ?? orderBalance), orderBalance);
  const giftCard =
    input.method === "gift_card"
      ? await requireRedeemableGiftCard(tx, { ...input, organizationId, branchId })
      : undefined;
  const amount = giftCard
    ? calculateGiftCardRedemption({ requestedAmount, cardBalance: giftCard.current_balance, orderBalance })
    : requestedAmount;
  // Checked last, on the final amount. A balance of 0 without a tip is refused, while the same
  // balance with a tip of 10 gives 10 and passes.
  if (amount <= 0) throw new Error("La cuenta no tiene saldo pendiente.");
  return { amount, tipAmount, giftCard };
}

/** The card was charged in full, so the row keeps its amount even when the balance has fallen below it. */
async function completePendingPayment(
  tx: LocalTransaction,
  bill: OrderDetails,
  actor: AuditActor,
  pending: OrderPayment,
  given: Pick<PaymentRegistration, "paymentTerminalId" | "lineIds"> = {},
): Promise<PaymentRegistrationResult> {
  // Taken even when the caller names lines. Lines given now win over the kept ones.
  const keptLineIds = await takePendingSelection(tx, pending.id);
  return writePayment(tx, bill, actor, {
    ...pending,
    completesPending: true,
    status: "approved",
    paymentTerminalId: given.paymentTerminalId?.trim() || pending.paymentTerminalId,
    lineIds: given.lineIds?.length ? given.lineIds : keptLineIds,
  });
}

/**
 * Answers a repeated attempt from what is stored. A payment still pending is left out of the sum
 * while the bill's tip stays in, so the caller sees the same kind of balance that writePayment
 * returns for a pending charge.
 */
function resultOfStored(bill: OrderDetails, payment: OrderPayment): PaymentRegistrationResult {
  const { id: paymentId, status } = payment;
  if (status === "pending_integrated") {
    const others = bill.payments.filter(({ id }) => id !== paymentId);
    const { balanceDue } = totalsWith({ ...bill, payments: others }, bill.totals.tip);
    return { paymentId, status, balanceDue };
  }
  // The outcome follows the bill as it is now, not the row's status: 40 still due gives "partial",
  // 0 gives "paid".
  const { balanceDue } = bill.totals;
  return { paymentId, status: balanceDue > 0 ? "partial" : "paid", balanceDue };
}
