/*
 * Carries out one authorized charge action and returns a transition, a function that the caller
 * applies to the screen's state. The database work is awaited first, so if it fails the promise
 * rejects and no transition comes back. Slow work that follows a payment or a closed bill, such as
 * the cash drawer and telling an online customer, runs on its own and reports through a callback,
 * often after the transition has been returned.
 */
import { applyOrderDiscount, applyOrderLineDiscount } from "#src/orders/data/lines/discounts.ts";
import { cancelOrderLineWithReason } from "#src/orders/data/lines/lineCancellation.ts";
import { queueCustomerTicketReprint } from "#src/orders/data/printRequests.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { openCashDrawerForPayment, runPostPaymentSteps } from "../../../data/cash/cashDrawer.ts";
import { applyPromotion } from "../../../data/charge/applyPromotion.ts";
import { takePayment } from "../../../data/charge/takePayment.ts";
import { cancelOrderPayment } from "../../../data/payments/cancelPayment.ts";
import { closeCoveredOrder } from "../../../data/payments/closeCoveredOrder.ts";
import { reopenPaidOrder } from "../../../data/payments/reopenOrder.ts";
import type { ChargeAction, PaymentAction, TakenPayment } from "../../../rules/charge/chargeActions.ts";
import { formatChargeCheckoutNotice, joinSentences } from "../../../rules/charge/chargeNotices.ts";
import {
  billSettled,
  type ChargeTransition,
  lineEditorChanged,
  paymentAnnulled,
  paymentTaken,
  sheetChanged,
} from "../../../rules/charge/chargeState.ts";
import { syncPublicOrderCompletionForPaidOrder } from "./publicOrderCompletion.ts";
import type { ChargeModel } from "./useChargeModel.ts";

type ReportAftermath = ChargeModel["reportAftermath"];

const EARLIER_CHARGE_RECORDED =
  "Se registró el cobro que la terminal ya había aceptado; no se registró otro pago.";

/** Does the work of an action that has been authorized, and says what becomes of the screen. */
export async function performChargeAction(
  db: LocalDatabase,
  action: ChargeAction,
  authorizedByUserId: string,
  reportAftermath: ReportAftermath,
): Promise<ChargeTransition> {
  // The authorizer travels with the action, so each data call can record who approved it.
  const authorized = { ...action, authorizedByUserId };
  // The kind settles both the work and what closes afterwards: line actions close the line editor,
  // while discounts on the order, reprints and reopening close the sheet.
  switch (authorized.kind) {
    case "payment":
      return pay(db, authorized, authorizedByUserId, reportAftermath);
    case "orderClose":
      await closeCoveredOrder(db, authorized);
      // Not awaited, so the bill shows as closed even while the customer's notification hangs.
      void announceCompletion(db, authorized.orderId, reportAftermath);
      // Nothing was paid now, so the receipt has no amount or method and the last step reads as a
      // closed bill.
      return billSettled({ amount: 0, method: null });
    case "orderDiscount":
      await applyOrderDiscount(db, authorized);
      return sheetChanged(null);
    case "promotion":
      await applyPromotion(db, authorized, authorizedByUserId);
      return sheetChanged(null);
    case "lineDiscount":
      await applyOrderLineDiscount(db, authorized);
      return lineEditorChanged(null);
    case "lineCancel":
      await cancelOrderLineWithReason(db, authorized);
      return lineEditorChanged(null);
    case "ticketReprint":
      await queueCustomerTicketReprint(db, authorized);
      return sheetChanged(null);
    case "orderReopen":
      await reopenPaidOrder(db, authorized);
      return sheetChanged(null);
    case "paymentCancel":
      await cancelOrderPayment(db, authorized);
      // This is a transition itself, not a call that makes one; it also resets the change due to
      // 0.
      return paymentAnnulled;
  }
}

/** Tells the order's online customer. Nobody at the till waits for that, so a failure shows when it comes. */
export async function announceCompletion(
  db: LocalDatabase,
  orderId: string,
  reportAftermath: ReportAftermath,
): Promise<void> {
  // The inner call is awaited before the report, so the callback runs once, with the finished
  // notice.
  reportAftermath(
    formatChargeCheckoutNotice(
      await syncPublicOrderCompletionForPaidOrder({ db, orderId, paymentStatus: "paid" }),
    ),
  );
}

async function pay(
  db: LocalDatabase,
  payment: PaymentAction,
  authorizedByUserId: string,
  reportAftermath: ReportAftermath,
): Promise<ChargeTransition> {
  // All that follows relies on the payment being stored; a refusal stops here, before the drawer
  // opens or anyone is told.
  const taken = await takePayment(db, payment, authorizedByUserId);
  // The terminal had already accepted an earlier charge, and that one was recorded in place of a
  // second. The cashier is told, since the result may differ from what was just entered.
  if (taken.isEarlierCharge) reportAftermath(EARLIER_CHARGE_RECORDED);
  // Started without waiting, so the receipt appears at once; awaiting it would hold the screen for
  // as long as the drawer or the network takes.
  void followPayment(db, payment, taken, reportAftermath);
  return paymentTaken(payment, taken);
}

/** The payment stands, and a printer that is off or a silent line may take many seconds to fail. */
async function followPayment(
  db: LocalDatabase,
  { bill: { order } }: PaymentAction,
  { method, status: paymentStatus }: TakenPayment,
  reportAftermath: ReportAftermath,
): Promise<void> {
  const { id: orderId, branch_id: branchId } = order;
  // Both steps are handed over as functions, so the runner decides when each starts. The
  // customer's notice gets the status of the payment just taken, not the fixed "paid" used when a
  // covered bill is closed.
  const { drawer, completion } = await runPostPaymentSteps({
    openDrawer: () => openCashDrawerForPayment(db, { method, branchId }),
    completionSync: () => syncPublicOrderCompletionForPaidOrder({ db, orderId, paymentStatus }),
  });
  // Both outcomes go out in one message, so neither replaces the other; a drawer that did not fail
  // adds nothing to it.
  reportAftermath(
    joinSentences(formatChargeCheckoutNotice(completion), drawer.status === "failed" && drawer.message),
  );
}
