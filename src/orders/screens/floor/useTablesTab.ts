/*
 * Holds the state of the tables tab and decides what a press on a table does. On a wide screen the
 * press selects the table for the account beside the floor; on a narrow one it opens the table's
 * bill, asks for the number of guests, or tells a cashier that there is nothing to charge. The
 * floor, the guests' requests and the selected account are loaded by separate hooks, and the
 * callbacks here make one reload when another has changed the bills.
 */
import { useState } from "react";
import { canEnterDineInOrders } from "#src/identity/rules/sensitiveActions.ts";
import type { ActionNotice } from "#src/lib/actionNotice.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useNow } from "#src/ui/hooks/useInterval.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { useIsTablet } from "#src/ui/layout/viewport.ts";
import { useIsFocused } from "#src/ui/navigation/screenHooks.ts";
import { findOpenOrderIdForTable } from "../../data/orderRows.ts";
import { viewRoom } from "../../rules/floor/floorView.ts";
import type { TableLayout, TableLayoutTable } from "../../rules/floor/tableLayout.ts";
import type { TableStatusFilter } from "../../rules/floor/tableStatusSummary.ts";
import { openTableOrderScreen } from "../service/openScreens.ts";
import { loadFloor } from "./loadFloor.ts";
import { useQuickAccount } from "./quickAccount/useQuickAccount.ts";
import { useTableRequests } from "./requests/useTableRequests.ts";

const TABLES_CLOCK_INTERVAL_MS = 30_000;
/**
 * Also stands in for a table with 0 seats, since the prompt picks its first number with ||.
 */
const DEFAULT_GUESTS = 2;
/**
 * One shared object, so the layout keeps its identity from render to render until the floor has
 * loaded.
 */
const NO_LAYOUT: TableLayout = { rooms: [], tables: [] };
const CASHIER_ONLY_CHARGES =
  "El cajero solo cobra mesas con cuenta abierta. Pide a un mesero que levante el pedido.";

export type TablesTab = ReturnType<typeof useTablesTab>;

/** The floor and the guests' requests load apart, so the tables never wait for the server. */
export function useTablesTab() {
  const wide = useIsTablet();
  const session = getCurrentLocalSession();
  // Without a session nobody may enter orders, whatever the role rule says.
  const canEnter = session !== null && canEnterDineInOrders(session.role);
  const [notice, showNotice] = useState<ActionNotice | null>(null);
  const [roomId, setRoomId] = useState<string | null>(null);
  const [filter, setFilter] = useState<TableStatusFilter>("all");
  // Holds the id and not the table, so that each reload of the floor brings the selected table's
  // new data.
  const [selectedId, setSelectedId] = useState<string | null>(null);
  // The table waiting for its number of guests; the prompt is visible as long as this is set.
  const [seating, setSeating] = useState<TableLayoutTable | null>(null);
  // A screen out of focus passes null in place of the interval.
  const tickMs = useNow(useIsFocused() ? TABLES_CLOCK_INTERVAL_MS : null);

  const floor = useLoad(loadFloor, [], { fallbackError: "No se pudieron cargar las mesas." });
  const layout = floor.data?.overview ?? NO_LAYOUT;
  // A table that was withdrawn under a party turns disabled once they pay, and its panel must seat no other.
  const selected = wide
    ? layout.tables.find(({ id, status }) => id === selectedId && status !== "disabled")
    : undefined;

  // Names account before its declaration below. That works because it is called after the render,
  // when account is set; calling it during the render would throw.
  const reloadBills = (): Promise<unknown> => Promise.all([floor.reload(), account.reload()]);
  const requests = useTableRequests({ canEnter, showNotice, reloadBills });
  const account = useQuickAccount({
    table: selected,
    canEnter,
    showNotice,
    // The account has made this change itself, so the floor and the requests are what is left to
    // reload.
    onChanged: () => void Promise.all([floor.reload(), requests.reload()]),
  });

  const pressTable = useStableCallback((tableId: string) => {
    const table = layout.tables.find(({ id }) => id === tableId);
    if (!table) return;
    if (wide) select(table);
    else void enter(table);
  });

  function select(table: TableLayoutTable): void {
    showNotice(null);
    // Compares objects, which holds because both come from the same layout.tables. A second press
    // on the selected table leaves the id alone and goes to visitAgain.
    if (table !== selected) setSelectedId(table.id);
    else void account.visitAgain();
    // A colleague's device may have seated the table since the floor was drawn.
    void floor.reload();
  }

  /** The narrow layout has no side panel: the order screen does its work. */
  async function enter(table: TableLayoutTable): Promise<void> {
    showNotice(null);
    // Must come before the choice below: a bill opened elsewhere has to be joined, and asking for
    // guests would start a second one.
    const activeOrderId = await findBill(table);
    if (activeOrderId) {
      openTableOrderScreen({ id: table.id, activeOrderId });
    } else if (canEnter) {
      setSeating(table);
    } else {
      showNotice({ text: CASHIER_ONLY_CHARGES, tone: "warning" });
    }
  }

  /** A colleague's device may have changed the table's bills since the floor was drawn. */
  async function findBill({ id, activeOrderId }: TableLayoutTable): Promise<string | null | undefined> {
    // An answer of no open bill counts, even if the drawn table still has an activeOrderId. That
    // older id is used when opening the database or the lookup fails.
    const found = getLocalDatabase().then((db) => findOpenOrderIdForTable(db, id));
    return found.catch(() => activeOrderId);
  }

  function seat(guests: number): void {
    // Closes the prompt first. The seating read on the next line is this render's value, so the
    // table is still known there.
    setSeating(null);
    if (seating) openTableOrderScreen({ id: seating.id }, { guests });
  }

  return {
    wide,
    canEnter,
    floor,
    layout,
    room: viewRoom(layout, roomId, filter),
    setRoomId,
    filter,
    setFilter,
    // A table opened since the last tick would otherwise lie in the future.
    nowMs: Math.max(tickMs, floor.data?.loadedAtMs ?? 0),
    notice,
    showNotice,
    requests,
    account,
    selected,
    pressTable,
    deselect: () => setSelectedId(null),
    // The requests reload here too, though they fail or succeed apart from the floor.
    refresh: () => Promise.all([floor.refresh(), requests.reload()]),
    guestPrompt: {
      visible: seating !== null,
      initial: seating?.seats || DEFAULT_GUESTS,
      onCancel: () => setSeating(null),
      onConfirm: seat,
    },
  };
}
