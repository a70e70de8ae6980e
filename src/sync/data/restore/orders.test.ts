/*
 * Restores server records of orders into a fresh test database and reads the rows back, to pin
 * down what a record may change and what this device keeps. The builders make payloads complete
 * enough to be accepted, and a test overrides just the fields it is about. Where a merge is
 * tested, a first record sets the common ground, rows may then be changed by hand as local work
 * would, and a later record arrives on top. The outcome and `sync_applied_records` tell whether a
 * record counts as done.
 */
import { expect, test } from "vitest";
import { OCCURRED_AT, restore, serverRecord } from "#dev/testing/serverRecords.ts";
import { rowsOf } from "#dev/testing/testOrders.ts";
import { createTestRestaurant } from "#dev/testing/testRestaurant.ts";
import type { SyncPayload } from "../../rules/wire.ts";

/**
 * A rebuilt ticket's id is made of the order, the area and the course, with `main` for lines that
 * name no course.
 */
const REBUILT_TICKET = "restore_ticket_order_area_kitchen_main";
const MODIFIER = { id: "cheese", modifierGroupId: "g", modifierId: "m", groupName: "Extras", name: "Queso" };
/**
 * The part has no id of its own, so the restore makes one from the line, the group and the option,
 * where `g-1` becomes `g_1`.
 */
const COMBO_PART = {
  groupId: "g-1",
  optionId: "o",
  menuItemId: "item_beer",
  groupName: "Bebida",
  name: "Cerveza",
};

/**
 * The payload is spread last and so wins over the defaults. Two calls without an id give two
 * records of the same order. Without `lines` the key is absent, which means something else than an
 * empty list.
 */
const order = (payload: SyncPayload = {}, id = "order") =>
  serverRecord("order", id, { serviceType: "table", status: "sent", tableId: "table_1", ...payload });
/**
 * No status is given: in a sent order such a line is restored as sent.
 */
const line = (id: string, fields: SyncPayload = {}) => ({
  id,
  menuItemId: "item_tacos",
  name: "Tacos",
  preparationAreaId: "area_kitchen",
  ...fields,
});
const adjustment = (id: string, type: string, orderLineId?: string) => ({
  id,
  type,
  orderLineId,
  reason: "Cortesía",
});

test("a platform's order is a sent delivery named after its customer, and stays the platform's", async () => {
  const db = await createTestRestaurant();
  const named = { customerName: "Ana", note: "Sin cebolla" };
  await restore(
    db,
    serverRecord("order", "order", { source: "rappi", ...named }),
    order({ source: "pos", ...named }, "own"),
  );
  // `rappi` fills in the missing service type and status, and the customer's name takes the place
  // of the note. `pos` is no delivery platform, so it is stored as null and the note stays. Folios
  // follow the order of the records.
  expect(await rowsOf(db, "orders")).toMatchObject([
    {
      source: "rappi",
      service_type: "delivery",
      status: "sent",
      note: "Ana",
      folio: 1,
      folio_date: "2026-03-11",
    },
    { source: null, note: "Sin cebolla", folio: 2, opened_at: OCCURRED_AT },
  ]);

  // This record names no source, which must not erase `rappi`. The folio stays 1 because an order
  // that already has a number gets no other.
  await restore(db, order({ status: "paid" }));
  expect(await rowsOf(db, "orders WHERE id = 'order'")).toMatchObject([
    { source: "rappi", status: "paid", folio: 1 },
  ]);
});

test.each([
  ["rappi", 1],
  [undefined, 3],
])("fewer of a sent dish come from the server only for a platform's order (%s)", async (source, quantity) => {
  const db = await createTestRestaurant();
  const lines = (quantity: number) => ({ source, lines: [line("dish", { quantity })] });
  // The second record lowers the dish from 3 to 1. The platform decides about its own order, so 1
  // is stored; otherwise the 3 already sent must stand.
  await restore(db, order(lines(3)), order(lines(1)));
  expect(await rowsOf(db, "order_lines")).toMatchObject([{ quantity }]);
});

