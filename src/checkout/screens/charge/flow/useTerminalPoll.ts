/*
 * Follows a bill's pending terminal payments and records those that have been approved. The effect
 * runs a pass at once and then on a timer, and each pass needs a local user and a backend session
 * before it syncs the payments. When a pass resolves something it reloads the model, and the new
 * bill restarts the effect, which sets no timer once nothing is pending.
 */
import { useEffect, useRef, useState } from "react";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { waitForCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { approvePendingIntegratedPayment } from "../../../data/payments/registerPayment.ts";
import { syncPendingIntegratedPayments } from "../../../data/terminals/syncPendingIntegratedPayments.ts";
import { CHARGE_ACTION_POLICIES } from "../../../rules/charge/chargeActions.ts";
import type { ChargeBill } from "../../../rules/charge/chargeBill.ts";
import {
  approvalFailed,
  billSettled,
  cardApproved,
  checkoutNoticeCleared,
} from "../../../rules/charge/chargeState.ts";
import { pendingTerminalCharges } from "../../../rules/terminalCharges.ts";
import { announceCompletion } from "./performChargeAction.ts";
import type { ChargeModel } from "./useChargeModel.ts";

const POLL_EVERY_MS = 3500;

/** Asks after the bill's pending terminal payments until none is left. Tells whether it is asking, or cannot. */
export function useTerminalPoll(model: ChargeModel) {
  const { bill } = model;
  const [refreshing, setRefreshing] = useState(false);
  const [pollNeedsPin, setPollNeedsPin] = useState(false);
  const running = useRef(false);

  const poll = useStableCallback(async (polled: ChargeBill) => {
    const userId = getCurrentLocalSession()?.userId;
    // A tick that arrives during a pass is dropped, not queued. If a pass takes 8000 ms, the ticks
    // at 3500 and 7000 do nothing and the one at 10500 starts the next.
    if (running.current || !userId) return;
    running.current = true;
    const session = await waitForCurrentBackendSession();
    // Set on every pass that gets this far, so the flag goes away by itself once a session is
    // available.
    setPollNeedsPin(!session);
    if (session) {
      setRefreshing(true);
      // What fails here is not about a payment, and the next tick tries again.
      await approvePaidCharges(model, polled, { userId, accessToken: session.accessToken }).catch(() => {});
      setRefreshing(false);
    }
    running.current = false;
  });

  useEffect(() => {
    if (!bill || pendingTerminalCharges(bill.payments, bill.paymentTerminals).length === 0) return;
    void poll(bill);
    const timer = setInterval(() => poll(bill), POLL_EVERY_MS);
    // Stops later ticks only. A pass already under way runs to its end and can still reload the
    // model.
    return () => clearInterval(timer);
  }, [bill, poll]);

  return { refreshing, pollNeedsPin };
}

async function approvePaidCharges(
  { apply, reload, reportAftermath }: ChargeModel,
  bill: ChargeBill,
  { userId, accessToken }: { userId: string; accessToken: string },
): Promise<void> {
  const db = await getLocalDatabase();
  const pass = await syncPendingIntegratedPayments({
    db,
    order: bill,
    paymentTerminals: bill.paymentTerminals,
    apiBaseUrl: getDarvoApiBaseUrl(),
    accessToken,
    authorizedByUserId: userId,
    approvePayment: approvePendingIntegratedPayment,
  });
  if (pass.resolvedCount > 0) apply(checkoutNoticeCleared);
  if (pass.lastResult?.status === "paid") {
    const receipt = { amount: pass.approvedAmount, method: "integrated_card" } as const;
    // Not awaited, so the settled bill does not wait for the announcement. Trouble with it arrives
    // through reportAftermath.
    void announceCompletion(db, bill.order.id, reportAftermath);
    // Leaves out keepOptions, so customers, gift cards and promotions are read again. The branch
    // for a bill not yet paid keeps the ones it has.
    await reload({ andThen: billSettled(receipt) });
  } else if (pass.resolvedCount > 0) {
    await reload({ keepOptions: true, andThen: cardApproved });
  }
  // Applied after any reload, so the failures land on the refreshed state. One pass can approve
  // some payments and fail on others.
  for (const error of pass.approvalErrors)
    apply(approvalFailed(error, CHARGE_ACTION_POLICIES.payment.fallbackError));
}
