/*
 * Puts the guests' waiter calls and QR orders into one strip, and renders nothing when neither
 * panel has something to show. The two lists come from the same TableRequests value and are judged
 * apart, so one panel can stand without the other. Each panel gets its own half of that value
 * spread as props.
 */
import { Settling } from "#src/ui/layout/Settling.tsx";
import { shouldShowRealtimeActivityPanel } from "../../../rules/floor/realtimeActivity.ts";
import styles from "./ActivityPanel.module.css";
import { QrOrdersPanel } from "./QrOrdersPanel.tsx";
import type { TableRequests } from "./useTableRequests.ts";
import { WaiterCallsPanel } from "./WaiterCallsPanel.tsx";

/**
 * Passes on whether there is an error and how many items there are, so the rule can tell a failed
 * empty list from a quiet one.
 */
const shows = (items: readonly unknown[], error: string | null) =>
  shouldShowRealtimeActivityPanel({ hasError: error !== null, itemCount: items.length });

/** One strip below the tables, which neither move when a guest calls nor leave the view. */
export function RequestPanels({ requests: { waiterCalls, qrOrders } }: { requests: TableRequests }) {
  const showsCalls = shows(waiterCalls.calls, waiterCalls.error);
  const showsOrders = shows(qrOrders.orders, qrOrders.error);
  if (!showsCalls && !showsOrders) return null;
  // Names what the strip holds: the string changes when a card comes, goes or moves, and when a
  // call changes hands. Call "call_1" taken by "u2" gives "call_1u2".
  const cards = [
    ...waiterCalls.calls.map((call) => call.id + call.claimedByUserId),
    ...qrOrders.orders.map(({ id }) => id),
  ];
  return (
    <Settling layout={cards.join()} className={styles.strip}>
      {showsCalls && <WaiterCallsPanel {...waiterCalls} />}
      {showsOrders && <QrOrdersPanel {...qrOrders} />}
    </Settling>
  );
}
