/*
 * Decides when the cash drawer may open and words the answers shown to the cashier. A payment goes
 * through shouldAutoOpenCashDrawer; opening by hand depends on canShowManualDrawerButton and a
 * reason accepted by normalizeDrawerReason. Nothing here talks to a printer.
 */
import { singleSpaced } from "#src/lib/text.ts";
import type { PaymentMethod } from "#src/store/rules/orderVocabulary.ts";
import type { TicketSettings } from "#src/store/rules/ticketSettings.ts";
import type { WorkspacePrinter } from "#src/store/rules/workspace.ts";

export const CASH_DRAWER_REASON_MAX = 120;
export const CASH_DRAWER_FAILED_NOTICE = "No se pudo abrir el cajón.";
export const CASH_DRAWER_SWITCH_LABEL = "Este equipo abre el cajón";

export type CashierPrinter = Pick<WorkspacePrinter, "id" | "name" | "connection" | "address">;

export interface CashDrawerContext extends Pick<TicketSettings["receipt"], "openDrawerOnCash" | "drawerPin"> {
  deviceFlagEnabled: boolean;
  printer: CashierPrinter | null;
}

/**
 * A message exists only on "failed", so callers must check the status before reading it.
 */
export type CashDrawerOpenResult = { status: "skipped" | "opened" } | { status: "failed"; message: string };

/** A refusal to open the drawer by hand, worded for the person who asked. */
export class CashDrawerManualOpenError extends Error {
  override readonly name = "CashDrawerManualOpenError";
}

export function shouldAutoOpenCashDrawer(input: {
  method: PaymentMethod;
  deviceFlagEnabled: boolean;
  openDrawerOnCash: boolean;
}): boolean {
  // All three must hold: a card payment never opens the drawer, nor does cash on a device whose
  // flag is off.
  return input.method === "cash" && input.deviceFlagEnabled && input.openDrawerOnCash;
}

export function canShowManualDrawerButton(input: {
  deviceFlagEnabled: boolean;
  hasCashierPrinter: boolean;
}): boolean {
  return input.deviceFlagEnabled && input.hasCashierPrinter;
}

export function normalizeDrawerReason(
  text: string,
): { ok: true; reason: string } | { ok: false; error: string } {
  const reason = singleSpaced(text);
  if (reason === "") return { ok: false, error: "Captura el motivo para abrir el cajón." };
  // Measured after the spacing is normalized, so the limit applies to the text that is returned:
  // 120 characters pass, 121 don't.
  if (reason.length > CASH_DRAWER_REASON_MAX) {
    return { ok: false, error: `El motivo admite hasta ${CASH_DRAWER_REASON_MAX} caracteres.` };
  }
  return { ok: true, reason };
}
