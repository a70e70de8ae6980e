import { randomUUID } from "node:crypto";
import { beforeEach, describe, expect, it } from "vitest";
import { type Json, objectsOf } from "../http/input.ts";
import { createOrganization, type Organization } from "../organization/organization.ts";
import { pushEvents } from "./push.ts";
import { findRecord, putRecord } from "./records.ts";

const OCCURRED_AT = "2026-03-05T18:00:00.000Z";

let organization: Organization;
beforeEach(() => {
  organization = createOrganization("org", "Prueba");
});

function event(aggregateType: string, payload: Json, idempotencyKey: string = randomUUID()) {
  const aggregateId = payload.id;
  return { branchId: "branch", aggregateType, aggregateId, payload, occurredAt: OCCURRED_AT, idempotencyKey };
}
const pushFrom = (deviceId: string, ...events: unknown[]) =>
  pushEvents({ organization, deviceId, verbatimEcho: false }, events);
const push = (...events: unknown[]) => pushFrom("a", ...events);
const payloadOf = (type: string, id: string) => findRecord(organization, type, id)?.payload;

describe("receipts", () => {
  it("repeats the first receipt of a key without undoing later states, but only for the same device", () => {
    const first = event("gift_card", { id: "card", currentBalance: 500 }, "key");
    const receipt = push(first).events[0];
    push(event("gift_card", { id: "card", currentBalance: 100 }));

    expect(push(first)).toMatchObject({ events: [receipt], accepted: 0, duplicates: 1 });
    expect(payloadOf("gift_card", "card")?.currentBalance).toBe(100);
    pushFrom("b", first);
    expect(payloadOf("gift_card", "card")).toMatchObject({ currentBalance: 500, issuedAt: OCCURRED_AT });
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
    for (const reply of [push(second), push(second)]) {
      expect(reply.events[0]?.status).toBe("conflict");
      expect(reply.conflicts).toMatchObject([
        { status: "open", syncEventId: reply.events[0]?.id, reason: "cash_register_already_open" },
      ]);
    }
    expect(payloadOf("cash_shift", "second")).toBeUndefined();

    expect(push(shift("first", "closed"), second, shift("first", "open")).accepted).toBe(3);
    expect(organization.sync.conflicts).toMatchObject([{ status: "resolved" }]);
  });
});

describe("stale snapshots", () => {
  const seed = { name: "Programa base", spendAmountPerPoint: 10, redemptionValuePerPoint: 1 };
  it.each([
    ["cash_shift", { status: "closed" }, { status: "open" }],
    ["payment", { status: "cancelled" }, { status: "approved" }],
    ["order", { status: "paid", tip: 500 }, { status: "sent", tip: 0 }],
    ["order", { status: "cancelled", mergedIntoOrderId: "other" }, { status: "paid" }],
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
    pushFrom("a", snapshot(["one", "Mostrador"], ["three", "Terraza"]));
    pushFrom("b", snapshot(["one", "Caja"]));
    expect(organization.cashRegisters.map(({ name, status }) => `${name} ${status}`)).toEqual([
      "Mostrador closed",
      "Barra disabled",
      "Terraza closed",
    ]);
    expect(organization.sync.records).toEqual({});
  });
});

