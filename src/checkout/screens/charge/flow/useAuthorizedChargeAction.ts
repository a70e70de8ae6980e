import { useEffect } from "react";
import { resolveLocalAuthorization } from "#src/identity/data/localAuthorization.ts";
import { holdingSession } from "#src/identity/data/sessionHolds.ts";
import { useSensitiveAction } from "#src/identity/screens/authorization/useSensitiveAction.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { assertAmountsAsShown, revalidatePayment } from "../../../data/charge/takePayment.ts";
import { StaleCashShiftError } from "../../../rules/cash/staleShift.ts";
import {
  CHARGE_ACTION_POLICIES,
  type ChargeAction,
  getOutdatedActionReason,
} from "../../../rules/charge/chargeActions.ts";
import { actionFailed, billChangeShown } from "../../../rules/charge/chargeState.ts";
import { BillChangedError } from "../../../rules/payments/paymentRules.ts";
import { printCancellation } from "./kitchenSteps.ts";
import { performChargeAction } from "./performChargeAction.ts";
import { printQueuedTicket, reportPrint } from "./printTicket.ts";
import type { ChargeModel } from "./useChargeModel.ts";

const PIN_REQUEST = "Ingresa el PIN de gerente, administrador o propietario para continuar.";

/** The actions that move a gift card's balance or a customer's points. */
const CHANGES_OPTIONS: readonly ChargeAction["kind"][] = ["payment", "paymentCancel", "orderClose"];

/** The actions that someone answers for: a role that is not enough is asked for a manager's PIN. */
export function useAuthorizedChargeAction(model: ChargeModel) {
  const { state, bill, apply, reload, report, reportAftermath } = model;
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
    const outdated = bill && getOutdatedActionReason(action, bill);
    if (outdated) throw new Error(outdated);
    const db = await getLocalDatabase();
    if (action.kind === "payment") await revalidatePayment(db, action);
    // An annulment says for itself what has become of its payment.
    else if (bill && action.kind !== "paymentCancel") await assertAmountsAsShown(db, bill);
    const { userId } = await resolveLocalAuthorization(db, {
      action: CHARGE_ACTION_POLICIES[action.kind].action,
      amount: "amount" in action ? action.amount : undefined,
      authorizationPin,
    });
    const andThen = await performChargeAction(db, action, userId, reportAftermath).catch(async (error) => {
      // A colleague may have got there first. Only a payment's amounts must not change under the finger.
      if (action.kind !== "payment") await reload();
      throw error;
    });
    // The done step shows none of the options, and the way back from it loads them.
    const keepOptions = !CHANGES_OPTIONS.includes(action.kind) || andThen(state).step.name === "done";
    await reload({ keepOptions, andThen });
    if (action.kind === "lineCancel") void printCancellation(db, action.lineId, apply);
    if (action.kind === "ticketReprint") reportPrint(await printQueuedTicket(db, action.orderId), model);
  });

  async function perform(action: ChargeAction): Promise<void> {
    const { title, fallbackError } = CHARGE_ACTION_POLICIES[action.kind];
    const showFailure = (error: unknown) =>
      report(errorMessage(error, fallbackError), actionFailed(error, fallbackError));
    // The prompt shows a replay's failure itself, but only the banner leads out of a stale shift.
    const attempt = (pin?: string) =>
      holdingSession(() => execute(action, pin)).catch(async (error: unknown) => {
        if (error instanceof StaleCashShiftError) showFailure(error);
        if (error instanceof BillChangedError) {
          // Another PIN would approve what was decided on the older bill.
          cancelPrompt();
          await reload({ andThen: billChangeShown(error.message) });
        }
        throw error;
      });
    await authorization.attempt({ title, description: PIN_REQUEST }, attempt).catch(showFailure);
  }

  return { prompt, perform };
}
