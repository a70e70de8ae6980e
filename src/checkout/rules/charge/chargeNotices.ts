/*
 * Words the messages that the cashier sees around a charge: how the ticket print went, what is
 * still unsettled among the payments, and what annulling one leaves to be done by hand. The
 * functions only build text from results they are given. Those that return null or "" have nothing
 * to say, and joinSentences drops such parts, so callers can combine optional warnings without
 * checking them.
 */
import { MXN } from "#src/lib/money.ts";
import type { OrderDetails, OrderPayment } from "#src/orders/rules/orderRecords.ts";
import type { BluetoothSetupOffer } from "#src/printing/rules/bluetooth/bluetoothSetupPrompt.ts";
import { explainPrintError } from "#src/printing/rules/jobs/printErrorText.ts";
import type { PrintRunResult } from "#src/printing/rules/jobs/printJobs.ts";
import { isCountedPayment, type PaymentMethod } from "#src/store/rules/orderVocabulary.ts";
import { isPendingIntegratedPayment, overpaidAmount } from "../payments/paymentRules.ts";

export interface ChargeNotice {
  tone: "success" | "error";
  text: string;
}

const CHARGE_TICKET_SENT_NOTICE = "Ticket enviado a la impresora.";
const LEFT_IN_QUEUE =
  "El ticket quedó en cola, pero no se envió a la impresora. Revisa la cola de impresión de este equipo.";

function formatPublicOrderCompletionSyncWarning(error: Error | null): string | null {
  // A null error passes straight through, and the caller below turns it into "".
  return error && `Pago registrado. No se pudo notificar al cliente: ${error.message}`;
}

export function formatChargeCheckoutNotice({
  publicStatusError,
}: {
  publicStatusError: Error | null;
}): string {
  return formatPublicOrderCompletionSyncWarning(publicStatusError) ?? "";
}

export function buildChargeTicketPrintNotice(input: {
  printing: PrintRunResult;
  setup: BluetoothSetupOffer;
  selfInvoiceWarning: string | null;
}): ChargeNotice {
  const { printing, setup, selfInvoiceWarning } = input;
  // The self-invoice warning goes along with a successful print only; the error notices below
  // leave it out.
  const sent: ChargeNotice = {
    tone: "success",
    text: joinSentences(CHARGE_TICKET_SENT_NOTICE, selfInvoiceWarning),
  };
  // The order of these checks matters. A retry that printed without errors outweighs failures of
  // the first run, so it comes first. After that, whatever the setup still has to say goes before
  // the raw print error.
  if (setup.status === "retried" && setup.retry.printed > 0 && setup.retry.errors.length === 0) return sent;
  if (setup.status !== "none") return { tone: "error", text: setup.message };
  const [failure] = printing.errors;
  if (failure)
    return { tone: "error", text: `No se pudo imprimir el ticket: ${explainPrintError(failure.error)}` };
  // No error does not prove a print: with nothing printed, the ticket is reported as still queued.
  return printing.printed > 0 ? sent : { tone: "error", text: LEFT_IN_QUEUE };
}

/** What somebody still has to settle about the payments; "" when they are in order. */
export function describeOpenPayments(bill: Pick<OrderDetails, "totals" | "payments">): string {
  const overpaid = overpaidAmount(bill);
  return joinSentences(
    overpaid > 0 &&
      `Se recibieron ${MXN(overpaid)} de más. Para devolverlos, anula un pago y vuelve a cobrar lo que falte.`,
    describePendingPayments(bill),
  );
}

export const MAYBE_CHARGED_TWICE =
  "La terminal pudo haber cobrado otra vez. Revísala; si cobró de más, haz ahí la devolución.";

const AT_THE_TERMINAL = "Esto no devuelve el dinero a la tarjeta. Haz también la devolución en la terminal.";
const AT_THE_BANK = "Esto no devuelve la transferencia. Haz también la devolución desde el banco.";
const NEVER_ASKED_AGAIN =
  "Confirma antes en la terminal que no cobró. Una vez anulado, el sistema ya no lo consulta.";

/**
 * Null where no step outside the system is needed. The Record type forces a decision for each new
 * payment method.
 */
const REFUNDED_ELSEWHERE: Record<PaymentMethod, string | null> = {
  cash: null,
  gift_card: null,
  integrated_card: AT_THE_TERMINAL,
  external_card: AT_THE_TERMINAL,
  transfer: AT_THE_BANK,
};

/** Annulling books the refund, and moves no money that is outside the restaurant. */
export function describeRefund({ method, status }: Pick<OrderPayment, "method" | "status">): string | null {
  // Comes before the look at the method, because here it isn't settled whether the terminal
  // charged, and the advice is to check that before annulling.
  if (status === "pending_integrated") return NEVER_ASKED_AGAIN;
  // A payment that doesn't count has nothing to give back. The final null replaces the false that
  // the status check yields.
  return (isCountedPayment({ status }) && REFUNDED_ELSEWHERE[method]) || null;
}

/** For whoever counts the drawer. */
export function describeOverpaidBills({ count, amount }: { count: number; amount: number }): string | null {
  if (count === 0) return null;
  // The singular and plural differ in the verb too, so whole phrases are chosen: 1 gives "Una
  // cuenta recibió", 3 gives "3 cuentas recibieron".
  const bills = count === 1 ? "Una cuenta recibió" : `${count} cuentas recibieron`;
  return `${bills} ${MXN(amount)} de más. Antes de cerrar, un gerente lo corrige en Más → Cobros cerrados.`;
}

/** A terminal's refusal never reaches the bill: its payment stays pending until somebody annuls it. */
function describePendingPayments({ payments }: Pick<OrderDetails, "payments">): string | null {
  const count = payments.filter(isPendingIntegratedPayment).length;
  if (count === 0) return null;
  return count === 1
    ? "Hay un cobro con terminal pendiente. Si fue rechazado, anúlalo para poder cerrar el corte."
    : `Hay ${count} cobros con terminal pendientes. Anula los rechazados para poder cerrar el corte.`;
}

export function joinSentences(...sentences: (string | false | null)[]): string {
  // Boolean drops false, null and "", so no stray spaces remain; with nothing left the result is
  // "".
  return sentences.filter(Boolean).join(" ");
}
