import { shouldShowRealtimeActivityPanel } from "../../../rules/floor/realtimeActivity.ts";
import { QrOrdersPanel } from "./QrOrdersPanel.tsx";
import type { TableRequests } from "./useTableRequests.ts";
import { WaiterCallsPanel } from "./WaiterCallsPanel.tsx";

const shows = (items: readonly unknown[], error: string | null) =>
  shouldShowRealtimeActivityPanel({ hasError: error !== null, itemCount: items.length });

export function RequestPanels({ requests: { waiterCalls, qrOrders } }: { requests: TableRequests }) {
  return (
    <>
      {shows(waiterCalls.calls, waiterCalls.error) && <WaiterCallsPanel {...waiterCalls} />}
      {shows(qrOrders.orders, qrOrders.error) && <QrOrdersPanel {...qrOrders} />}
    </>
  );
}