describe("orders", () => {
  const line = (id: string, status = "sent", more: Json = {}) => ({
    id,
    status,
    quantity: 1,
    unitPrice: 100,
    ...more,
  });
  const order = (id: string, lines: Json[], more: Json = {}) =>
    event("order", { id, status: "sent", tip: 0, lines, adjustments: [], ...more });
  const mergedInto = (id: string, target: string) =>
    order(id, [], { status: "cancelled", mergedIntoOrderId: target });
  const linesOf = (id: string) =>
    objectsOf(payloadOf("order", id)?.lines)
      .map((held) => `${held.id} ${held.status}`)
      .sort();

  it("keeps the sent lines and cancellations that a snapshot lacks, and recomputes the totals", () => {
    const adjustments = [
      { id: "void", type: "cancel", orderLineId: "gone", amount: 100 },
      { id: "old", type: "discount", orderLineId: null, amount: 50 },
    ];
    push(order("x", [line("kept"), line("gone", "cancelled"), line("dropped", "draft")], { adjustments }));
    const discount = { id: "new", type: "discount", orderLineId: null, amount: 30 };
    push(order("x", [line("mine")], { tip: 15, adjustments: [discount] }));

    expect(linesOf("x")).toEqual(["gone cancelled", "kept sent", "mine sent"]);
    expect(payloadOf("order", "x")).toMatchObject({
      subtotal: 170,
      total: 185,
      adjustments: [{ id: "new" }, { id: "void" }],
    });
  });

  it.each([
    [line("l", "sent"), line("l", "draft")],
    [line("l", "cancelled"), line("l", "ready", { revision: 1 })],
    [line("l", "served"), line("l", "ready")],
    [line("l", "ready"), line("l", "in_preparation")],
    [line("l", "in_preparation"), line("l", "sent")],
    [line("l", "sent", { revision: 1 }), line("l", "ready")],
    [line("l", "sent", { revision: 2, quantity: 3 }), line("l", "sent", { revision: 1 })],
  ])("lets %o beat %o whichever arrives first", (winner, loser) => {
    push(order("x", [winner]), order("x", [loser]));
    expect(payloadOf("order", "x")?.lines).toMatchObject([winner]);
    push(order("y", [{ ...loser, id: "m" }]), order("y", [{ ...winner, id: "m" }]));
    expect(payloadOf("order", "y")?.lines).toMatchObject([{ ...winner, id: "m" }]);
  });

  it("reopens an order that was emptied while another device sent a line", () => {
    push(order("x", [line("a"), line("b")]), order("x", [line("a", "cancelled")], { status: "cancelled" }));
    expect(payloadOf("order", "x")).toMatchObject({ status: "sent", closedAt: null, total: 100 });
  });

  it.each(["012", "021", "102", "120", "201", "210"])(
    "leaves each line once on the receiving bill when a merge races a stale device (%s)",
    (arrival) => {
      const racing = [
        mergedInto("x", "y"),
        order("y", [line("y1"), line("x1")]),
        order("x", [line("x1", "cancelled"), line("late")]),
      ];
      push(order("x", [line("x1")]), order("y", [line("y1")]));
      push(...[...arrival].map((index) => racing[Number(index)]));
      expect(linesOf("x")).toEqual([]);
      expect(linesOf("y")).toEqual(["late sent", "x1 cancelled", "y1 sent"]);
    },
  );

  it("hands a late line on when the merge arrives before the receiving bill", () => {
    push(order("x", [line("x1"), line("late")]), mergedInto("x", "y"), order("y", [line("x1")]));
    expect([linesOf("x"), linesOf("y")]).toEqual([[], ["late sent", "x1 sent"]]);
  });

  it("keeps a line that was sent from a bill merged into one already paid elsewhere", () => {
    push(order("x", [line("x1", "draft")]), order("y", [line("y1")], { status: "paid" }));
    push(order("y", [line("y1"), line("x1")]), mergedInto("x", "y"));
    expect([linesOf("x"), linesOf("y")]).toEqual([[], ["x1 sent", "y1 sent"]]);
  });

  it("lets the first of two opposite merges stand", () => {
    push(order("x", [line("x1")]), order("y", [line("y1")]));
    push(mergedInto("x", "y"), order("y", [line("y1"), line("x1")]));
    pushFrom("b", mergedInto("y", "x"), order("x", [line("x1"), line("y1")]));
    expect(payloadOf("order", "y")?.status).toBe("sent");
    expect([linesOf("x"), linesOf("y")]).toEqual([[], ["x1 sent", "y1 sent"]]);
  });

  describe("that were paid while another device went on working", () => {
    const served = line("a", "served", { servedAt: "at the till" });
    const paid = (more: Json = {}) =>
      order("x", [served], { status: "paid", subtotal: 100, tip: 10, total: 110, ...more });
    const payment = (status = "approved") =>
      event("payment", { id: "p", orderId: "x", amount: 110, tipAmount: 10, status, createdAt: OCCURRED_AT });
    const emptied = () =>
      order("x", [line("a", "cancelled")], { status: "cancelled", subtotal: 0, total: 0 });
    const race = (arrival: string, ...racing: unknown[]) =>
      push(...[...arrival].map((index) => racing[Number(index)]));
    const ARRIVALS = ["012", "021", "201"];

    it.each(ARRIVALS)(
      "reopen for a late line, keep their tip and stay paid the second time (%s)",
      (arrival) => {
        const late = () => order("x", [served, line("late")], { subtotal: 200, total: 200 });
        const reopened = { status: "sent", tip: 10, total: 210 };
        race(arrival, paid(), payment(), late());
        expect(payloadOf("order", "x")).toMatchObject({ ...reopened, closedAt: null });
        push(late());
        expect(payloadOf("order", "x")).toMatchObject(reopened);

        push(paid({ lines: [served, line("late", "served")], subtotal: 200, total: 210 }), late(), paid());
        expect(payloadOf("order", "x")).toMatchObject({ status: "paid", total: 210 });
      },
    );

    it.each(ARRIVALS)("outlast a cancellation until their payment is annulled (%s)", (arrival) => {
      race(arrival, paid(), payment(), emptied());
      expect(payloadOf("order", "x")).toMatchObject({ status: "paid", lines: [{ status: "cancelled" }] });
      push(emptied(), payment("cancelled"));
      expect(payloadOf("order", "x")).toMatchObject({ status: "cancelled", tip: 0, total: 0 });
    });

    it.each(["0123", "2301", "0132", "0213"])("take their payment along when merged away (%s)", (arrival) => {
      const receiver = order("y", [line("y1"), served], { subtotal: 200, total: 200 });
      race(arrival, paid(), payment(), mergedInto("x", "y"), receiver);
      expect(payloadOf("payment", "p")?.orderId).toBe("y");
      expect(payloadOf("order", "y")).toMatchObject({ status: "sent", tip: 10, total: 210 });
    });

    it("are owed again when they close on an annulled payment, until another one arrives", () => {
      push(payment("cancelled"), paid({ closedAt: OCCURRED_AT }));
      expect(payloadOf("order", "x")).toMatchObject({
        status: "ready_for_payment",
        closedAt: null,
        total: 100,
      });
      push(event("payment", { ...payment().payload, id: "again" }));
      expect(payloadOf("order", "x")).toEqual(paid({ closedAt: OCCURRED_AT }).payload);
    });

    it.each([
      ["audit_event", { id: "e", action: "order.reopened", entityId: "x" }],
      ["payment", { id: "q", orderId: "x", status: "pending_integrated" }],
    ])("reopen only for the device that sends a cause (%s)", (type, cause) => {
      const waiting = () => paid({ status: "ready_for_payment" });
      const status = () => payloadOf("order", "x")?.status;
      push(paid(), waiting(), paid(), event(type, cause));
      expect(status()).toBe("paid");
      push(waiting());
      pushFrom("b", event(type, cause));
      expect(status()).toBe("paid");
      push(event(type, cause));
      expect(status()).toBe("ready_for_payment");
    });
  });

  it("recalls only the lines of the ticket, once, also when their serving is dated ahead", () => {
    const ticket = { id: "t", orderId: "x", preparationAreaId: "grill", course: "main", createdAt: "12:00" };
    const served = { preparationAreaId: "grill", course: "main", sentAt: "12:00", servedAt: "12:30" };
    const elsewhere = [{ preparationAreaId: "bar" }, { course: "dessert" }, { sentAt: "12:05" }];
    const lines = [{}, ...elsewhere].map((more, index) =>
      line(`l${index}`, "served", { ...served, ...more }),
    );
    const recall = () => event("kitchen_ticket", { ...ticket, status: "ready", recalledAt: "12:25" });
    push(
      order("x", lines),
      event("kitchen_ticket", { ...ticket, status: "served", servedAt: "12:30" }),
      recall(),
    );
    expect(linesOf("x")).toEqual(["l0 ready", "l1 served", "l2 served", "l3 served"]);
    push(order("x", [line("l0", "served", { ...served, servedAt: "12:20" })]), recall());
    expect(linesOf("x")[0]).toBe("l0 served");
  });

  it("adds the names that devices read and keeps a platform's members, unless echoing verbatim", () => {
    const part = { comboGroupId: "g", comboOptionId: "o", quantity: 6, includedQuantity: 2 };
    const pushed = order("x", [line("l", "sent", { comboComponents: [part] })]);
    putRecord(organization, { type: "order", id: "x", payload: { source: "rappi" } });
    push(pushed);
    expect(payloadOf("order", "x")).toMatchObject({
      source: "rappi",
      lines: [{ comboComponents: [{ groupId: "g", optionId: "o", selectionQuantity: 3 }] }],
    });
    pushEvents({ organization, deviceId: "b", verbatimEcho: true }, [pushed]);
    expect(payloadOf("order", "x")).toEqual(pushed.payload);
  });
});
