import { errorMessage } from "#src/lib/errorMessage.ts";
import { isActiveLine, type PaymentMethod } from "#src/store/rules/orderVocabulary.ts";
import { StaleCashShiftError } from "../cash/staleShift.ts";
import { BillChangedError } from "../payments/paymentRules.ts";
import { MaybeChargedError } from "../terminalCharges.ts";
import type { PaymentAction, TakenPayment } from "./chargeActions.ts";
import type { ChargeBill } from "./chargeBill.ts";
import type { ChargeSheet, LineEditor } from "./chargeEditors.ts";
import { type ChargeNotice, joinSentences } from "./chargeNotices.ts";
import { type ChargeSelection, describeSelection } from "./chargeSelection.ts";
import {
  DEFAULT_TIP,
  formAfterPayment,
  INITIAL_PAYMENT_FORM,
  keepValidChoices,
  type PaymentForm,
} from "./paymentForm.ts";

export type ChargeLoadState =
  | { status: "loading" | "empty" }
  | { status: "error"; error: string }
  | { status: "ready"; bill: ChargeBill };

/** What settled the bill. It has no method when nothing was owed. */
export interface ChargeReceipt {
  amount: number;
  method: PaymentMethod | null;
  change: number;
}

type ChargeStep = { name: "review" | "pay" } | { name: "done"; receipt: ChargeReceipt };

/** All that the charge screen knows. The bill in it is never patched: every change loads it again. */
export interface ChargeState {
  load: ChargeLoadState;
  step: ChargeStep;
  /** The cash to hand back from a part payment, until the next step. */
  changeDue: number;
  chosenLineIds: readonly string[];
  form: PaymentForm;
  /** The tip in the form is that of a whole bill, which a pending card may have paid by now. */
  tipAwaitsCard: boolean;
  sheet: ChargeSheet | null;
  lineEditor: LineEditor | null;
  actionError: string | null;
  /** A terminal failed to say whether it charged. That still matters once the bill is paid. */
  mayHaveCharged: boolean;
  /** Why a payment cannot start, or what became of one. That can come seconds after it. */
  checkoutNotice: string | null;
  printNotice: ChargeNotice | null;
  staleShiftMessage: string | null;
}

export type ChargeTransition = (state: ChargeState) => ChargeState;

export const INITIAL_CHARGE_STATE: ChargeState = {
  load: { status: "loading" },
  step: { name: "review" },
  changeDue: 0,
  chosenLineIds: [],
  form: INITIAL_PAYMENT_FORM,
  tipAwaitsCard: false,
  sheet: null,
  lineEditor: null,
  actionError: null,
  mayHaveCharged: false,
  checkoutNotice: null,
  printNotice: null,
  staleShiftMessage: null,
};

function set(changes: Partial<ChargeState>): ChargeTransition {
  return (state) => ({ ...state, ...changes });
}

export function billLoaded(bill: ChargeBill | null): ChargeTransition {
  if (!bill) return set({ load: { status: "empty" } });
  const activeIds = bill.lines.filter(isActiveLine).map((line) => line.id);
  return (state) => ({
    ...state,
    load: { status: "ready", bill },
    chosenLineIds: state.chosenLineIds.filter((id) => activeIds.includes(id)),
    form: keepValidChoices(state.form, bill),
  });
}

export const loadFailed = (error: string) => set({ load: { status: "error", error } });

/** What was typed for one guest's dishes is not what the next one pays. */
export function lineToggled(lineId: string): ChargeTransition {
  return (state) => {
    const others = state.chosenLineIds.filter((id) => id !== lineId);
    const wasChosen = others.length < state.chosenLineIds.length;
    return {
      ...state,
      chosenLineIds: wasChosen ? others : [...others, lineId],
      form: { ...state.form, amountText: "", cashReceivedText: "" },
    };
  };
}

/** Opens the sheet, changes its entries or, with null, closes it. */
export const sheetChanged = (sheet: ChargeSheet | null) => set({ sheet, actionError: null });

export const lineEditorChanged = (lineEditor: LineEditor | null) => set({ lineEditor, actionError: null });

/** Another amount may mend what was refused, but not that a terminal may have charged. */
export function formChanged(changes: Partial<PaymentForm>): ChargeTransition {
  return (state) => ({
    ...state,
    form: { ...state.form, ...changes },
    tipAwaitsCard: state.tipAwaitsCard && !("tipPercent" in changes),
    actionError: "amountText" in changes && !state.mayHaveCharged ? null : state.actionError,
  });
}

export const actionErrorShown = (actionError: string | null) => set({ actionError });

