import type { KitchenTicketStatus, OrderLineStatus } from "#src/store/rules/orderVocabulary.ts";

/** A ticket's status as its lines tell it, which stays right when another device moves them. */
export function deriveKitchenTicketStatus(lineStatuses: readonly OrderLineStatus[]): KitchenTicketStatus {
  const statuses = lineStatuses.filter((status) => status !== "draft" && status !== "cancelled");
  if (statuses.length === 0) return "new";
  if (statuses.every((status) => status === "served")) return "served";
  if (statuses.every((status) => status === "ready" || status === "served")) return "ready";
  if (statuses.some((status) => status === "in_preparation" || status === "ready")) return "cooking";
  return "new";
}
