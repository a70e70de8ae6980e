import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { loadOrderDetails } from "../../../data/orderDetails.ts";
import type { OrderDetails } from "../../../rules/orderRecords.ts";

type TableOrder = { tableId: string | undefined; order: OrderDetails | null };

/**
 * A table's open order, looked up by the table each time. A remembered order id would outlive its
 * party: the order may have been paid, cancelled or moved on another screen or device.
 */
export function useTableOrder(tableId: string | undefined) {
  const loadOrder = async (): Promise<TableOrder> => {
    const shownOrderId = current?.order?.order.id;
    return { tableId, order: await loadOrderDetails(await getLocalDatabase(), { tableId, shownOrderId }) };
  };
  const { state, data, reload } = useLoad(tableId ? loadOrder : null, [tableId], {
    keepDataOnError: true,
    resetOnChange: true,
  });
  // For one render the data is still that of the table selected before.
  const current = data?.tableId === tableId ? data : undefined;
  return { order: current?.order ?? null, loading: !current && state.status !== "error", reload };
}
