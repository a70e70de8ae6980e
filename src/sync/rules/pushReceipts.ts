/*
 * Sorts a pushed batch by the server's reply: `judge` gives each event a verdict from its receipt
 * and the open conflicts, and `splitByReceipt` groups the events by it.
 */
import type { SyncEvent, SyncPushReply } from "./wire.ts";

export const PUSH_FAILED = "No se pudo sincronizar con Tolmar.";
export const REGISTER_ALREADY_OPEN =
  "El servidor rechazó este turno porque la caja ya tiene otro turno abierto.";
export const NOT_ACKNOWLEDGED = "Se detecto un conflicto al sincronizar este cambio.";

type Verdict = "acknowledged" | "registerConflicts" | "unacknowledged";

export function splitByReceipt<Event extends SyncEvent>(
  batch: Event[],
  reply: SyncPushReply,
): Record<Verdict, Event[]> {
  const split = Object.groupBy(batch, (event) => judge(event, reply));
  // `Object.groupBy` leaves out a verdict that no event got, so the empty lists guarantee all
  // three keys.
  return { acknowledged: [], registerConflicts: [], unacknowledged: [], ...split };
}

function judge(event: SyncEvent, reply: SyncPushReply): Verdict {
  const receipt = reply.events.find(({ idempotencyKey }) => idempotencyKey === event.idempotencyKey);
  if (receipt?.status === "applied" || receipt?.status === "received") return "acknowledged";
  // An event without a receipt ends here too, since undefined is not "conflict".
  if (receipt?.status !== "conflict" || event.aggregateType !== "cash_shift") return "unacknowledged";
  // Conflicts are tied to the receipt's own id, not to the idempotency key that found the receipt.
  const isRegisterConflict = reply.conflicts.some(
    (conflict) =>
      conflict.status === "open" &&
      conflict.syncEventId === receipt.id &&
      conflict.aggregateType === "cash_shift" &&
      conflict.aggregateId === event.aggregateId &&
      conflict.reason === "cash_register_already_open",
  );
  return isRegisterConflict ? "registerConflicts" : "unacknowledged";
}
