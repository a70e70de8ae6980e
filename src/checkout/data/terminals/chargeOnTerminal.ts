/*
 * Charges a card on a Clip or Mercado Pago terminal and sees that the charge reaches the local
 * database. Traces are left in a fixed order: the terminal is noted before it is asked, the charge
 * is kept before it is stored, and both give way once the payment is recorded. If a step fails or
 * the app stops in between, assertNoInterruptedCharge warns the next cashier, and
 * recoverUnrecordedCharge stores a kept charge as pending.
 */
import { errorMessage } from "#src/lib/errorMessage.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { MXN } from "#src/lib/money.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { waitForCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { createClipPinpadPayment, isClipPinpadPaymentPaidStatus } from "../../api/clipPinpadClient.ts";
import {
  createMercadoPagoPointOrder,
  isMercadoPagoPointOrderPaidStatus,
} from "../../api/mercadoPagoPointClient.ts";
import { TerminalRefusalError } from "../../api/terminalRequest.ts";
import type { PaymentAction, TakenPayment } from "../../rules/charge/chargeActions.ts";
import { isPendingIntegratedPayment } from "../../rules/payments/paymentRules.ts";
import type { PaymentTerminal } from "../../rules/paymentTerminals.ts";
import {
  MaybeChargedError,
  type TerminalCharge,
  terminalAmountCents,
  terminalPaymentDescription,
} from "../../rules/terminalCharges.ts";
import { recordTerminalCharge } from "../payments/registerPayment.ts";
import {
  findUnrecordedCharge,
  forgetUnrecordedCharge,
  keepAskedTerminal,
  keepUnrecordedCharge,
  takeInterruptedTerminal,
} from "./unrecordedCharges.ts";

/**
 * For a bill with no pending payment at this terminal. No stored payment would pick the charge up
 * later, so the cashier is asked to register it by hand.
 */
const MAYBE_CHARGED =
  "La terminal pudo haber cobrado. Revísala antes de intentar otra vez; si cobró, registra el pago como Terminal externa.";
/**
 * The status poll books the charge that was sent to this terminal before. Registered by hand as well, it would count
 * twice. One that is pending at another terminal is not what this one shows.
 */
const MAYBE_CHARGED_AGAIN =
  "La terminal pudo haber cobrado otra vez. Revísala: el cobro pendiente se confirma aquí en cuanto haya conexión; si muestra otro más, registra ese como Terminal externa.";

const STILL_UNANSWERED =
  "La terminal aún no contesta el cobro anterior de esta cuenta. Revísala; si no cobró, cobra de otra forma.";

/** Orders whose charge is on its way. A cashier may leave the bill meanwhile, and come back to one that shows nothing. */
const unanswered = new Set<string>();

export async function chargeOnTerminal(
  db: LocalDatabase,
  payment: PaymentAction,
  authorizedByUserId: string,
): Promise<TakenPayment> {
  const { id: orderId } = payment.bill.order;
  // Nothing is awaited between this check and the add, so two quick calls for one order cannot
  // both get through.
  if (unanswered.has(orderId)) throw new Error(STILL_UNANSWERED);
  unanswered.add(orderId);
  // The order is released whether the terminal accepts, refuses or fails; otherwise it could not
  // be charged again until a restart.
  const charge = await sendToTerminal(payment).finally(() => unanswered.delete(orderId));
  // Kept before the database is tried, so a failed write leaves something to recover.
  await keepUnrecordedCharge(charge);
  return storeCharge(db, charge, authorizedByUserId);
}

/** After a power cut the bill looks as if no card had been tried, so whoever charges it next is told once. */
export async function assertNoInterruptedCharge({ bill }: PaymentAction): Promise<void> {
  // The terminal noted for this order belongs to a charge still under way, not to an interrupted
  // one. Taking it now would lose the trace.
  if (unanswered.has(bill.order.id)) return;
  const terminalId = await takeInterruptedTerminal(bill.order.id);
  if (terminalId) throw new MaybeChargedError(adviceFor(bill, terminalId));
}

/** Stores, as pending, a charge that a failure or a restart left unrecorded. The status poll does the rest. */
export async function recoverUnrecordedCharge(
  db: LocalDatabase,
  orderId: string,
  authorizedByUserId: string,
): Promise<void> {
  // Stored as pending even if the terminal had already reported it paid, since that path needs no
  // open shift. The kept payment id makes this harmless when the row was in fact written:
  // recordTerminalCharge finds it and returns it.
  const charge = await findUnrecordedCharge(orderId);
  if (charge) await storeCharge(db, { ...charge, status: "pending_integrated" }, authorizedByUserId);
}

