/*
 * Pushes events from one or two devices into a new organization and checks what is recorded and
 * what the sender is told. The cases cover repeated keys, rejected and conflicting events,
 * snapshots from devices that are behind, and members added to or kept in a payload. State builds
 * up through successive pushes within a test, so the order of the calls matters.
 */
import { randomUUID } from "node:crypto";
import { beforeEach, describe, expect, it } from "vitest";
import type { Json } from "../http/input.ts";
import { createOrganization, type Organization } from "../organization/organization.ts";
import { pushEvents } from "./push.ts";
import { findRecord, putRecord } from "./records.ts";

const OCCURRED_AT = "2026-03-05T18:00:00.000Z";

let organization: Organization;
beforeEach(() => {
  organization = createOrganization("org", "Prueba");
});

/**
 * Without a given key a call makes a new event; to send the same one twice, a test reuses the
 * returned object.
 */
function event(aggregateType: string, payload: Json, idempotencyKey: string = randomUUID()) {
  const aggregateId = payload.id;
  return { branchId: "branch", aggregateType, aggregateId, payload, occurredAt: OCCURRED_AT, idempotencyKey };
}
const pushFrom = (deviceId: string, ...events: unknown[]) =>
  pushEvents({ organization, deviceId, verbatimEcho: false }, events);
const push = (...events: unknown[]) => pushFrom("a", ...events);
const payloadOf = (type: string, id: string) => findRecord(organization, type, id)?.payload;

describe("receipts", () => {
  it("repeats the first receipt of a key without undoing later states, whichever device sends it", () => {
    const first = event("gift_card", { id: "card", currentBalance: 500 }, "key");
    const receipt = push(first).events[0];
    // Has another key, so it counts as a new state rather than a repeat.
    push(event("gift_card", { id: "card", currentBalance: 100 }));

    expect(pushFrom("b", first)).toMatchObject({ events: [receipt], accepted: 0, duplicates: 1 });
    // The balance stays 100 instead of returning to 500, and issuedAt comes from the envelope,
    // since the payload has none.
    expect(payloadOf("gift_card", "card")).toMatchObject({ currentBalance: 100, issuedAt: OCCURRED_AT });
  });

  it("rejects malformed events and back-office types one by one", () => {
    const reply = push(null, event("user_credential", { id: "c" }), event("payment", { id: "p" }));
    expect(reply.events.map(({ status }) => status)).toEqual(["rejected", "rejected", "applied"]);
    expect(payloadOf("user_credential", "c")).toBeUndefined();
  });

  it("holds a register's second open shift in one conflict until the first has closed", () => {
    const shift = (id: string, status: string) => event("cash_shift", { id, status, cashRegisterId: "till" });
    const second = shift("second", "open");
    push(shift("first", "open"));
    // Both pushes run before the first check and send the same event: the retry is still in
    // conflict and lists one entry, not two.
    for (const reply of [push(second), push(second)]) {
      expect(reply.events[0]?.status).toBe("conflict");
      expect(reply.conflicts).toMatchObject([
        { status: "open", syncEventId: reply.events[0]?.id, reason: "cash_register_already_open" },
      ]);
    }
    expect(payloadOf("cash_shift", "second")).toBeUndefined();

    // Order matters within this push: closing the first shift frees the till for the second, and
    // the late opening of the first is accepted as stale instead of raising a conflict.
    expect(push(shift("first", "closed"), second, shift("first", "open")).accepted).toBe(3);
    expect(organization.sync.conflicts).toMatchObject([{ status: "resolved" }]);
  });
});

describe("stale snapshots", () => {
  // Lacks two of the five members that mark a device's own program; the row below adds them, since
  // a partial match wouldn't be stale.
  const seed = { name: "Programa base", spendAmountPerPoint: 10, redemptionValuePerPoint: 1 };
  it.each([
    ["cash_shift", { status: "closed" }, { status: "open" }],
    ["cash_shift", { status: "closed", countedCash: 700 }, { status: "closed", countedCash: null }],
    [
      "cash_shift",
      { status: "closed", countedCash: 700, closedAt: "2026-03-05" },
      { status: "closed", countedCash: 900, closedAt: "2026-03-06" },
    ],
    ["loyalty_program", { name: "Club" }, { ...seed, minRedeemPoints: 50, active: 1 }],
  ])("%s %o outlasts %o and is handed out again", (type, final, stale) => {
    push(event(type, { id: "x", ...final }));
    const before = findRecord(organization, type, "x");
    expect(push(event(type, { id: "x", ...stale })).accepted).toBe(1);
    expect(payloadOf(type, "x")).toEqual(before?.payload);
    expect(findRecord(organization, type, "x")?.updatedAt).not.toBe(before?.updatedAt);
  });

  it("takes from a workspace snapshot only the registers that its device changed", () => {
    const snapshot = (...registers: [id: string, name: string][]) =>
      event("workspace_snapshot", {
        id: "org",
        cashRegisters: registers.map(([id, name]) => ({ id, name, branchId: "branch" })),
      });
    pushFrom("a", snapshot(["one", "Caja"], ["two", "Barra"]));
    pushFrom("b", snapshot(["one", "Caja"]));
    // Compared with a's own earlier snapshot, this renames one, drops two and adds three; the
    // dropped register ends up disabled, not deleted.
    pushFrom("a", snapshot(["one", "Mostrador"], ["three", "Terraza"]));
    // b still says Caja, but it said so before, so the name that a gave stays.
    pushFrom("b", snapshot(["one", "Caja"]));
    expect(organization.cashRegisters.map(({ name, status }) => `${name} ${status}`)).toEqual([
      "Mostrador closed",
      "Barra disabled",
      "Terraza closed",
    ]);
    expect(organization.sync.records).toEqual({});
  });
});

it("adds the names that devices read and keeps a platform's members, unless echoing verbatim", () => {
  const part = { comboGroupId: "g", comboOptionId: "o", quantity: 3, includedQuantity: 2 };
  const order = { id: "x", lines: [{ id: "l", comboComponents: [part] }] };
  // Written directly, because the push below lacks source and must not erase it.
  putRecord(organization, { type: "order", id: "x", payload: { source: "rappi" } });
  push(event("order", order));
  expect(payloadOf("order", "x")).toMatchObject({
    source: "rappi",
    lines: [{ comboComponents: [{ groupId: "g", optionId: "o", selectionQuantity: 3 }] }],
  });
  pushEvents({ organization, deviceId: "b", verbatimEcho: true }, [event("order", order)]);
  // Echoing verbatim stores the payload as pushed: source and the added names are gone.
  expect(payloadOf("order", "x")).toEqual(order);
});