export function checkoutNoticeShown(notice: string): ChargeTransition {
  return (state) => ({ ...state, checkoutNotice: joinSentences(state.checkoutNotice, notice) });
}

export const printNoticeShown = (printNotice: ChargeNotice | null) => set({ printNotice });

/** The next action or visit ends them all. No load does: loads come unasked. */
export const noticesCleared = set({
  actionError: null,
  mayHaveCharged: false,
  checkoutNotice: null,
  printNotice: null,
  staleShiftMessage: null,
});

/** For a pending card that has paid. An action's error stays, since it may be about another guest's card. */
export const checkoutNoticeCleared = set({ checkoutNotice: null, staleShiftMessage: null });

/** A stale shift has a banner of its own, which leads to its remedy. */
export function actionFailed(error: unknown, fallback: string): ChargeTransition {
  if (error instanceof StaleCashShiftError) return set({ staleShiftMessage: error.message });
  const actionError = errorMessage(error, fallback);
  return set(error instanceof MaybeChargedError ? { actionError, mayHaveCharged: true } : { actionError });
}

/** A card that has paid could not be booked. It comes unasked, again and again, and hides no action's error. */
export function approvalFailed(error: unknown, fallback: string): ChargeTransition {
  return set(
    error instanceof StaleCashShiftError
      ? { staleShiftMessage: error.message }
      : { checkoutNotice: errorMessage(error, fallback) },
  );
}

/** A dish's editor that was left open is done with: it would keep what goes wrong to itself, out of sight. */
export const paymentStarted = set({ step: { name: "pay" }, changeDue: 0, lineEditor: null });

/** Opens the payment step, unless the bill that was just loaded owes something else than the cashier has read. */
export function paymentOpened(read: ChargeSelection): ChargeTransition {
  return (state) => {
    if (state.load.status !== "ready") return state;
    const { owed, lineIds, blockedReason } = describeSelection(state.load.bill, state.chosenLineIds);
    // The review shows that reason by itself, for as long as it holds.
    if (blockedReason !== null) return state;
    const isAsRead = owed === read.owed && lineIds.length === read.lineIds.length;
    return (isAsRead ? paymentStarted : billChangeShown(new BillChangedError().message))(state);
  };
}

export const reviewResumed = set({ step: { name: "review" } });

/**
 * Back to the review: in the payment step, a second tap would confirm an amount that nobody has read yet, and an open
 * editor what was decided on the older bill.
 */
export const billChangeShown = (actionError: string) =>
  set({ step: { name: "review" }, sheet: null, lineEditor: null, actionError });

export function paymentTaken(payment: PaymentAction, taken: TakenPayment): ChargeTransition {
  const { amount, method } = taken;
  const receipt = { amount, method, change: method === "cash" ? payment.change : 0 };
  const isPending = taken.status === "pending_integrated";
  return (state) => ({
    ...state,
    step: taken.status === "paid" ? { name: "done", receipt } : { name: "review" },
    changeDue: taken.status === "paid" ? 0 : receipt.change,
    chosenLineIds: [],
    form: formAfterPayment(state.form, payment, isPending),
    tipAwaitsCard: isPending && payment.lineIds.length === 0,
  });
}

/** A pending card has paid, and something is still owed. */
export const cardApproved: ChargeTransition = (state) => {
  const { load, step, chosenLineIds, actionError } = state;
  const form = state.tipAwaitsCard ? { ...state.form, ...DEFAULT_TIP } : state.form;
  const approved = { ...state, form, tipAwaitsCard: false };
  if (load.status !== "ready" || step.name !== "pay" || chosenLineIds.length === 0) return approved;
  // It was for the very dishes that are being charged again. Without them the rest of the bill would be.
  if (describeSelection(load.bill, chosenLineIds).lineIds.length > 0) return approved;
  const notice = joinSentences(actionError, new BillChangedError().message);
  return billChangeShown(notice)({ ...approved, chosenLineIds: [] });
};

/**
 * The bill was settled without the payment step: by a terminal's late answer, or because nothing was owed. When it
 * had been paid already, the cashier may still be counting the change that the done step shows.
 */
export function billSettled(receipt: Omit<ChargeReceipt, "change">): ChargeTransition {
  return (state) => ({
    ...state,
    step:
      state.step.name === "done"
        ? state.step
        : { name: "done", receipt: { ...receipt, change: state.changeDue } },
    sheet: null,
    actionError: null,
  });
}

/** With its payment annulled, the change is no longer what the guest gets back. */
export const paymentAnnulled = set({ sheet: null, changeDue: 0 });
