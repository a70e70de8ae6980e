import { errorMessage } from "#src/lib/errorMessage.ts";
import { MXN } from "#src/lib/money.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { waitForCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { createClipPinpadPayment, isClipPinpadPaymentPaidStatus } from "../../api/clipPinpadClient.ts";
import {
  createMercadoPagoPointOrder,
  isMercadoPagoPointOrderPaidStatus,
} from "../../api/mercadoPagoPointClient.ts";
import type { PaymentAction, TakenPayment } from "../../rules/charge/chargeActions.ts";
import type { PaymentTerminal } from "../../rules/paymentTerminals.ts";
import { terminalAmountCents, terminalPaymentDescription } from "../../rules/terminalCharges.ts";
import { recordTerminalCharge, type TerminalChargeRecord } from "../payments/registerPayment.ts";

/** By order: charges that a terminal took while the database would store nothing, so memory must do. */
const unrecordedCharges = new Map<string, TerminalChargeRecord>();

export function hasUnrecordedCharge(orderId: string): boolean {
  return unrecordedCharges.has(orderId);
}

/** Charges the card and stores the payment. A charge left unrecorded is stored in place of a new one. */
export async function chargeOnTerminal(
  db: LocalDatabase,
  payment: PaymentAction,
  authorizedByUserId: string,
): Promise<TakenPayment> {
  const orderId = payment.order.order.id;
  const taken = unrecordedCharges.get(orderId) ?? (await sendToTerminal(payment));
  const charge = { ...taken, orderId, authorizedByUserId };
  unrecordedCharges.set(orderId, charge);
  const result = await record(db, charge);
  unrecordedCharges.delete(orderId);
  return { ...result, method: "integrated_card", amount: charge.amount };
}

async function record(db: LocalDatabase, charge: TerminalChargeRecord) {
  try {
    // A pending payment needs no open shift. The status poll completes it, or says what stands in its way.
    return await recordTerminalCharge(db, charge).catch(() =>
      recordTerminalCharge(db, { ...charge, status: "pending_integrated" }),
    );
  } catch (error) {
    throw new Error(
      `La terminal aceptó el cobro de ${MXN(charge.amount)} (referencia ${charge.externalReference}), ` +
        "pero no se pudo registrar. Confirma de nuevo para registrarlo sin volver a cobrar. " +
        errorMessage(error, ""),
      { cause: error },
    );
  }
}

async function sendToTerminal(payment: PaymentAction) {
  const { integratedTerminal: terminal, amount, tipAmount, lineIds } = payment;
  if (!terminal) throw new Error("Selecciona una terminal integrada.");
  const { reference, isPaid } = await createCharge(terminal, payment);
  const status = isPaid ? "approved" : "pending_integrated";
  return {
    amount,
    tipAmount,
    lineIds,
    status,
    externalReference: reference,
    paymentTerminalId: terminal.id,
  } as const;
}

async function createCharge(
  terminal: PaymentTerminal,
  { order: { order }, amount, tipAmount }: PaymentAction,
) {
  const session = await waitForCurrentBackendSession();
  if (!session) throw new Error("Vuelve a iniciar con PIN para cobrar con terminal integrada.");
  const request = {
    apiBaseUrl: getDarvoApiBaseUrl(),
    accessToken: session.accessToken,
    branchId: order.branch_id,
    paymentTerminalId: terminal.id,
    posOrderId: order.id,
    amountCents: terminalAmountCents(amount),
    description: terminalPaymentDescription(order),
  };
  if (terminal.provider === "clip") {
    const charge = await createClipPinpadPayment({
      ...request,
      tipAmountCents: terminalAmountCents(tipAmount),
    });
    return { reference: charge.id, isPaid: isClipPinpadPaymentPaidStatus(charge.status) };
  }
  const charge = await createMercadoPagoPointOrder(request);
  return {
    reference: charge.providerOrderId || charge.externalReference || charge.id,
    isPaid: isMercadoPagoPointOrderPaidStatus(charge.status),
  };
}