export async function storeCharge(
  db: LocalDatabase,
  charge: TerminalCharge,
  authorizedByUserId: string,
): Promise<TakenPayment> {
  // Each attempt is a transaction of its own with the same payment id, so the second cannot add
  // another row.
  const record = (status: TerminalCharge["status"]) =>
    recordTerminalCharge(db, { ...charge, status }, authorizedByUserId);
  try {
    // A pending payment needs no open shift. The status poll completes it, or says what stands in its way.
    const result = await record(charge.status).catch((error: unknown) => {
      console.warn(
        `Could not store terminal charge ${charge.externalReference}; trying it as pending.`,
        error,
      );
      return record("pending_integrated");
    });
    // Reached once a row is stored. If both attempts fail, the charge stays kept, and confirming
    // again can record it without asking the card for money.
    await forgetUnrecordedCharge(charge.orderId);
    return { ...result, method: "integrated_card", amount: charge.amount };
  } catch (error) {
    throw new Error(
      `La terminal aceptó el cobro de ${MXN(charge.amount)} (referencia ${charge.externalReference}), ` +
        "pero no se pudo registrar. Confirma de nuevo para registrarlo sin volver a cobrar. " +
        errorMessage(error, ""),
      { cause: error },
    );
  }
}

async function sendToTerminal(payment: PaymentAction): Promise<TerminalCharge> {
  const { bill, integratedTerminal: terminal, amount, tipAmount, lineIds } = payment;
  if (!terminal) throw new Error("Selecciona una terminal integrada.");
  // Written before the request goes out. A power cut while the terminal is busy would otherwise
  // leave no sign that a card may have been charged.
  await keepAskedTerminal(bill.order.id, terminal.id);
  const { reference, isPaid } = await createCharge(terminal, payment).catch(async (error: unknown) => {
    // A refusal means no charge was made, so the note is dropped and the bill can be charged again
    // without a warning. Any other failure, such as a lost connection, leaves the outcome open:
    // the note stays and the cashier is told to look at the terminal.
    if (error instanceof TerminalRefusalError) {
      await forgetUnrecordedCharge(bill.order.id);
      throw error;
    }
    const advice = `${adviceFor(bill, terminal.id)} ${errorMessage(error, "")}`;
    throw new MaybeChargedError(advice.trim(), { cause: error });
  });
  // The payment id is made here, once for each accepted charge. Every later attempt to store the
  // charge reuses it, which is how recordTerminalCharge recognizes a repeat.
  return {
    paymentId: createLocalId("pay"),
    orderId: bill.order.id,
    status: isPaid ? "approved" : "pending_integrated",
    amount,
    tipAmount,
    lineIds,
    externalReference: reference,
    paymentTerminalId: terminal.id,
  };
}

function adviceFor({ payments }: PaymentAction["bill"], terminalId: string): string {
  const hasPending = payments.some(
    (pending) => isPendingIntegratedPayment(pending) && pending.paymentTerminalId === terminalId,
  );
  return hasPending ? MAYBE_CHARGED_AGAIN : MAYBE_CHARGED;
}

async function createCharge(
  terminal: PaymentTerminal,
  { bill: { order }, amount, tipAmount }: PaymentAction,
) {
  const session = await waitForCurrentBackendSession();
  // Nothing has been sent at this point, so this counts as a refusal and not as a charge that may
  // have happened.
  if (!session)
    throw new TerminalRefusalError("Vuelve a iniciar con PIN para cobrar con terminal integrada.");
  const request = {
    apiBaseUrl: getDarvoApiBaseUrl(),
    accessToken: session.accessToken,
    branchId: order.branch_id,
    paymentTerminalId: terminal.id,
    posOrderId: order.id,
    amountCents: terminalAmountCents(amount),
    description: terminalPaymentDescription(order),
  };
  // Clip is told the tip in a field of its own; the Mercado Pago request has none.
  if (terminal.provider === "clip") {
    const charge = await createClipPinpadPayment({
      ...request,
      tipAmountCents: terminalAmountCents(tipAmount),
    });
    return { reference: charge.id, isPaid: isClipPinpadPaymentPaidStatus(charge.status) };
  }
  const charge = await createMercadoPagoPointOrder(request);
  // The first non-empty id becomes the payment's external reference, by which
  // approvePendingIntegratedPayment later finds it.
  return {
    reference: charge.providerOrderId || charge.externalReference || charge.id,
    isPaid: isMercadoPagoPointOrderPaidStatus(charge.status),
  };
}
