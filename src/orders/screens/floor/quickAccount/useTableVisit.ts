import { useState } from "react";
import type { TableLayoutTable } from "../../../rules/floor/tableLayout.ts";
import { ALL_CATEGORIES } from "../../../rules/menu/menuFilter.ts";
import type { OrderRow } from "../../../rules/orderRecords.ts";

interface TableVisit {
  tableId: string | undefined;
  canEnter: boolean;
  activeCat: string;
  menuOpen: boolean;
  /** Asks how many sit down at a free table, or corrects the guests of its bill. */
  guestPrompt: "seating" | "correction" | null;
  /** The guests counted before the first product opens the order. */
  pendingGuests: number | null;
}

/** What the waiter has open or has chosen at the selected table. It starts afresh at the next table. */
export function useTableVisit(table: TableLayoutTable | undefined, canEnter: boolean, hasOrder: boolean) {
  const [visit, setVisit] = useState(() => startVisit(table, canEnter));
  const change = (changes: Partial<TableVisit>) => setVisit((last) => ({ ...last, ...changes }));

  if (visit.tableId !== table?.id || visit.canEnter !== canEnter) setVisit(startVisit(table, canEnter));
  // The count now belongs to the order, and must not pass on to the table's next party.
  else if (hasOrder && visit.pendingGuests !== null) change({ pendingGuests: null });
  // The bill itself says whether the table is free: the floor may be older than a colleague's change.
  else if (hasOrder && visit.guestPrompt === "seating") change({ guestPrompt: null });

  function keepGuests(order: Pick<OrderRow, "table_id" | "guest_count">): void {
    setVisit((last) =>
      last.tableId === order.table_id ? { ...last, pendingGuests: order.guest_count } : last,
    );
  }

  return [visit, change, keepGuests] as const;
}

function startVisit(table: TableLayoutTable | undefined, canEnter: boolean): TableVisit {
  return {
    tableId: table?.id,
    canEnter,
    activeCat: ALL_CATEGORIES,
    menuOpen: false,
    guestPrompt: canEnter && table !== undefined ? "seating" : null,
    pendingGuests: null,
  };
}
