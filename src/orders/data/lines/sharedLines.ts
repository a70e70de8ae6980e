import type { LocalDatabase, LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { OWN_OPEN_ORDERS } from "../lists/openBills.ts";
import { deleteLine } from "../orderEdits.ts";
import { recalculateOrder } from "../orderState.ts";

// Two devices can take in one guest's order before they hear of each other. Both name its lines alike: on the same
// bill each line is then one, and copies on different bills differ only in the end of their ids.
const PREFIX = "shared_";
const BILL_PART_LENGTH = 6;

/** Follows a table's name or alias and a dot. */
export const IS_GUEST_LINE = `id GLOB '${PREFIX}*'`;

/** A line of an order that a guest placed by himself. */
export interface GuestLine {
  guestOrderId: string;
  index: number;
}

type DraftLine = { id: string; orderId: string };

export function guestLineId({ guestOrderId, index }: GuestLine, orderId: string): string {
  return `${PREFIX}${guestOrderId}_${index}_${orderId.slice(-BILL_PART_LENGTH)}`;
}

/** Parameters of `(id GLOB ?) = ?`: a guest's lines join only each other, and nobody else's join them. */
export function joinsLinesOf(line: GuestLine | undefined): [pattern: string, matches: 0 | 1] {
  return line ? [linesOf(line.guestOrderId), 1] : [`${PREFIX}*`, 0];
}

function linesOf(guestOrderId: string): string {
  return `${PREFIX}${guestOrderId}_*`;
}

/**
 * Of two copies the sent one stays, or else the earlier; the other goes while it is unsent. The cross joins fix the
 * order of the search: from the few open bills to the ids that begin alike.
 */
const SECOND_COPIES = `
  SELECT DISTINCT line.id, line.order_id AS orderId
  FROM orders o INDEXED BY idx_orders_own_open
  CROSS JOIN order_lines line ON line.order_id = o.id AND line.status = 'draft' AND line.id GLOB '${PREFIX}*'
  CROSS JOIN order_lines copy ON copy.id <> line.id AND copy.status <> 'cancelled'
    AND copy.id BETWEEN substr(line.id, 1, length(line.id) - ${BILL_PART_LENGTH})
      AND substr(line.id, 1, length(line.id) - ${BILL_PART_LENGTH}) || '~'
    AND (copy.status <> 'draft' OR (copy.created_at, copy.id) < (line.created_at, line.id))
  WHERE ${OWN_OPEN_ORDERS} AND NOT EXISTS (SELECT 1 FROM payment_lines WHERE order_line_id = line.id)`;

/** Follows a pull, which may have brought another device's copy of a guest's order that was taken in here too. */
export async function removeSecondCopies(db: LocalDatabase): Promise<void> {
  if (!(await db.getFirstAsync(SECOND_COPIES))) return;
  await withLocalTransaction(db, async (tx) => {
    await deleteDrafts(tx, await tx.getAllAsync<DraftLine>(SECOND_COPIES));
  });
}

/** Whether anything is left of a guest's order: unsent dishes can be deleted, also by a colleague. */
export async function hasGuestLines(db: SqlHandle, guestOrderId: string): Promise<boolean> {
  return Boolean(await db.getFirstAsync("SELECT id FROM order_lines WHERE id GLOB ?", linesOf(guestOrderId)));
}

/** For an order that was rejected after all. What has been sent of it stays. */
export function removeUnsentGuestLines(db: LocalDatabase, guestOrderId: string): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const drafts = await tx.getAllAsync<DraftLine>(
      "SELECT id, order_id AS orderId FROM order_lines WHERE status = 'draft' AND id GLOB ?",
      linesOf(guestOrderId),
    );
    await deleteDrafts(tx, drafts);
  });
}

async function deleteDrafts(tx: LocalTransaction, drafts: DraftLine[]): Promise<void> {
  for (const { id } of drafts) await deleteLine(tx, id);
  for (const orderId of new Set(drafts.map((draft) => draft.orderId))) await recalculateOrder(tx, orderId);
}
