import { textOrNull } from "#src/lib/readers.ts";
import { deriveKitchenTicketStatus } from "#src/orders/rules/kitchen/kitchenTicketStatus.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { normalizeKitchenCourse } from "#src/store/rules/kitchenCourses.ts";
import type { OrderLineStatus } from "#src/store/rules/orderVocabulary.ts";
import { createRestoreId, readObjects, readText } from "../../rules/payloadFields.ts";
import {
  optionalText,
  orKept,
  orOccurredAt,
  required,
  requiredText,
  synced,
  text,
} from "../../rules/restore/columnReaders.ts";
import { isNewerTicket } from "../../rules/restore/newerState.ts";
import type { MaterializedRecord, SyncPayload } from "../../rules/wire.ts";
import type { OrderContext } from "./orderLines.ts";
import { markIfUnreconciled } from "./reconcileOrders.ts";
import {
  BRANCH_ROW_COLUMNS,
  branchPayload,
  type RestoreOutcome,
  type RowShape,
  restoreRow,
} from "./restoreRow.ts";

const REBUILT = "restore_ticket";

const KITCHEN_TICKET: RowShape = {
  table: "kitchen_tickets",
  // A ticket that this device rebuilt from an order's lines has no progress of its own: it takes that of its
  // lines, even when that is a step back.
  isNewer: (ticket, other) => !readText(ticket.id).startsWith(REBUILT) && isNewerTicket(ticket, other),
  columns: {
    ...BRANCH_ROW_COLUMNS,
    order_id: requiredText,
    station: required(text("kitchen")),
    status: requiredText,
    course: (value) => normalizeKitchenCourse(value),
    created_at: required(orOccurredAt),
    preparation_area_id: optionalText,
    preparation_area_name: optionalText,
    expected_ready_at: optionalText,
    started_at: orKept(textOrNull, null),
    ready_at: optionalText,
    served_at: optionalText,
    recalled_at: optionalText,
    sync_status: synced,
  },
};

/**
 * The kitchen works on these tickets too: its times stay, and so does a change that it has yet to push. A delivery company
 * may tell no instant of sending, and each change of its order would then put it behind newer ones.
 */
const upsertRebuiltTickets = (count: number) => `
  INSERT INTO kitchen_tickets (
    id, organization_id, branch_id, order_id, station, preparation_area_id, preparation_area_name,
    course, status, created_at, sync_status
  ) VALUES ${Array(count).fill("(?, ?, ?, ?, ?, ?, ?, ?, ?, ?, 'synced')").join(", ")}
  ON CONFLICT (id) DO UPDATE SET
    organization_id = excluded.organization_id, branch_id = excluded.branch_id,
    order_id = excluded.order_id, station = excluded.station,
    preparation_area_name = excluded.preparation_area_name, status = excluded.status,
    created_at = iif((SELECT source FROM orders WHERE id = excluded.order_id) IS NULL,
      excluded.created_at, created_at),
    expected_ready_at = NULL
  WHERE sync_status = 'synced'`;

const STATUSES_WITHOUT_TICKET = ["", "draft", "cancelled"];

type TicketGroup = { areaId: string; course: string; firstLine: SyncPayload; statuses: OrderLineStatus[] };

export async function restoreKitchenTicketRecord(
  tx: LocalTransaction,
  record: MaterializedRecord,
): Promise<RestoreOutcome> {
  const ticket = branchPayload(record);
  const outcome = await restoreRow(tx, KITCHEN_TICKET, ticket, record);
  // Whoever charged or served the order may not have heard that its cook had begun.
  const startedAt = textOrNull(ticket.startedAt);
  await tx.runAsync(
    `UPDATE kitchen_tickets SET started_at = COALESCE(started_at, ?), sync_status = 'pending'
     WHERE id = ? AND started_at IS NOT ?`,
    [startedAt, readText(ticket.id), startedAt],
  );
  await markIfUnreconciled(tx, record.payload.orderId);
  return outcome;
}

/**
 * Gives the order one ticket per area and course, so that the kitchen sees an order that arrives without
 * tickets of its own.
 */
export async function rebuildKitchenTicketsFromLines(
  tx: LocalTransaction,
  payload: SyncPayload,
  order: OrderContext,
): Promise<void> {
  const groups = groupByAreaAndCourse(readObjects(payload.lines));
  const { organization_id = null, branch_id = null } = order.link.columns;
  const tickets = groups.map(({ areaId, course, firstLine, statuses }) => [
    createRestoreId(REBUILT, [order.orderId, areaId, course]),
    organization_id,
    branch_id,
    order.orderId,
    readText(firstLine.station, "kitchen"),
    areaId,
    textOrNull(firstLine.preparationAreaName),
    course,
    deriveKitchenTicketStatus(statuses),
    readText(firstLine.sentAt, readText(payload.sentAt, order.link.createdAt)),
  ]);
  if (tickets.length > 0) await tx.runAsync(upsertRebuiltTickets(tickets.length), tickets.flat());
}

function groupByAreaAndCourse(lines: SyncPayload[]): TicketGroup[] {
  const groups = new Map<string, TicketGroup>();
  for (const line of lines) {
    const areaId = readText(line.preparationAreaId);
    const status = readText(line.status);
    if (areaId === "" || STATUSES_WITHOUT_TICKET.includes(status)) continue;
    const course = normalizeKitchenCourse(line.course);
    const key = `${course}:${areaId}`;
    const group = groups.get(key) ?? { areaId, course, firstLine: line, statuses: [] };
    group.statuses.push(status as OrderLineStatus);
    groups.set(key, group);
  }
  return [...groups.values()];
}
