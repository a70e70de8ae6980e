import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { publicOrderMarkerSql } from "#src/store/migration/speedIndexes.ts";
import { readPublicOrderIdFromNote } from "../../rules/publicOrderNote.ts";

export interface ImportedOrder {
  orderId: string;
  serviceType: "takeout" | "delivery";
}

/** The local order, unless cancelled, that was made from an online order. */
export async function findImportedOrder(db: SqlHandle, publicOrderId: string): Promise<ImportedOrder | null> {
  // The indexes find every marker that starts with the id; the reader then tells "po_1" from "po_12".
  const startingWithId = [publicOrderId, `${publicOrderId}\u{10FFFF}`];
  const candidates = await db.getAllAsync<ImportedOrder & { note: string }>(
    `SELECT id AS orderId, service_type AS serviceType, note FROM orders
     WHERE ${markerInRange("note")} AND status <> 'cancelled'
     UNION ALL
     SELECT o.id, 'delivery', notes FROM order_delivery_details JOIN orders o ON o.id = order_id
     WHERE ${markerInRange("notes")} AND o.status <> 'cancelled'`,
    [...startingWithId, ...startingWithId],
  );
  const match = candidates.find(({ note }) => readPublicOrderIdFromNote(note) === publicOrderId);
  return match ? { orderId: match.orderId, serviceType: match.serviceType } : null;
}

function markerInRange(column: "note" | "notes"): string {
  const { isMarked, textAfterMarker } = publicOrderMarkerSql(column);
  return `${isMarked} AND ${textAfterMarker} BETWEEN ? AND ?`;
}
