import { nowIso } from "#src/lib/dates.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { IN_LIST, type SqlRow, selectValue, sqlList, updateById } from "#src/store/database/sql.ts";
import { IS_IN_KITCHEN } from "#src/store/database/statusSql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import type { KitchenTicketStatus } from "#src/store/rules/orderVocabulary.ts";
import { splitMergedLineId } from "../../rules/kds/kdsTickets.ts";
import type { KitchenTicketRow } from "../../rules/posRows.ts";
import { markOrderPending, settleTakeoutOrderStatus, takeBackFromPayment } from "../orderState.ts";
import { clearFromKitchen, serveFinishedTickets } from "./serving.ts";
import { IS_LINE_OF_TICKET, IS_PAID_UNCOOKED } from "./ticketLinesSql.ts";

type Ticket = Pick<KitchenTicketRow, "id" | "order_id" | "status" | "started_at">;

export type KitchenTicketStep = Exclude<KitchenTicketStatus, "new">;

/** Takes a ticket's id. */
const LINES_OF_TICKET = `id IN (
  SELECT line.id FROM kitchen_tickets ticket JOIN order_lines line ON ${IS_LINE_OF_TICKET} WHERE ticket.id = ?
)`;

const IS_ON_DISPLAY = `(line.status ${IS_IN_KITCHEN} OR ${IS_PAID_UNCOOKED})`;

/** Each takes the instant of the step. What is paid for stays served. */
const LINE_CHANGES: Record<KitchenTicketStep, string> = {
  cooking: "status = iif(status = 'served', status, 'in_preparation'), fired_at = COALESCE(fired_at, ?)",
  ready: "status = iif(status = 'served', status, 'ready'), ready_at = ?",
  served: "status = 'served', served_at = ?",
};

/** Moves a ticket and its unserved lines, forwards or back. Serving here deducts no stock. */
export function updateKitchenTicketStatus(
  db: LocalDatabase,
  ticketId: string,
  status: KitchenTicketStep,
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const ticket = await findTicket(tx, ticketId);
    if (!ticket) return;
    const now = nowIso();
    await updateTicket(tx, ticket, ticketChanges(ticket, status, now));
    await tx.runAsync(
      `UPDATE order_lines AS line SET ${LINE_CHANGES[status]} WHERE ${LINES_OF_TICKET} AND ${IS_ON_DISPLAY}`,
      [now, ticketId],
    );
    if (ticket.status === "served") await serveFinishedTickets(tx, ticket.order_id, now);
    if (status === "served") await settleTakeoutOrderStatus(tx, ticket.order_id);
  });
}

/** `lineId` is the id of a line as the display shows it, which may stand for several identical ones. */
export function markKitchenTicketLineReady(
  db: LocalDatabase,
  ticketId: string,
  lineId: string,
): Promise<{ ticketId: string; status: "ready" | "cooking" } | null> {
  return withLocalTransaction(db, async (tx) => {
    const ticket = await findTicket(tx, ticketId);
    const lineIds = splitMergedLineId(lineId);
    const isOnDisplay = await selectValue(
      tx,
      `SELECT 1 FROM order_lines line WHERE ${LINES_OF_TICKET} AND ${IS_ON_DISPLAY} LIMIT 1`,
      ticketId,
    );
    if (!ticket || !isOnDisplay || lineIds.length === 0) return null;

    const now = nowIso();
    await tx.runAsync(
      `UPDATE order_lines AS line SET status = iif(status = 'served', status, 'ready'), ready_at = COALESCE(ready_at, ?)
       WHERE id ${IN_LIST} AND ${LINES_OF_TICKET} AND ${IS_ON_DISPLAY}`,
      [now, sqlList(lineIds), ticketId],
    );
    const stillToCook = await selectValue<number>(
      tx,
      `SELECT COUNT(*) FROM order_lines line
       WHERE ${LINES_OF_TICKET} AND (status IN ('sent', 'in_preparation') OR ${IS_PAID_UNCOOKED})`,
      ticketId,
    );
    const status = stillToCook ? "cooking" : "ready";
    await updateTicket(tx, ticket, ticketChanges(ticket, status, now));
    if (ticket.status === "served") await serveFinishedTickets(tx, ticket.order_id, now);
    return { ticketId, status };
  });
}

/** Brings a served ticket back as ready. Stock already deducted stays deducted. */
export function recallKitchenTicket(db: LocalDatabase, ticketId: string): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const ticket = await findTicket(tx, ticketId);
    if (ticket?.status !== "served") return;
    await updateTicket(tx, ticket, { status: "ready", recalled_at: nowIso(), served_at: null });
    // By this `ready_at` other devices tell the recall from a copy that merely missed the serving.
    await tx.runAsync(
      `UPDATE order_lines SET status = 'ready', ready_at = served_at, served_at = NULL
       WHERE ${LINES_OF_TICKET} AND status = 'served'`,
      ticketId,
    );
    await takeBackFromPayment(tx, ticket.order_id);
  });
}

/**
 * A delivery platform's order is prepaid: handing it over only clears it from the kitchen. A line left
 * unserved would bring its ticket back with the next pull, and the order would block the day close again.
 */
export function markPlatformOrderDelivered(db: LocalDatabase, orderId: string): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    await clearFromKitchen(tx, orderId);
    await settleTakeoutOrderStatus(tx, orderId);
  });
}

function findTicket(tx: LocalTransaction, ticketId: string): Promise<Ticket | null> {
  return tx.getFirstAsync<Ticket>(
    "SELECT id, order_id, status, started_at FROM kitchen_tickets WHERE id = ?",
    ticketId,
  );
}

function ticketChanges(ticket: Ticket, status: KitchenTicketStep, now: string): SqlRow {
  if (status === "cooking") return { status, started_at: ticket.started_at ?? now };
  return status === "ready" ? { status, ready_at: now } : { status, served_at: now };
}

async function updateTicket(tx: LocalTransaction, ticket: Ticket, changes: SqlRow): Promise<void> {
  await updateById(tx, "kitchen_tickets", ticket.id, { ...changes, sync_status: "pending" });
  await markOrderPending(tx, ticket.order_id);
}
