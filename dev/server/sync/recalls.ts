import type { Json } from "../http/input.ts";
import type { Organization } from "../organization/organization.ts";
import { contentsOf } from "./orderMerge.ts";
import { findRecord, touchRecord } from "./records.ts";

/**
 * In an order's snapshot, a recalled line looks just like one whose serving the sender missed. So served
 * lines stay served there, and return to ready here, when their ticket tells of the recall.
 */
export function followRecall(organization: Organization, ticket: Json, before: Json = {}): void {
  const isNewRecall =
    ticket.status === "ready" && ticket.recalledAt && ticket.recalledAt !== before.recalledAt;
  const order = findRecord(organization, "order", ticket.orderId);
  if (!isNewRecall || !order) return;

  // A line may have been served anew since. The ticket's own serving counts whatever clock dated it.
  const wasServedBefore = ({ servedAt }: Json) =>
    servedAt === before.servedAt || String(servedAt) <= String(ticket.recalledAt);
  const isRecalled = (line: Json) =>
    line.status === "served" && isLineOf(ticket, line) && wasServedBefore(line);
  const { lines } = contentsOf(order.payload);
  if (!lines.some(isRecalled)) return;
  touchRecord(organization, order, {
    ...order.payload,
    lines: lines.map((line) => (isRecalled(line) ? { ...line, status: "ready", servedAt: null } : line)),
  });
}

function isLineOf(ticket: Json, line: Json): boolean {
  const isSamePlace = line.preparationAreaId
    ? line.preparationAreaId === ticket.preparationAreaId
    : line.station === ticket.station;
  return isSamePlace && line.course === ticket.course && line.sentAt === ticket.createdAt;
}
