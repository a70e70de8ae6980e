import { useEffect } from "react";
import { assignCustomerToOrder } from "#src/customers/data/engagement/orderEngagement.ts";
import type { EngagementPromotion } from "#src/customers/rules/engagement/engagementRecords.ts";
import { resolveLocalAuthorization } from "#src/identity/data/localAuthorization.ts";
import { useSensitiveAction } from "#src/identity/screens/authorization/useSensitiveAction.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { updateOrderLineQuantity } from "#src/orders/data/orderEdits.ts";
import type { OrderRow } from "#src/orders/rules/orderRecords.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { assertPaymentCanStart, revalidatePayment } from "../../../data/charge/takePayment.ts";
import { StaleCashShiftError } from "../../../rules/cash/staleShift.ts";
import {
  CHARGE_ACTION_POLICIES,
  type ChargeAction,
  getOutdatedActionReason,
} from "../../../rules/charge/chargeActions.ts";
import type { ChargeBill } from "../../../rules/charge/chargeBill.ts";
import type { EditorSubmission } from "../../../rules/charge/chargeEditors.ts";
import {
  actionErrorShown,
  actionFailed,
  checkoutNoticeShown,
  loadFailed,
  paymentStarted,
  printNoticeShown,
} from "../../../rules/charge/chargeState.ts";
import { offerPromotion } from "../../../rules/charge/promotionOffer.ts";
import { performChargeAction } from "./performChargeAction.ts";
import { printCustomerTicket } from "./printTicket.ts";
import type { ChargeModel } from "./useChargeModel.ts";

const PIN_REQUEST = "Ingresa el PIN de gerente, administrador o propietario para continuar.";

/** The actions that move a gift card's balance or a customer's points. */
const CHANGES_OPTIONS: readonly ChargeAction["kind"][] = ["payment", "paymentCancel", "orderClose"];

/** What the cashier can do to the bill. One thing runs at a time, so a second tap does nothing. */
export function useChargeActions({ state, bill, apply, reload }: ChargeModel) {
  const { busy, run: runAlone } = useAction();
  const authorization = useSensitiveAction();
  const { prompt } = authorization;

  // A terminal's answer can settle the bill under an open prompt, whose action would hold up every other.
  const isPromptStranded = prompt.visible && state.step.name === "done";
  const cancelPrompt = useStableCallback(prompt.onCancel);
  useEffect(() => {
    if (isPromptStranded) cancelPrompt();
  }, [isPromptStranded, cancelPrompt]);

  /** Runs first without a PIN and again with each one typed, so the bill is checked anew every time. */
  const execute = useStableCallback(async (action: ChargeAction, authorizationPin?: string) => {
    const outdated = bill && getOutdatedActionReason(action, bill.order);
    if (outdated) throw new Error(outdated);
    const db = await getLocalDatabase();
    if (action.kind === "payment") await revalidatePayment(db, action);
    const { userId } = await resolveLocalAuthorization(db, {
      action: CHARGE_ACTION_POLICIES[action.kind].action,
      amount: "amount" in action ? action.amount : undefined,
      authorizationPin,
    });
    const andThen = await performChargeAction(db, action, userId);
    await reload({ keepOptions: !CHANGES_OPTIONS.includes(action.kind), andThen });
  });

  function run(action: ChargeAction) {
    const { title, fallbackError } = CHARGE_ACTION_POLICIES[action.kind];
    const showFailure = (error: unknown) => apply(actionFailed(error, fallbackError));
    // The prompt shows a replay's failure itself, but only the banner leads out of a stale shift.
    const attempt = (pin?: string) =>
      execute(action, pin).catch((error: unknown) => {
        if (error instanceof StaleCashShiftError) showFailure(error);
        throw error;
      });
    return runAlone(async () => {
      apply(actionErrorShown(null));
      await authorization.attempt({ title, description: PIN_REQUEST }, attempt).catch(showFailure);
    });
  }

  /** A change that needs nobody's authority. */
  function edit(fallbackError: string, write: (db: LocalDatabase) => Promise<unknown>) {
    return runAlone(async () => {
      if (!getCurrentLocalSession()) return;
      try {
        await write(await getLocalDatabase());
        await reload({ keepOptions: true });
      } catch (error) {
        apply(loadFailed(errorMessage(error, fallbackError)));
      }
    });
  }

  function submit(submission: EditorSubmission) {
    return "error" in submission ? apply(actionErrorShown(submission.error)) : run(submission.action);
  }

  function applyPromotion(shown: ChargeBill, promotion: EngagementPromotion) {
    const offer = offerPromotion(shown, promotion);
    if (offer.promotionDiscount > 0) return run(offer);
    return apply(checkoutNoticeShown("La promocion no aplica al saldo actual."));
  }

  const assignCustomer = (orderId: string, customerId: string | null) =>
    edit("No se pudo asignar el cliente.", (db) => assignCustomerToOrder(db, { orderId, customerId }));

  const changeQuantity = (lineId: string, quantity: number) =>
    edit("No se pudo actualizar la línea.", (db) => updateOrderLineQuantity(db, lineId, quantity));

  const startPayment = (order: OrderRow) =>
    runAlone(async () => {
      try {
        await assertPaymentCanStart(await getLocalDatabase(), order);
        apply(paymentStarted);
      } catch (error) {
        apply(checkoutNoticeShown(errorMessage(error, "No se pudo validar la caja.")));
      }
    });

  const printTicket = (orderId: string) =>
    runAlone(async () => {
      apply(printNoticeShown(null));
      apply(printNoticeShown(await printCustomerTicket(orderId)));
    });

  return {
    busy: busy && !prompt.visible,
    prompt,
    run,
    submit,
    applyPromotion,
    assignCustomer,
    changeQuantity,
    startPayment,
    printTicket,
  };
}