test("unlisted drafts and discounts go, with their parts; sent lines and cancellations stay", async () => {
  const db = await createTestRestaurant();
  const ids = async (table: string) => (await rowsOf(db, table)).map((row) => row.id);
  const draft = line("draft", { status: "draft", modifiers: [MODIFIER], comboComponents: [COMBO_PART] });
  const adjustments = [
    adjustment("old", "discount"),
    adjustment("void", "cancel"),
    adjustment("of_draft", "x", "draft"),
    adjustment("of_sent", "discount", "sent"),
  ];
  await restore(db, order({ lines: [draft, line("sent")], adjustments }));
  // A record without the two lists says nothing about them, so not even the draft may go.
  await restore(db, order());
  expect([await ids("order_lines"), await ids("order_adjustments")]).toEqual([
    ["draft", "sent"],
    ["old", "void", "of_draft", "of_sent"],
  ]);

  // An empty list does speak: the draft goes and takes `of_draft` with it, while `of_sent` stays
  // with its sent line. Of the adjustments to the whole order, the discount goes and the
  // cancellation stays.
  await restore(db, order({ lines: [], adjustments: [adjustment("new", "discount")] }));
  expect([await ids("order_lines"), await ids("order_adjustments")]).toEqual([
    ["sent"],
    ["void", "of_sent", "new"],
  ]);
  expect([await ids("order_line_modifiers"), await ids("order_line_combo_components")]).toEqual([[], []]);
});

test("a line keeps the revision and the lists that its element does not carry", async () => {
  const db = await createTestRestaurant();
  const part = {
    ...COMBO_PART,
    includedQuantity: 2,
    selectionQuantity: 3,
    extraPriceCents: "150.9",
    extraPrice: 1,
  };
  await restore(
    db,
    order({
      lines: [line("line", { revision: 2, modifiers: [MODIFIER], comboComponents: [part, COMBO_PART] })],
    }),
  );
  // The empty `modifiers` clears that list, while the absent `comboComponents` and `revision` keep
  // what is stored. An unknown course falls back to `main`, and 0 minutes is raised to 1.
  await restore(
    db,
    order({ lines: [line("line", { modifiers: [], course: "brunch", expectedPrepMinutes: 0 })] }),
  );

  expect(await rowsOf(db, "order_lines")).toMatchObject([
    { revision: 2, course: "main", expected_prep_minutes: 1 },
  ]);
  expect(await rowsOf(db, "order_line_modifiers")).toEqual([]);
  // The quantity is 2 included times 3 selected, so 6. The cents win over `extraPrice` and lose
  // their fraction, 150.9 to 150. The second part has the same group and option, yet must not
  // overwrite the first.
  expect(await rowsOf(db, "order_line_combo_components")).toMatchObject([
    { id: "restore_combo_line_g_1_o", quantity: 6, included_quantity: 2, extra_price: 150 },
    { combo_option_id: "o", quantity: 1 },
  ]);
});

test.for([
  ["a nameless line", { lines: [line("line"), line("nameless", { name: " " })] }],
  ["a nameless modifier", { lines: [line("line", { modifiers: [{ ...MODIFIER, name: "" }] })] }],
  ["an adjustment without reason", { lines: [line("line")], adjustments: [{ id: "a", type: "discount" }] }],
] as const)("an order with %s is written but asked for again", async ([, payload]) => {
  const db = await createTestRestaurant();
  expect(await restore(db, order(payload))).toBe("skipped");
  expect(await rowsOf(db, "order_lines", "id")).toEqual([{ id: "line" }]);
  // With no marker for the record, it does not count as applied and will be asked for again,
  // although its good rows are already stored.
  expect(await rowsOf(db, "sync_applied_records")).toEqual([]);
});

