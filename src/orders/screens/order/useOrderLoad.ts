import { useCallback, useMemo, useState } from "react";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import type { WorkspaceTable } from "#src/store/rules/workspace.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { useFocusEffect } from "#src/ui/navigation/screenHooks.ts";
import { type CurrentOrder, createCurrentOrder } from "../../data/currentOrder.ts";
import { loadPosMenuCatalog } from "../../data/lines/menuCatalog.ts";
import { loadOpenBillsOfTable } from "../../data/orderRows.ts";
import type { TableBill } from "../../rules/floor/tableLayout.ts";
import type { PosMenuCatalog } from "../../rules/menu/posMenuCatalog.ts";
import type { OrderDetails } from "../../rules/orderRecords.ts";

type OrderScreenState =
  | { status: "loading" }
  | { status: "empty" }
  | { status: "error"; error: string }
  | {
      status: "ready";
      catalog: PosMenuCatalog;
      order: OrderDetails | null;
      table: WorkspaceTable | null;
      /** The table's open bills besides `order`. */
      otherBills: TableBill[];
    };

type OrderAddress = { orderId?: string; tableId?: string };

export type OrderLoad = ReturnType<typeof useOrderLoad>;

const REFRESH_MS = 20_000;
const LOAD_FAILED = "No se pudo cargar la orden.";

/** The menu, the table and the order, kept fresh while the screen has the focus. Its loads never reject. */
export function useOrderLoad({ orderId, tableId }: OrderAddress) {
  const [state, setState] = useState<OrderScreenState>({ status: "loading" });
  const current = useMemo(() => createCurrentOrder({ orderId, tableId }), [orderId, tableId]);

  /** Puts the error panel in place of the menu, until the next load. */
  function fail(error: unknown, fallback: string): void {
    setState({ status: "error", error: errorMessage(error, fallback) });
  }

  const loadAll = useStableCallback(async () => {
    if (!getCurrentLocalSession()) return;
    // An order to go stays here once a colleague has closed it. On an empty screen, the next dishes would go to the same
    // customer.
    const toGoId = order?.order.table_id === null ? order.order.id : undefined;
    try {
      setState(await loadScreen(current, { orderId: orderId ?? toGoId, tableId }));
    } catch (error) {
      fail(error, LOAD_FAILED);
    }
  });

  /** Leaves the menu as it is, so that its cards are not drawn again, unless there are other bills to follow. */
  const reloadOrder = useStableCallback(async () => {
    if (!getCurrentLocalSession()) return;
    if (state.status !== "ready" || !current.id() || state.otherBills.length > 0) return loadAll();
    try {
      const order = await current.load(await getLocalDatabase());
      // A colleague has moved the bill or merged it.
      if (order && order.order.table_id !== (state.table?.id ?? null)) return loadAll();
      setState((last) => (last.status === "ready" ? { ...last, order } : last));
    } catch (error) {
      fail(error, LOAD_FAILED);
    }
  });

  useFocusEffect(
    useCallback(() => {
      void loadAll();
      const timer = setInterval(reloadOrder, REFRESH_MS);
      return () => clearInterval(timer);
    }, [current, loadAll, reloadOrder]),
  );

  const { order = null, table = null, otherBills = [] } = state.status === "ready" ? state : {};
  return { state, order, table, otherBills, current, loadAll, reloadOrder, fail };
}

async function loadScreen(
  current: CurrentOrder,
  { orderId, tableId }: OrderAddress,
): Promise<OrderScreenState> {
  const db = await getLocalDatabase();
  const workspace = await loadLocalWorkspace(db);
  const catalog = workspace && (await loadPosMenuCatalog(db, { workspace }));
  if (!workspace || !catalog) return { status: "empty" };
  const order = await current.load(db, orderId);
  const shownTableId = order?.order.table_id ?? tableId;
  const table = workspace.tables.find(({ id }) => id === shownTableId) ?? null;
  const bills = shownTableId ? await loadOpenBillsOfTable(db, shownTableId) : [];
  const otherBills = bills.filter((bill) => bill.orderId !== order?.order.id);
  return { status: "ready", catalog, table, order, otherBills };
}
