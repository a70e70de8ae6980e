import { useEffect, useState } from "react";
import { platformFetch } from "#src/store/api/http.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { loadOperatingBranchId } from "#src/store/workspace/deviceSettings.ts";
import { loadCustomerOrders } from "../../api/customerOrdersClient.ts";
import { tellMissedSteps } from "../../data/incoming/missedSteps.ts";

const POLL_MS = 45_000;

const counters = new Set<() => void>();

/**
 * For a badge: how many online orders of this device's branch await an answer. A failure leaves the last count, since
 * on most screens the badge is all that tells of them.
 */
export function usePendingOnlineOrdersCount(enabled: boolean): number {
  const [count, setCount] = useState(0);

  useEffect(() => {
    if (!enabled) return;
    let stopped = false;
    const recount = async () => {
      const pending = await countPendingOrders().catch(() => null);
      if (!stopped && pending !== null) setCount(pending);
    };
    const timer = setInterval(recount, POLL_MS);
    counters.add(recount);
    void recount();
    return () => {
      stopped = true;
      clearInterval(timer);
      counters.delete(recount);
      setCount(0);
    };
  }, [enabled]);

  return count;
}

/** Keeps the badge from announcing, until the next poll, an order that has just been answered. */
export function recountPendingOnlineOrders(): void {
  for (const recount of counters) recount();
}

/** The same answer of the server shows which customers have missed a step. */
async function countPendingOrders(): Promise<number> {
  const db = await getLocalDatabase();
  const branchId = await loadOperatingBranchId(db).catch(() => null);
  const orders = await loadCustomerOrders(platformFetch, branchId);
  tellMissedSteps(db, orders).catch(() => {});
  return orders.filter(({ status }) => status === "pending_confirmation").length;
}
