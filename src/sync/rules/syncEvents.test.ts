/*
 * Pins the exact output of the hash, the canonical text and the idempotency key, then the ranking
 * of the local sync verdicts. The key is built from the other two, so a change in either shows up
 * in it as well.
 */
import { expect, test } from "vitest";
import { summarizeLocalSyncStatus } from "./status/localSyncStatus.ts";
import { createSyncIdempotencyKey, hashText, stableStringify } from "./syncEvents.ts";

// The euro sign is one UTF-16 unit but three bytes in UTF-8, so it tells the two ways of hashing
// apart.
test.for([
  ["abc", "7aigaz"],
  ["", "ztntfp"],
  ["€", "1ayipmz"],
] as const)("hashes %j over its UTF-16 units", ([text, hash]) => {
  expect(hashText(text)).toBe(hash);
});

test("canonical text orders members by collation and leaves lists as they are", () => {
  // Collation puts "prepa" before "prepT"; plain code unit order would do the reverse, as capitals
  // come first there.
  const text = stableStringify({ prepTimeMinutes: -0, preparationAreaId: [2, { b: null, a: 'ñ"' }] });
  expect(text).toBe('{"preparationAreaId":[2,{"a":"ñ\\"","b":null}],"prepTimeMinutes":0}');
});

test("a key names the aggregate in clear and hashes branch, time and payload", () => {
  const key = createSyncIdempotencyKey({
    organizationId: "org",
    branchId: null,
    aggregateType: "order",
    aggregateId: "a:b",
    eventType: "order.snapshot",
    eventVersion: 1,
    payload: { total: 1, id: "a:b" },
    occurredAt: "t",
  });
  // The payload was given with `total` first; the hashed text must have `id` first.
  const hash = hashText('{"branchId":null,"occurredAt":"t","payload":{"id":"a:b","total":1}}');
  expect(key).toBe(`org:order:a:b:order.snapshot:1:${hash}`);
});

test.for([
  [{ failedEvents: 1, syncingEvents: 1 }, "Requiere reintento", "danger", 0],
  [{ syncingEvents: 1, pendingEvents: 1, pendingSourceRows: 2 }, "Sincronizando", "neutral", 3],
  [{ pendingSourceRows: 1 }, "Pendiente", "warning", 1],
  [{}, "Sincronizado", "success", 0],
] as const)("the status of %j is %s", ([counts, label, tone, pendingTotal]) => {
  const none = {
    pendingEvents: 0,
    failedEvents: 0,
    syncingEvents: 0,
    pendingSourceRows: 0,
    lastSyncedAt: null,
  };
  expect(summarizeLocalSyncStatus({ ...none, ...counts })).toMatchObject({ label, tone, pendingTotal });
});
