/*
 * Turns the cashier's taps on a bill into writes, payments and prints, one at a time. Actions that
 * someone must answer for go through perform, which deals with PINs and shows its own failures,
 * while plain edits write to the local database and then reload the bill. Closing a bill and
 * starting a payment first settle the dishes not yet sent to the kitchen, and go no further if
 * that is refused or fails. Results reach the screen as transitions applied to the shared model.
 */
import { assignCustomerToOrder } from "#src/customers/data/engagement/orderEngagement.ts";
import type { EngagementPromotion } from "#src/customers/rules/engagement/engagementRecords.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { updateOrderLineQuantity } from "#src/orders/data/orderEdits.ts";
import type { OrderDetails } from "#src/orders/rules/orderRecords.ts";
import { sendOrderWithWarnings } from "#src/orders/screens/order/sendOrder.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { assertPaymentCanStart } from "../../../data/charge/takePayment.ts";
import type { ChargeAction } from "../../../rules/charge/chargeActions.ts";
import type { EditorSubmission } from "../../../rules/charge/chargeEditors.ts";
import { type ChargeSelection, countUnsentDishes } from "../../../rules/charge/chargeSelection.ts";
import {
  actionErrorShown,
  checkoutNoticeShown,
  loadFailed,
  noticesCleared,
  paymentOpened,
  printNoticeShown,
} from "../../../rules/charge/chargeState.ts";
import { offerPromotion } from "../../../rules/charge/promotionOffer.ts";
import { askAboutUnsentDishes } from "./kitchenSteps.ts";
import { printCustomerTicket, reportPrint } from "./printTicket.ts";
import { useAuthorizedChargeAction } from "./useAuthorizedChargeAction.ts";
import type { ChargeModel } from "./useChargeModel.ts";

/** What the cashier can do to the bill. One thing runs at a time, so a second tap does nothing. */
export function useChargeActions(model: ChargeModel) {
  const { apply, reload } = model;
  const { busy, run: runAlone } = useAction();
  const { prompt, perform } = useAuthorizedChargeAction(model);

  const act = (task: () => Promise<unknown>) =>
    runAlone(() => {
      // Cleared inside the lock, so a tap that is ignored does not wipe the notices of the action
      // under way.
      apply(noticesCleared);
      return task();
    });

  const run = (action: ChargeAction) => act(() => perform(action));

  /** A change that needs nobody's authority. */
  function edit(fallbackError: string, write: (db: LocalDatabase) => Promise<unknown>) {
    return act(async () => {
      if (!getCurrentLocalSession()) return;
      try {
        await write(await getLocalDatabase());
        await reload({ keepOptions: true });
      } catch (error) {
        // Reached when the database cannot be opened or the write fails. A failed reload does not
        // land here, since it becomes the load state by itself.
        apply(loadFailed(errorMessage(error, fallbackError)));
      }
    });
  }

  function submit(submission: EditorSubmission) {
    // An editor hands over either an error or an action. The error is shown without taking the
    // lock.
    return "error" in submission ? apply(actionErrorShown(submission.error)) : run(submission.action);
  }

  function applyPromotion(shown: OrderDetails, promotion: EngagementPromotion) {
    // Worked out from the bill as it was shown at the tap. An offer of zero never reaches perform
    // and only leaves a notice.
    const offer = offerPromotion(shown, promotion);
    return act(async () => {
      if (offer.promotionDiscount > 0) await perform(offer);
      else apply(checkoutNoticeShown("La promocion no aplica al saldo actual."));
    });
  }

  const assignCustomer = (orderId: string, customerId: string | null) =>
    edit("No se pudo asignar el cliente.", (db) => assignCustomerToOrder(db, { orderId, customerId }));

  const changeQuantity = (lineId: string, quantity: number) =>
    edit("No se pudo actualizar la línea.", (db) => updateOrderLineQuantity(db, lineId, quantity));

  /** Tells whether to go on, once the dishes still unsent have been sent or given up. */
  async function settleUnsentDishes(bill: OrderDetails, selection: ChargeSelection): Promise<boolean> {
    const unsent = countUnsentDishes(bill, selection);
    // A deposit needs money still owed and no lines picked out: with 5000 due and nothing selected
    // it is allowed, with one line selected it is not.
    const allowsDeposit = bill.totals.balanceDue > 0 && selection.lineIds.length === 0;
    const answer = unsent > 0 ? await askAboutUnsentDishes(unsent, { allowsDeposit }) : "skip";
    // With nothing unsent the answer is "skip" without a question. "skip" lets the caller go on,
    // and any answer other than "skip" or "send" stops it with nothing sent.
    if (answer !== "send") return answer === "skip";
    try {
      await sendOrderWithWarnings(await getLocalDatabase(), bill);
    } catch (error) {
      // A failed send stops the caller as well, so the bill is not closed or charged on the
      // strength of dishes that were not sent.
      apply(checkoutNoticeShown(errorMessage(error, "No se pudo enviar a cocina.")));
      return false;
    }
    // Closing the bill is checked against the amounts the model holds, so the model is refreshed
    // before the caller goes on.
    await reload({ keepOptions: true });
    return true;
  }

  const closeBill = (bill: OrderDetails, selection: ChargeSelection) =>
    act(async () => {
      if (await settleUnsentDishes(bill, selection))
        await perform({ kind: "orderClose", orderId: bill.order.id });
    });

  const startPayment = (bill: OrderDetails, selection: ChargeSelection) =>
    act(async () => {
      try {
        // Comes before the question about dishes, so nothing is sent to the kitchen on behalf of a
        // payment that cannot start.
        await assertPaymentCanStart(await getLocalDatabase(), bill.order);
        if (await settleUnsentDishes(bill, selection)) {
          // A colleague may have charged a part meanwhile, and the next step's amount goes to a card terminal.
          await reload({ keepOptions: true, andThen: paymentOpened(selection) });
        }
      } catch (error) {
        apply(checkoutNoticeShown(errorMessage(error, "No se pudo validar la caja.")));
      }
    });

  const printTicket = (orderId: string) =>
    runAlone(async () => {
      // Resets just the print notice. Going through act would clear the other notices too.
      apply(printNoticeShown(null));
      reportPrint(await printCustomerTicket(orderId), model);
    });

  // An action waiting for a PIN is still running, yet busy reads false while the prompt is
  // visible.
  return {
    busy: busy && !prompt.visible,
    prompt,
    run,
    submit,
    applyPromotion,
    assignCustomer,
    changeQuantity,
    closeBill,
    startPayment,
    printTicket,
  };
}