test("an order that fails half-way leaves nothing, and holds up no other", async () => {
  const db = await createTestRestaurant();
  // Only the broken order has a modifier, so the failure hits after its earlier writes and spares
  // the other order.
  db.failStatement(/INTO order_line_modifiers/);
  const broken = order({ lines: [line("lost", { modifiers: [MODIFIER] })] }, "broken");
  expect(await restore(db, broken, order({ lines: [line("line")] }))).toBe("skipped");

  // Folio 1 shows that the number reserved for the broken order was rolled back too, leaving no
  // gap.
  expect(await rowsOf(db, "orders", "id, folio")).toEqual([{ id: "order", folio: 1 }]);
  expect(await rowsOf(db, "order_lines", "id")).toEqual([{ id: "line" }]);
  expect(await rowsOf(db, "sync_applied_records", "aggregate_id")).toEqual([{ aggregate_id: "order" }]);
});

test("a merge made elsewhere does not unsend a line that was sent here", async () => {
  const db = await createTestRestaurant();
  await restore(db, order({ lines: [line("line")] }));
  // The same line id now arrives under another order and as a draft, so the line has to move
  // without losing its sent status.
  const receiver = order({ lines: [line("line", { status: "draft" })] }, "receiver");
  await db.runAsync("UPDATE orders SET sync_status = 'pending'");
  await restore(db, receiver);
  expect(await rowsOf(db, "order_lines")).toMatchObject([{ order_id: "receiver", status: "sent" }]);
  // The receiver holds more than its record, a sent line against a draft, so it has to be pushed.
  expect(await rowsOf(db, "orders WHERE id = 'receiver'")).toMatchObject([{ sync_status: "pending" }]);
});

test("tickets are rebuilt per area and course, without losing the kitchen's times or unpushed change", async () => {
  const db = await createTestRestaurant();
  const tickets = () => rowsOf(db, "kitchen_tickets", "id, status, created_at, started_at");
  const lines = [
    line("first", { status: "ready", sentAt: "12:00" }),
    line("second", { status: "served", sentAt: "12:30" }),
    line("dessert", { course: "dessert" }),
    line("draft", { status: "draft", course: "other" }),
    line("bottled", { status: "sent", preparationAreaId: null }),
  ].map((each) => ({ status: "sent", ...each }));
  await restore(db, order({ lines, sentAt: "11:00" }));
  // The first two dishes share a ticket, which takes the less advanced status, `ready`, and the
  // earlier time, 12:00. The dessert has no time of its own and takes the order's 11:00. The draft
  // and the dish without an area add no ticket.
  expect(await tickets()).toMatchObject([
    { id: REBUILT_TICKET, status: "ready", created_at: "12:00" },
    { id: "restore_ticket_order_area_kitchen_dessert", status: "new", created_at: "11:00" },
  ]);

  await db.runAsync("UPDATE kitchen_tickets SET started_at = '12:05'");
  await db.runAsync(
    "UPDATE kitchen_tickets SET status = 'cooking', sync_status = 'pending' WHERE course = 'dessert'",
  );
  // The draft is left out because the `map` would turn it into a served line too.
  await restore(
    db,
    order({
      lines: lines.filter((each) => each.id !== "draft").map((each) => ({ ...each, status: "served" })),
    }),
  );
  expect(await tickets()).toMatchObject([{ status: "served", started_at: "12:05" }, { status: "cooking" }]);
});

test.for([
  ["paid", "free", [order({ status: "paid" })]],
  ["moved", "free", [order({ tableId: "table_2" })]],
  ["changed", "bill", [order({ guestCount: 3 })]],
  ["paid while another is open there", "occupied", [order({}, "other"), order({ status: "paid" })]],
] as const)("the table of an order %s elsewhere is %s", async ([, status, records]) => {
  const db = await createTestRestaurant();
  await restore(db, order());
  // `bill` acts as a marker: it survives only if the table's status is not worked out again, as
  // when neither the order's table nor its status changes.
  await db.runAsync("UPDATE dining_tables SET status = 'bill'");
  await restore(db, ...records);
  expect(await rowsOf(db, "dining_tables WHERE id = 'table_1'")).toMatchObject([{ status }]);
});
