import { DAY_MS } from "#src/lib/dates.ts";
import { NOTHING_TO_COOK, type PrintJobRow } from "#src/printing/rules/jobs/printJobs.ts";
import type { LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import type { OrderRow } from "../../rules/orderRecords.ts";
import type { OrderLineRow } from "../../rules/posRows.ts";
import { enqueuePrintJob } from "../enqueuePrintJob.ts";

/**
 * Tells the kitchen of a change to a dish that it has. It bears the instant of the change's audit event, by which
 * `findKitchenNotice` knows it.
 */
export async function enqueueKitchenNotice(
  tx: LocalTransaction,
  order: OrderRow,
  line: OrderLineRow,
  change: { correction: object } | { cancellation: object },
  createdAt: string,
): Promise<void> {
  const payload = {
    station: line.station,
    preparationAreaId: line.preparation_area_id,
    preparationAreaName: line.preparation_area_name,
    dishSentAt: line.sent_at,
    ...change,
  };
  await enqueuePrintJob(tx, order, { type: "kitchen_ticket", payload, createdAt });
}

interface KitchenNotice extends Pick<PrintJobRow, "id" | "printer_id" | "created_at"> {
  order_id: string;
  station: string;
  dish: string;
}

const STATION_OF_JOB = "COALESCE(payload ->> '$.preparationAreaName', 'Cocina')";

/** The kitchen's ticket of a line's last change; null when the kitchen was not sent any. */
export function findKitchenNotice(db: SqlHandle, lineId: string): Promise<KitchenNotice | null> {
  return db.getFirstAsync<KitchenNotice>(
    `SELECT job.id, job.order_id, job.printer_id, job.created_at, ${STATION_OF_JOB} AS station, line.name AS dish
     FROM order_lines line JOIN print_jobs job ON job.order_id = line.order_id AND job.type = 'kitchen_ticket'
     WHERE line.id = ? AND job.created_at = (
       SELECT MAX(created_at) FROM audit_events WHERE entity_type = 'order_line' AND entity_id = line.id
     )
     ORDER BY job.rowid DESC LIMIT 1`,
    lineId,
  );
}

export interface UnprintedStation {
  station: string;
  hasPrinter: 0 | 1;
  /** Its cook has worked at a display within a day, so he reads there what isn't printed. */
  hasReader: 0 | 1;
}

/**
 * The stations that lack on paper a ticket that the order got between `since` and `until`. With neither printer nor
 * display, they do so only in a branch that prints its kitchen tickets.
 */
export function loadUnprintedStations(
  db: SqlHandle,
  orderId: string,
  since: string,
  until = "9999",
): Promise<UnprintedStation[]> {
  return db.getAllAsync(
    `SELECT ${STATION_OF_JOB} AS station, printer_id NOTNULL AS hasPrinter, EXISTS (
       SELECT 1 FROM kitchen_tickets ticket INDEXED BY idx_kitchen_tickets_created
       WHERE ticket.created_at >= ? AND COALESCE(started_at, ready_at) NOTNULL
         AND ticket.branch_id = job.branch_id AND ticket.station = payload ->> '$.station'
         AND ticket.preparation_area_id IS payload ->> '$.preparationAreaId') AS hasReader
     FROM print_jobs job
     WHERE order_id = ? AND type = 'kitchen_ticket' AND created_at BETWEEN ? AND ?
       AND status <> 'printed' AND last_error IS NOT ?
       AND (hasPrinter OR hasReader
            OR EXISTS (SELECT 1 FROM printers WHERE branch_id = job.branch_id AND station <> 'cashier'))
     GROUP BY 1, 2 ORDER BY MIN(rowid)`,
    [new Date(Date.now() - DAY_MS).toISOString(), orderId, since, until, NOTHING_TO_COOK],
  );
}
