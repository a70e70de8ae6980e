import { DAY_MS } from "#src/lib/dates.ts";
import { NOTHING_TO_COOK, type PrintJobRow } from "#src/printing/rules/jobs/printJobs.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";

interface KitchenNotice extends Pick<PrintJobRow, "id" | "printer_id"> {
  order_id: string;
  station: string;
  dish: string;
}

const STATION_OF_JOB = "COALESCE(payload ->> '$.preparationAreaName', 'Cocina')";

/** The kitchen's ticket of a line's last change, which bears its instant; null when the kitchen was not sent any. */
export function findKitchenNotice(db: SqlHandle, lineId: string): Promise<KitchenNotice | null> {
  return db.getFirstAsync<KitchenNotice>(
    `SELECT job.id, job.order_id, job.printer_id, ${STATION_OF_JOB} AS station, line.name AS dish
     FROM order_lines line JOIN print_jobs job ON job.order_id = line.order_id AND job.type = 'kitchen_ticket'
     WHERE line.id = ? AND job.created_at = (
       SELECT MAX(created_at) FROM audit_events WHERE entity_type = 'order_line' AND entity_id = line.id
     )
     ORDER BY job.rowid DESC LIMIT 1`,
    lineId,
  );
}

const IS_OF_LAST_SEND = `type = 'kitchen_ticket'
  AND created_at = (SELECT MAX(created_at) FROM print_jobs WHERE order_id = job.order_id AND type = 'kitchen_ticket')`;

/** Takes the time a day ago. A cook who has worked at a display since then reads there what isn't printed. */
const HAS_READER = `EXISTS (SELECT 1 FROM kitchen_tickets ticket
  WHERE ticket.created_at >= ? AND COALESCE(started_at, ready_at) IS NOT NULL
    AND ticket.branch_id = job.branch_id AND ticket.station = payload ->> '$.station'
    AND ticket.preparation_area_id IS payload ->> '$.preparationAreaId')`;

const aDayAgo = () => new Date(Date.now() - DAY_MS).toISOString();

export interface UnprintedStation {
  station: string;
  hasReader: 0 | 1;
}

/** The stations whose printer still owes them one of the order's tickets since then. */
export function loadStationsAwaitingTicket(
  db: SqlHandle,
  orderId: string,
  since: string,
): Promise<UnprintedStation[]> {
  return db.getAllAsync(
    `SELECT ${STATION_OF_JOB} AS station, ${HAS_READER} AS hasReader FROM print_jobs job
     WHERE order_id = ? AND type = 'kitchen_ticket' AND created_at >= ? AND printer_id NOTNULL
       AND status <> 'printed' AND last_error IS NOT ?
     GROUP BY 1 ORDER BY MIN(rowid)`,
    [aDayAgo(), orderId, since, NOTHING_TO_COOK],
  );
}

/**
 * The stations whose cook doesn't learn of the order's last tickets, since they have no printer. One who reads his
 * display does, unless this device reaches no other. The rest miss a printer only in a branch that prints its kitchen
 * tickets.
 */
export function loadStationsWithoutPrinter(
  db: SqlHandle,
  orderId: string,
  { displaysReached }: { displaysReached: boolean },
): Promise<UnprintedStation[]> {
  return db.getAllAsync(
    `SELECT ${STATION_OF_JOB} AS station, ${HAS_READER} AS hasReader FROM print_jobs job
     WHERE order_id = ? AND ${IS_OF_LAST_SEND} AND printer_id IS NULL
       AND CASE WHEN hasReader THEN ?
           ELSE EXISTS (SELECT 1 FROM printers WHERE branch_id = job.branch_id AND station <> 'cashier') END
     GROUP BY 1 ORDER BY MIN(rowid)`,
    [aDayAgo(), orderId, displaysReached ? 0 : 1],
  );
}
