import { createLocalId } from "#src/lib/ids.ts";
import type { SyncEvent } from "./wire.ts";

type SyncEventEnvelope = Omit<SyncEvent, "idempotencyKey">;

const FNV_OFFSET_BASIS = 2166136261;
const FNV_PRIME = 16777619;

/** English has no tailoring, so this is the root collation whatever the device's own language is. */
const keyCollator = new Intl.Collator("en");

export function createLocalSyncEvent(envelope: SyncEventEnvelope): SyncEvent {
  return { ...envelope, idempotencyKey: createSyncIdempotencyKey(envelope) };
}

/** The key is made from the content: an unchanged row gives the same key however often it is collected. */
export function createSyncIdempotencyKey(event: SyncEventEnvelope): string {
  const { branchId, occurredAt, payload } = event;
  const hash = hashText(stableStringify({ branchId, occurredAt, payload }));
  const { organizationId, aggregateType, aggregateId, eventType, eventVersion } = event;
  return [organizationId, aggregateType, aggregateId, eventType, eventVersion, hash].join(":");
}

/** JSON without whitespace and with the members of every object in collation order. */
export function stableStringify(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(stableStringify).join(",")}]`;
  if (typeof value !== "object" || value === null) return JSON.stringify(value) ?? "null";
  const members = Object.entries(value)
    .sort(([left], [right]) => keyCollator.compare(left, right))
    .map(([key, member]) => `${JSON.stringify(key)}:${stableStringify(member)}`);
  return `{${members.join(",")}}`;
}

/** 32-bit FNV-1a in base 36, fed with UTF-16 code units rather than bytes. */
export function hashText(text: string): string {
  let hash = FNV_OFFSET_BASIS;
  for (let index = 0; index < text.length; index += 1) {
    hash = Math.imul(hash ^ text.charCodeAt(index), FNV_PRIME);
  }
  return (hash >>> 0).toString(36);
}

/**
 * The same state under a key that the server has not seen. A row that returns to an earlier state needs
 * one: under its old key the server would take it for a retry and keep the state in between.
 */
export function asRepeatedEvent(event: SyncEvent): SyncEvent {
  return { ...event, idempotencyKey: `${event.idempotencyKey}:${createLocalId("repeat")}` };
}

/** Whether a stored key stands for the state of this freshly built event. */
export function isKeyOf(storedKey: string, event: SyncEvent): boolean {
  return storedKey === event.idempotencyKey || storedKey.startsWith(`${event.idempotencyKey}:`);
}

/** Tells one aggregate from all others, whatever its type. */
export function aggregateKey(aggregate: { aggregateType: string; aggregateId: string }): string {
  return `${aggregate.aggregateType}:${aggregate.aggregateId}`;
}
