import { DAY_MS } from "#src/lib/dates.ts";
import type { PrintJobRow } from "#src/printing/rules/jobs/printJobs.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";

type KitchenNotice = Pick<PrintJobRow, "id" | "printer_id"> & { order_id: string };

/** The print job of a line's last correction or cancellation; null when the kitchen was not sent any. */
export function findKitchenNotice(db: SqlHandle, lineId: string): Promise<KitchenNotice | null> {
  return db.getFirstAsync<KitchenNotice>(
    `SELECT id, order_id, printer_id FROM print_jobs
     WHERE order_id = (SELECT order_id FROM order_lines WHERE id = ?) AND type = 'kitchen_ticket'
       AND ? IN (payload ->> '$.cancellation.orderLineId', payload ->> '$.correction.orderLineId')
     ORDER BY created_at DESC, rowid DESC LIMIT 1`,
    [lineId, lineId],
  );
}

/**
 * The stations whose cook doesn't learn of the order's last tickets, since they have no printer. One whose cook has
 * worked at a display within the day reads them there, unless this device reaches no other. The rest miss a printer
 * only in a branch that prints its kitchen tickets.
 */
export async function loadStationsWithoutPrinter(
  db: SqlHandle,
  orderId: string,
  { displaysReached }: { displaysReached: boolean },
): Promise<string[]> {
  const rows = await db.getAllAsync<{ station: string }>(
    `SELECT COALESCE(payload ->> '$.preparationAreaName', 'Cocina') AS station
     FROM print_jobs job
     WHERE order_id = ? AND type = 'kitchen_ticket' AND printer_id IS NULL
       AND created_at = (SELECT MAX(created_at) FROM print_jobs WHERE order_id = job.order_id
                         AND type = 'kitchen_ticket')
       AND CASE WHEN EXISTS (SELECT 1 FROM kitchen_tickets ticket
                             WHERE ticket.created_at >= ? AND COALESCE(started_at, ready_at) IS NOT NULL
                               AND ticket.branch_id = job.branch_id AND ticket.station = payload ->> '$.station'
                               AND ticket.preparation_area_id IS payload ->> '$.preparationAreaId')
           THEN ?
           ELSE EXISTS (SELECT 1 FROM printers WHERE branch_id = job.branch_id AND station <> 'cashier') END
     GROUP BY 1 ORDER BY MIN(rowid)`,
    [orderId, new Date(Date.now() - DAY_MS).toISOString(), displaysReached ? 0 : 1],
  );
  return rows.map(({ station }) => station);
}
