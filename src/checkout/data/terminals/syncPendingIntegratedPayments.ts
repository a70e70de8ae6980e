import { withFetchTimeout } from "#src/lib/fetchTimeout.ts";
import type { OrderDetails } from "#src/orders/rules/orderRecords.ts";
import { type HttpFunction, platformFetch } from "#src/store/api/http.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getClipPinpadPayment, isClipPinpadPaymentPaidStatus } from "../../api/clipPinpadClient.ts";
import {
  getMercadoPagoPointOrderByProviderOrderId,
  isMercadoPagoPointOrderPaidStatus,
} from "../../api/mercadoPagoPointClient.ts";
import type { PaymentRegistrationResult } from "../../rules/payments/paymentRecords.ts";
import type { PaymentTerminal } from "../../rules/paymentTerminals.ts";
import { pendingTerminalCharges } from "../../rules/terminalCharges.ts";
import type { approvePendingIntegratedPayment } from "../payments/registerPayment.ts";

const STATUS_LIMIT_MS = 8000;

interface IntegratedPaymentSync {
  db: LocalDatabase;
  order: OrderDetails;
  paymentTerminals: readonly PaymentTerminal[];
  apiBaseUrl: string;
  accessToken: string;
  authorizedByUserId: string;
  approvePayment: typeof approvePendingIntegratedPayment;
  getMercadoPagoOrderByProviderOrderId?: typeof getMercadoPagoPointOrderByProviderOrderId;
  getClipPinpadPayment?: typeof getClipPinpadPayment;
}

export interface IntegratedPaymentSyncResult {
  checkedCount: number;
  /** Reported paid: approved here, or found no longer pending because another device got there first. */
  resolvedCount: number;
  approvedCount: number;
  approvedAmount: number;
  lastResult: PaymentRegistrationResult | null;
  /** Why cards that were charged could not be booked. Somebody has to be told. */
  approvalErrors: unknown[];
}

/** Approves the order's pending payments that their provider reports paid. One failure stops no other. */
export async function syncPendingIntegratedPayments(
  sync: IntegratedPaymentSync,
): Promise<IntegratedPaymentSyncResult> {
  const { db, order: bill, authorizedByUserId } = sync;
  const charges = pendingTerminalCharges(bill.payments, sync.paymentTerminals);
  const pass: IntegratedPaymentSyncResult = {
    checkedCount: charges.length,
    resolvedCount: 0,
    approvedCount: 0,
    approvedAmount: 0,
    lastResult: null,
    approvalErrors: [],
  };
  for (const { provider, externalReference, amount } of charges) {
    // A status that cannot be read is no news: the next pass asks again.
    if (!(await isPaid(sync, provider, externalReference).catch(() => false))) continue;
    try {
      const result = await sync.approvePayment(db, {
        orderId: bill.order.id,
        externalReference,
        authorizedByUserId,
      });
      pass.resolvedCount += 1;
      if (!result) continue;
      pass.approvedCount += 1;
      pass.approvedAmount += amount;
      pass.lastResult = result;
    } catch (error) {
      pass.approvalErrors.push(error);
    }
  }
  return pass;
}

/**
 * @alias
 * @public
 */
export const syncPendingMercadoPagoPayments = syncPendingIntegratedPayments;

/** Without the limit, one question that is never answered would be the last. */
function isPaid(sync: IntegratedPaymentSync, provider: string, reference: string): Promise<boolean> {
  return withFetchTimeout(async (signal) => {
    const fetchImpl: HttpFunction = (url, init) => platformFetch(url, { ...init, signal });
    const connection = { apiBaseUrl: sync.apiBaseUrl, accessToken: sync.accessToken, fetchImpl };
    if (provider === "clip") {
      const getPayment = sync.getClipPinpadPayment ?? getClipPinpadPayment;
      const { status } = await getPayment({ ...connection, pinpadOrderId: reference });
      return isClipPinpadPaymentPaidStatus(status);
    }
    const getOrder = sync.getMercadoPagoOrderByProviderOrderId ?? getMercadoPagoPointOrderByProviderOrderId;
    const { status } = await getOrder({ ...connection, providerOrderId: reference });
    return isMercadoPagoPointOrderPaidStatus(status);
  }, STATUS_LIMIT_MS);
}
