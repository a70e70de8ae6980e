import { countActiveUnits, countDraftUnits } from "../lineUnits.ts";
import { activeLinesOf, canOpenChargeScreen } from "../order/orderCapture.ts";
import type { OrderDetails, OrderLine } from "../orderRecords.ts";
import { getChargeBlockedByServiceReason } from "../orderStatusRules.ts";
import type { TableLayoutTable } from "./tableLayout.ts";

type Line = Pick<OrderLine, "status" | "quantity">;

/** What the side panel shows of a table. The table's own figures stand in until its order is loaded. */
export function summarizeQuickAccount(
  table: TableLayoutTable | undefined,
  order: OrderDetails | null,
  pendingGuests: number | null,
) {
  // The unsent ones first: a long bill would hide them while the button that sends them is lit.
  const activeLines = activeLinesOf(order).toSorted((a, b) => Number(isDraft(b)) - Number(isDraft(a)));
  const linesByItem = Map.groupBy(activeLines, (line) => line.menuItemId);
  const bills = table?.bills ?? [];
  // Until the bill is loaded, and while the floor has yet to hear of it, the newest stands for it.
  const shown = bills.find(({ orderId }) => orderId === order?.order.id) ?? bills.at(-1);
  return {
    otherBills: bills.filter((bill) => bill !== shown),
    activeLines,
    draftUnits: countDraftUnits(activeLines),
    cartUnits: countActiveUnits(activeLines),
    cartQtyByItem: new Map([...linesByItem].map(([itemId, lines]) => [itemId, countActiveUnits(lines)])),
    subtotal: order?.totals.subtotal ?? table?.total ?? 0,
    canCharge: order !== null && canOpenChargeScreen(order, "table"),
    pendingToServe: activeLines.filter(awaitsServing).length,
    serveBlockedReason: (order && getChargeBlockedByServiceReason(activeLines, "table")) ?? "",
    guestCount: order?.order.guest_count ?? pendingGuests ?? table?.seats ?? 1,
  };
}

function isDraft({ status }: Line): boolean {
  return status === "draft";
}

export function awaitsServing({ status }: Line): boolean {
  return status !== "draft" && status !== "served";
}

export function quickLineStatusText({ status, quantity }: Line): string {
  if (status === "draft") return "Sin enviar";
  return `${quantity}× · ${status === "served" ? "servido" : "en cocina"}`;
}
