/*
 * Opens the cash drawer by sending a pulse through the branch's cashier printer. After a payment,
 * the context is loaded from the store, the rules decide, and the outcome comes back as opened,
 * skipped or failed, so a drawer problem cannot undo a sale. A manual opening goes through
 * stricter steps: reason, device flag, printer, audit record, sync request, and then the pulse,
 * with each obstacle thrown as an error. Both paths accept a `send` function and fall back to the
 * real printer transport when it is left out.
 */
import { errorMessage } from "#src/lib/errorMessage.ts";
import { sendToPrinterTransport } from "#src/printing/data/printTransports.ts";
import { buildCashDrawerPulseEscPos } from "#src/printing/rules/escPos/commands.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { PaymentMethod } from "#src/store/rules/orderVocabulary.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import {
  CASH_DRAWER_FAILED_NOTICE,
  CASH_DRAWER_SWITCH_LABEL,
  type CashDrawerContext,
  CashDrawerManualOpenError,
  type CashDrawerOpenResult,
  type CashierPrinter,
  normalizeDrawerReason,
  shouldAutoOpenCashDrawer,
} from "../../rules/cash/cashDrawerRules.ts";
import {
  loadCashDrawerContext,
  type ManualDrawerOpening,
  recordManualCashDrawerOpen,
} from "./cashDrawerStore.ts";

type Send = (printer: CashierPrinter, bytes: Uint8Array) => Promise<unknown>;

const SKIPPED: CashDrawerOpenResult = { status: "skipped" };
const FAILED: CashDrawerOpenResult = { status: "failed", message: CASH_DRAWER_FAILED_NOTICE };

/** The drawer hangs on the receipt printer, which opens it when it gets the pulse. */
async function sendCashDrawerPulse(
  printer: CashierPrinter,
  drawerPin: CashDrawerContext["drawerPin"],
  send: Send = sendToPrinterTransport,
): Promise<void> {
  await send(printer, buildCashDrawerPulseEscPos(drawerPin));
}

/** Never throws: the payment is already registered, whatever the drawer does. */
async function openCashDrawerAfterCashPayment(input: {
  method: PaymentMethod;
  loadContext(): Promise<CashDrawerContext>;
  send?: Send;
}): Promise<CashDrawerOpenResult> {
  const { method, send } = input;
  // Checked before the context is loaded, so a card payment costs no database read.
  if (method !== "cash") return SKIPPED;
  // A context that cannot be read counts as no context, which leads to skipped, as on a device
  // that does not open the drawer.
  const context = await input.loadContext().catch(() => null);
  if (!context || !shouldAutoOpenCashDrawer({ ...context, method })) return SKIPPED;
  if (!context.printer) {
    // Here the drawer was meant to open, so a missing printer is reported to the cashier and not
    // passed over as skipped.
    return {
      status: "failed",
      message: `${CASH_DRAWER_FAILED_NOTICE} La sucursal no tiene impresora de caja.`,
    };
  }
  try {
    await sendCashDrawerPulse(context.printer, context.drawerPin, send);
    return { status: "opened" };
  } catch {
    return FAILED;
  }
}

export function openCashDrawerForPayment(
  db: SqlHandle,
  { branchId, ...payment }: { method: PaymentMethod; branchId: string; send?: Send },
): Promise<CashDrawerOpenResult> {
  return openCashDrawerAfterCashPayment({
    ...payment,
    loadContext: () => loadCashDrawerContext(db, branchId),
  });
}

/** The drawer goes first, so that the customer's change never waits for the network. */
export async function runPostPaymentSteps<Completion>(steps: {
  openDrawer(): Promise<CashDrawerOpenResult>;
  completionSync(): Promise<Completion>;
}): Promise<{ drawer: CashDrawerOpenResult; completion: Completion }> {
  // The drawer's rejection is absorbed here, but one from `completionSync` still reaches the
  // caller.
  const drawer = await steps.openDrawer().catch(() => FAILED);
  return { drawer, completion: await steps.completionSync() };
}

/** Audits before the pulse, so that the drawer never opens without a trace. */
export async function openCashDrawerManually(
  db: SqlHandle,
  { send, ...opening }: ManualDrawerOpening & { send?: Send },
): Promise<void> {
  // A blank or overlong reason is refused before anything is read or written.
  const normalized = normalizeDrawerReason(opening.reason);
  if (!normalized.ok) throw new CashDrawerManualOpenError(normalized.error);
  const { deviceFlagEnabled, printer, drawerPin } = await loadCashDrawerContext(db, opening.branchId);
  if (!deviceFlagEnabled) {
    throw new CashDrawerManualOpenError(`Este equipo no tiene activado "${CASH_DRAWER_SWITCH_LABEL}".`);
  }
  if (!printer)
    throw new CashDrawerManualOpenError("La sucursal no tiene una impresora de caja configurada.");

  // Authorization is checked inside this call, so it must be awaited before the pulse: a refusal
  // here keeps the drawer shut. The cleaned reason replaces the typed one.
  await recordManualCashDrawerOpen(db, { ...opening, reason: normalized.reason, printerId: printer.id });
  // Requested before the pulse, so the audit entry is due for sync even when the printer fails.
  requestSync("cash_shift");
  try {
    await sendCashDrawerPulse(printer, drawerPin, send);
  } catch (error) {
    // The printer's own message is added when there is one: "Sin conexión" gives "No se pudo abrir
    // el cajón: Sin conexión". An empty message leaves the general notice.
    const cause = errorMessage(error, "");
    throw new CashDrawerManualOpenError(
      cause ? `No se pudo abrir el cajón: ${cause}` : CASH_DRAWER_FAILED_NOTICE,
    );
  }
}
