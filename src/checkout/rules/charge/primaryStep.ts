/*
 * Works out the bottom bar from the bill, the selection and the current step, and changes none of
 * them. On the pay step, quotePayment supplies both the amount shown and the action to run. On
 * other steps, chosen lines come before the whole balance, and a bill that is covered but still
 * open gets a closing action instead.
 */
import { isCoveredButOpen } from "../payments/paymentRules.ts";
import type { ChargeAction } from "./chargeActions.ts";
import type { ChargeBill } from "./chargeBill.ts";
import type { ChargeSelection } from "./chargeSelection.ts";
import type { ChargeState } from "./chargeState.ts";
import { quotePayment } from "./paymentForm.ts";

interface PrimaryStep {
  caption: string;
  amount: number;
  label: string;
  enabled: boolean;
  /** Absent when the button only opens the payment step. */
  action?: ChargeAction;
}

/** What the bottom bar shows and what its button does. */
export function primaryStep(
  { step, form }: ChargeState,
  bill: ChargeBill,
  selection: ChargeSelection,
): PrimaryStep {
  const { order, totals } = bill;
  const isChargeable = selection.blockedReason === null;
  const enabled = isChargeable && totals.balanceDue > 0;
  if (step.name === "pay") {
    const { payment, isComplete } = quotePayment(bill, selection, form);
    // quotePayment looks neither at the blocked reason nor at the bill's balance, so `enabled`
    // adds both checks to its own.
    return {
      caption: "Este pago",
      amount: payment.amount,
      label: "Confirmar pago",
      enabled: enabled && isComplete,
      action: payment,
    };
  }
  if (selection.lineIds.length > 0) {
    return { caption: "Selección", amount: selection.owed, label: "Cobrar selección", enabled };
  }
  const balance = { caption: "Saldo", amount: totals.balanceDue };
  if (!isCoveredButOpen(bill)) return { ...balance, label: "Cobrar saldo", enabled };
  // A covered bill has nothing due, which makes `enabled` false here, so closing depends on the
  // blocked reason alone.
  return {
    ...balance,
    label: "Cerrar cuenta",
    enabled: isChargeable,
    action: { kind: "orderClose", orderId: order.id },
  };
}
