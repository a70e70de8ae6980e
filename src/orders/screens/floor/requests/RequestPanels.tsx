import { Row } from "#src/ui/layout/Stack.tsx";
import { shouldShowRealtimeActivityPanel } from "../../../rules/floor/realtimeActivity.ts";
import { QrOrdersPanel } from "./QrOrdersPanel.tsx";
import type { TableRequests } from "./useTableRequests.ts";
import { WaiterCallsPanel } from "./WaiterCallsPanel.tsx";

const shows = (items: readonly unknown[], error: string | null) =>
  shouldShowRealtimeActivityPanel({ hasError: error !== null, itemCount: items.length });

/** Side by side where both fit, which leaves more of the tables in view. */
export function RequestPanels({ requests: { waiterCalls, qrOrders } }: { requests: TableRequests }) {
  const showsCalls = shows(waiterCalls.calls, waiterCalls.error);
  const showsOrders = shows(qrOrders.orders, qrOrders.error);
  if (!showsCalls && !showsOrders) return null;
  return (
    <Row wrap gap={14} align="stretch">
      {showsCalls && <WaiterCallsPanel {...waiterCalls} />}
      {showsOrders && <QrOrdersPanel {...qrOrders} />}
    </Row>
  );
}
