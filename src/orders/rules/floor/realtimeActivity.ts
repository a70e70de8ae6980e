/*
 * Sorts customers' requests into groups for the waiter who is looking, and words them for display.
 * Each item gets exactly one bucket, the buckets follow a fixed order, and empty ones are dropped.
 * The describe functions fall back step by step, so a card has some text even when its details are
 * blank.
 */
import type { QrOrder, TableRequest, WaiterCall } from "#src/customers/rules/tableRequests.ts";
import { formatTime } from "#src/lib/dates.ts";

export type RealtimeBucket = "mine" | "unassigned" | "room";

export type RealtimeItem = { preferredWaiterUserId: string | null; claimedByUserId?: string | null };

export type RealtimeGroup<Item> = { key: RealtimeBucket; title: string; items: Item[] };

const BUCKET_ORDER: readonly RealtimeBucket[] = ["mine", "unassigned", "room"];

export const REALTIME_BUCKETS = {
  mine: { title: "Para mi", badge: "Mia", tone: "accent" },
  unassigned: { title: "Sin asignar", badge: "Libre", tone: "warning" },
  room: { title: "Sala", badge: "Sala", tone: "neutral" },
} as const satisfies Record<RealtimeBucket, unknown>;

/** An error alone shows no panel: without internet it would stand over the tables all day. */
export function shouldShowRealtimeActivityPanel(panel: { hasError: boolean; itemCount: number }): boolean {
  return panel.itemCount > 0;
}

function realtimeBucketFor(item: RealtimeItem, currentUserId: string | null): RealtimeBucket {
  // The check on currentUserId comes first because a null user would otherwise match a null
  // preferredWaiterUserId, and nobody's request would count as mine.
  if (currentUserId && [item.claimedByUserId, item.preferredWaiterUserId].includes(currentUserId))
    return "mine";
  // Only the preferred waiter counts here, so a request that ana claimed but that was meant for
  // nobody stays unassigned.
  return item.preferredWaiterUserId ? "room" : "unassigned";
}

export function groupRealtimeItems<Item extends RealtimeItem>(
  items: readonly Item[],
  currentUserId: string | null,
): RealtimeGroup<Item>[] {
  const byBucket = Map.groupBy(items, (item) => realtimeBucketFor(item, currentUserId));
  // Walking the fixed order, not the map, keeps mine on top whichever item came first.
  return BUCKET_ORDER.map((key) => ({
    key,
    title: REALTIME_BUCKETS[key].title,
    items: byBucket.get(key) ?? [],
  })).filter((group) => group.items.length > 0);
}

export function requestTableLabel({ tableNumber, roomName }: TableRequest): string {
  return roomName ? `Mesa ${tableNumber} - ${roomName}` : `Mesa ${tableNumber}`;
}

export function describeWaiterCall({ note, requesterLabel, createdAt }: WaiterCall): string {
  // An empty note is skipped like a missing one, then the label is tried, then the time of the
  // call.
  return note || requesterLabel || `Solicitado ${formatTime(createdAt)}`;
}

export function describeQrOrderLines({ lines }: QrOrder): string {
  // Two lines read as "2x Tacos, 1x Flan"; an order without lines joins to an empty text and gets
  // the fallback.
  return lines.map(({ quantity, name }) => `${quantity}x ${name}`).join(", ") || "Pedido sin detalle";
}
