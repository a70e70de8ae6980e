import { nowIso } from "#src/lib/dates.ts";
import { wait } from "#src/lib/wait.ts";
import { loadOrderDetails } from "#src/orders/data/orderDetails.ts";
import { describeBillMove } from "#src/orders/data/tables/tableActionReads.ts";
import type { OrderDetails, OrderRow } from "#src/orders/rules/orderRecords.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { isOpenOrderStatus } from "#src/store/rules/orderVocabulary.ts";
import { pullOperationalChangesFromBackend } from "#src/sync/data/syncRun.ts";
import { StaleCashShiftError } from "../../rules/cash/staleShift.ts";
import { getStartPaymentBlockedReason } from "../../rules/charge/chargeActionRules.ts";
import type { PaymentAction, TakenPayment } from "../../rules/charge/chargeActions.ts";
import { assertPaymentFitsBill } from "../../rules/charge/chargeSelection.ts";
import { BillChangedError } from "../../rules/payments/paymentRules.ts";
import { loadOpenCashRegisterId } from "../cash/cashGate.ts";
import { loadStaleShiftGate } from "../cash/staleShifts.ts";
import { requireRedeemableGiftCard } from "../payments/giftCardPayments.ts";
import { registerOrderPayment } from "../payments/registerPayment.ts";
import { assertNoInterruptedCharge, chargeOnTerminal, storeCharge } from "../terminals/chargeOnTerminal.ts";
import { findUnrecordedCharge } from "../terminals/unrecordedCharges.ts";

/** What a silent line may cost the cashier. The answer still counts for the next press. */
const ASKING_LIMIT_MS = 3000;

/** Throws why the bill cannot be charged now. Another device may just have opened the register, so it asks. */
export async function assertPaymentCanStart(db: LocalDatabase, order: OrderRow): Promise<void> {
  if (!(await loadOpenCashRegisterId(db, order.branch_id))) {
    const pull = pullOperationalChangesFromBackend(db).catch(() => {});
    await Promise.race([pull, wait(ASKING_LIMIT_MS)]);
  }
  await assertNotBlocked(db, order);
}

/** The screen shows the bill as it was loaded; sync may have changed it since. Runs before any card is charged. */
export async function revalidatePayment(db: SqlHandle, payment: PaymentAction): Promise<void> {
  const orderId = payment.bill.order.id;
  if (await findUnrecordedCharge(orderId)) return;
  const bill = await loadOrderDetails(db, { orderId });
  if (!bill) throw new Error("La cuenta ya no esta disponible.");
  if (!isOpenOrderStatus(bill.order.status)) {
    throw new BillChangedError(await describeBillMove(db, bill.order));
  }
  await assertNotBlocked(db, bill.order);
  const now = nowIso();
  const staleShift = await loadStaleShiftGate(db, bill.order.branch_id, now);
  if (staleShift) throw new StaleCashShiftError(staleShift.openedAt, now);
  assertPaymentFitsBill(bill, payment);
  // A terminal may have answered behind the screen, and what is still owed may cover the same part once more.
  const shown = payment.bill.payments.map(({ id }) => id);
  if (!bill.payments.every(({ id }) => shown.includes(id))) throw new BillChangedError();
  await assertGiftCardCovers(db, payment);
}

/** A discount or a cancellation would replace what a colleague has done to the bill behind the screen. */
export async function assertAmountsAsShown(db: SqlHandle, shown: OrderDetails): Promise<void> {
  const bill = await loadOrderDetails(db, { orderId: shown.order.id });
  if (JSON.stringify(bill?.totals) !== JSON.stringify(shown.totals)) throw new BillChangedError();
}

/** While a card's charge is unrecorded, that is what gets stored, whichever method is chosen now. */
export async function takePayment(
  db: LocalDatabase,
  payment: PaymentAction,
  authorizedByUserId: string,
): Promise<TakenPayment> {
  const { method, amount, tipAmount, externalReference, lineIds } = payment;
  const orderId = payment.bill.order.id;
  const earlier = await findUnrecordedCharge(orderId);
  if (earlier) return { ...(await storeCharge(db, earlier, authorizedByUserId)), isEarlierCharge: true };
  await assertNoInterruptedCharge(payment);
  if (method === "integrated_card") return chargeOnTerminal(db, payment, authorizedByUserId);
  const result = await registerOrderPayment(db, {
    orderId,
    method,
    amount,
    tipAmount,
    externalReference,
    paymentTerminalId: method === "external_card" ? payment.externalTerminalId : null,
    giftCardId: payment.giftCard?.id,
    giftCardCode: payment.giftCard?.code,
    lineIds,
    authorizedByUserId,
  });
  return { ...result, method, amount };
}

/** A card that was spent elsewhere meanwhile would pay less than is shown, and still carry the whole tip. */
async function assertGiftCardCovers(db: SqlHandle, { bill: { order }, giftCard, amount }: PaymentAction) {
  if (!giftCard) return;
  const card = await requireRedeemableGiftCard(db, {
    organizationId: order.organization_id,
    branchId: order.branch_id,
    giftCardId: giftCard.id,
  });
  if (card.current_balance < amount) throw new BillChangedError();
}

async function assertNotBlocked(db: SqlHandle, order: OrderRow): Promise<void> {
  const reason = getStartPaymentBlockedReason({
    serviceType: order.service_type,
    orderStatus: order.status,
    hasOpenCashRegister: (await loadOpenCashRegisterId(db, order.branch_id)) !== null,
  });
  if (reason) throw new Error(reason);
}
