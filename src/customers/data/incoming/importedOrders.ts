import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { publicOrderMarkerSql } from "#src/store/migration/speedIndexes.ts";
import type { OrderStatus } from "#src/store/rules/orderVocabulary.ts";
import { readPublicOrderIdFromNote } from "../../rules/publicOrderNote.ts";

export interface ImportedOrder {
  orderId: string;
  serviceType: "takeout" | "delivery";
}

interface MarkedOrder extends ImportedOrder {
  status: OrderStatus;
  closedAt: string | null;
}

/** The local order, unless cancelled, that was made from an online order. */
export async function findImportedOrder(db: SqlHandle, publicOrderId: string): Promise<ImportedOrder | null> {
  const order = await findMarkedOrder(db, publicOrderId);
  return order && order.status !== "cancelled"
    ? { orderId: order.orderId, serviceType: order.serviceType }
    : null;
}

/** As `findImportedOrder`, but where all that was made of it is cancelled, one of those. */
export async function findMarkedOrder(db: SqlHandle, publicOrderId: string): Promise<MarkedOrder | null> {
  // The indexes find every marker that starts with the id; the reader then tells "po_1" from "po_12".
  const startingWithId = [publicOrderId, `${publicOrderId}\u{10FFFF}`];
  const candidates = await db.getAllAsync<MarkedOrder & { note: string }>(
    `SELECT id AS orderId, service_type AS serviceType, status, closed_at AS closedAt, note FROM orders
     WHERE ${markerInRange("note")}
     UNION ALL
     SELECT o.id, 'delivery', o.status, o.closed_at, notes
     FROM order_delivery_details JOIN orders o ON o.id = order_id
     WHERE ${markerInRange("notes")}`,
    [...startingWithId, ...startingWithId],
  );
  const marked = candidates.filter(({ note }) => readPublicOrderIdFromNote(note) === publicOrderId);
  return marked.find(({ status }) => status !== "cancelled") ?? marked[0] ?? null;
}

function markerInRange(column: "note" | "notes"): string {
  const { isMarked, textAfterMarker } = publicOrderMarkerSql(column);
  return `${isMarked} AND ${textAfterMarker} BETWEEN ? AND ?`;
}
