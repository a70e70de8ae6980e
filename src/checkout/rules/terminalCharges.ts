import { wholeAmount } from "#src/lib/numbers.ts";
import type { OrderPayment, OrderRow } from "#src/orders/rules/orderRecords.ts";
import { SERVICE_TYPE_LABELS } from "#src/store/rules/orderVocabulary.ts";
import { isPendingIntegratedPayment } from "./payments/paymentRules.ts";
import { isIntegratedTerminal, type PaymentTerminal } from "./paymentTerminals.ts";

/** A charge that a terminal has accepted. */
export interface TerminalCharge {
  /** Made with the terminal's reply, so that however often the charge is stored it is one payment. */
  paymentId: string;
  orderId: string;
  status: "approved" | "pending_integrated";
  amount: number;
  tipAmount: number;
  lineIds: readonly string[];
  externalReference: string;
  paymentTerminalId: string;
}

/** A terminal may have charged, and the bill doesn't show it. */
export class MaybeChargedError extends Error {}

const DESCRIPTION_MAX_LENGTH = 120;

/** Providers take whole cents only. */
export function terminalAmountCents(amount: number): number {
  return wholeAmount(amount);
}

export function terminalPaymentDescription(order: Pick<OrderRow, "id" | "service_type">): string {
  const service = SERVICE_TYPE_LABELS[order.service_type] ?? "Mesa";
  return `Tolmar ${service} ${order.id.slice(-8)}`.slice(0, DESCRIPTION_MAX_LENGTH);
}

/** The pending payments whose provider can be asked about them: those of a terminal that is still in use. */
export function pendingTerminalCharges(
  payments: readonly OrderPayment[],
  terminals: readonly PaymentTerminal[],
) {
  return payments
    .filter(isPendingIntegratedPayment)
    .flatMap(({ externalReference, paymentTerminalId, amount }) => {
      const terminal = terminals.find(({ id }) => id === paymentTerminalId);
      return externalReference && terminal && isIntegratedTerminal(terminal)
        ? [{ externalReference, provider: terminal.provider, amount }]
        : [];
    });
}
