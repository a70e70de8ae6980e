/*
 * Checks how server records land in the local tables, each test on a restaurant database of its
 * own. Most tests build records, pass them to `restore`, and then compare its outcome with the
 * rows that the tables really hold. The outcome and the rows are checked apart because a record
 * can be skipped and still leave something written. Many tests restore twice or edit a row in
 * between, since a record's effect depends on the row already held, its sync status and the
 * version last applied.
 */
import { describe, expect, test } from "vitest";
import { seedRows } from "#dev/testing/seedRows.ts";
import { CHANGED_AT, OCCURRED_AT, restore, serverRecord } from "#dev/testing/serverRecords.ts";
import { dumpDatabase } from "#dev/testing/testDatabase.ts";
import { rowsOf } from "#dev/testing/testOrders.ts";
import { createTestRestaurant } from "#dev/testing/testRestaurant.ts";
import { isLocalDatabaseMigrated } from "#src/store/migration/migrationCache.ts";
import type { SyncPayload } from "../../rules/wire.ts";

/**
 * The zero price is deliberate input: a restored dish must end with price 0, so zero has to count
 * as a value and not as a missing price.
 */
const ITEM = {
  branchId: "branch_centro",
  categoryId: "category_menu",
  name: "Flan",
  station: "kitchen",
  price: 0,
};
const TABLE = { branchId: "branch_centro", roomId: "room_salon", number: "9" };
const GROUP = { branchId: "branch_centro", menuItemId: "item_tacos", name: "Extras" };
/**
 * It names no branch, so the branch has to come from the record's envelope. With the envelope's
 * branch set to null, the same shift is refused.
 */
const SHIFT = { cashRegisterId: "register_main", status: "open" };
/**
 * The padded unit must be stored as "kg". Two movements built from this share the order line,
 * which is what makes them clash further down.
 */
const MOVEMENT = { ingredientId: "corn", orderLineId: "line", type: "sale", unit: " kg " };

test("a record is applied once per version, parents before children", async () => {
  const db = await createTestRestaurant();
  const item = serverRecord("menu_item", "flan", ITEM);
  // The group is passed before the dish that it belongs to. A group whose dish is not held is
  // skipped, so "applied" shows that the records were sorted by type before they were written.
  expect(
    await restore(db, serverRecord("modifier_group", "group", { ...GROUP, menuItemId: "flan" }), item),
  ).toBe("applied");

  // The local rename works as a probe: if the name is still "Local" afterwards, the record was not
  // written again.
  const nameAfter = async (record: typeof item) => {
    await db.runAsync("UPDATE menu_items SET name = 'Local'");
    await restore(db, record);
    return (await rowsOf(db, "menu_items WHERE id = 'flan'"))[0]?.name;
  };
  // The first call repeats the version that was already applied, so its marker drops it and
  // "Local" stays. The second differs only in `updatedAt`, which is enough to count as a new
  // version and bring "Flan" back.
  expect([await nameAfter(item), await nameAfter({ ...item, updatedAt: "later" })]).toEqual([
    "Local",
    "Flan",
  ]);
});

test("a screen's statements do not wait for a long restore, which still takes every record", async () => {
  const db = await createTestRestaurant();
  // With 150 records and at most 100 to a transaction, the restore needs more than one batch even
  // if nothing interrupts it.
  const records = Array.from({ length: 150 }, (_, index) => serverRecord("menu_item", `flan_${index}`, ITEM));
  const restored = async () => (await rowsOf(db, "menu_items WHERE name = 'Flan'")).length;

  const restoring = restore(db, ...records);
  // The first savepoint is set just before the first record writes, so this loop leaves off while
  // the first batch is still under way. Reading earlier would prove nothing about waiting.
  while (!db.statements.some((sql) => sql.startsWith("SAVEPOINT"))) await Promise.resolve();
  // Each read queues behind the running transaction, which stops after the record in hand once it
  // sees someone waiting. The three reads therefore see only a few dishes; without the early stop
  // the first would already see about 100.
  const seenByOneTap = [await restored(), await restored(), await restored()];
  await restoring;

  expect(Math.max(...seenByOneTap)).toBeLessThan(5);
  // A batch that was cut short reports how many records it took, and the next one starts from
  // there. A wrong count would lose records or their markers, so both totals must be 150.
  expect([await restored(), (await rowsOf(db, "sync_applied_records")).length]).toEqual([150, 150]);
});

test("malformed, unknown and foreign records write nothing", async () => {
  const db = await createTestRestaurant();
  const before = await dumpDatabase(db);
  // Each record breaks one requirement: an unknown type, a missing or mistyped field, a foreign
  // organization or device, or a parent that is not held. "constructor" is a name that plain
  // JavaScript objects inherit, so a careless lookup by type would find something under it.
  for (const record of [
    serverRecord("constructor", "x", {}),
    serverRecord("audit_event", "x", {}),
    serverRecord("order", "x", { status: "sent" }),
    serverRecord("payment", "x", { orderId: 7, method: "cash", status: "approved" }),
    serverRecord("cash_shift", "x", SHIFT, { branchId: null }),
    serverRecord("user", "x", { displayName: " ", role: "server" }),
    serverRecord("device", "another", { status: "disabled" }),
    serverRecord("gift_card", "x", { code: "A", status: "blocked" }),
    serverRecord("table_qr_code", "x", { ...TABLE, tableId: "t", code: "c", url: "u" }, { branchId: null }),
    serverRecord("room", "room_salon", { active: false }),
    serverRecord("modifier_group", "x", { ...GROUP, menuItemId: "unknown" }),
    serverRecord("menu_item", "unknown", { price: 1 }),
    serverRecord("menu_item", "item_tacos", { price: "1" }),
    serverRecord("menu_item", "item_tacos", { price: 1 }, { organizationId: "another" }),
  ]) {
    // The record is given as the assertion's message, so a failure tells which entry of the list
    // was accepted.
    expect(await restore(db, record), JSON.stringify(record)).toBe("skipped");
  }
  // An outcome of "skipped" does not prove that nothing was written, as the payment with a broken
  // line shows, so the whole database is compared.
  expect(await dumpDatabase(db)).toEqual(before);
});

// Each case gives the record type, its table, a sparse payload and the columns to expect. Some
// values are converted: " -0.5 " becomes -0.5, a cost of 9.9 is cut to 9, and " VIP " becomes
// "vip". Others are not accepted and give way to a default: seats "6" becomes 4, the shape "oval"
// becomes null, and an opt-in of "true" counts as 0 while "1" counts as 1. The customer takes its
// id from the envelope, not from the payload.
test.for<[string, string, SyncPayload, SyncPayload]>([
  [
    "inventory_movement",
    "inventory_movements",
    { ...MOVEMENT, quantityDelta: " -0.5 ", unitCost: 9.9 },
    { unit: "kg", quantity_delta: -0.5, unit_cost: 9, reason: "Restaurado desde respaldo" },
  ],
  [
    "staff_shift",
    "staff_shifts",
    { userId: "u", status: "paused" },
    { status: "open", clock_in_at: OCCURRED_AT, updated_at: CHANGED_AT },
  ],
  [
    "user",
    "users",
    { displayName: " Eva ", role: "chef", status: "blocked" },
    { display_name: "Eva", status: "active", created_at: CHANGED_AT },
  ],
  [
    "customer",
    "customers",
    { id: "other", name: "Ana", active: 2 },
    { id: "new", branch_id: null, active: 0, created_at: CHANGED_AT },
  ],
  [
    "customer_tag",
    "customer_tags",
    { customerId: "c", tag: " VIP " },
    { tag: "vip", created_at: OCCURRED_AT },
  ],
  [
    "customer_marketing_consent",
    "customer_marketing_consents",
    { emailOptIn: "1", smsOptIn: "true" },
    { customer_id: "new", email_opt_in: 1, sms_opt_in: 0, source: "admin" },
  ],
  [
    "engagement_campaign",
    "engagement_campaigns",
    { name: "C", segmentId: "s", channel: "sms" },
    { status: "sent", provider: "local_outbox" },
  ],
  [
    "branch",
    "branches",
    { name: "Roma" },
    { address: "", timezone: "America/Mexico_City", created_at: OCCURRED_AT },
  ],
  [
    "dining_table",
    "dining_tables",
    { ...TABLE, seats: "6", layoutX: "12.5", shape: "oval" },
    { seats: 4, status: "free", layout_x: 12.5, shape: null },
  ],
  [
    "menu_item",
    "menu_items",
    { ...ITEM, station: "bar" },
    { prep_time_minutes: 5, default_course: "beverage", active: 1 },
  ],
  [
    "modifier_group",
    "modifier_groups",
    { ...GROUP, active: 0 },
    { active: 1, min_selected: 0, max_selected: 1 },
  ],
])("a sparse %s gets its defaults", async ([type, table, payload, expected]) => {
  const db = await createTestRestaurant();
  expect(await restore(db, serverRecord(type, "new", payload))).toBe("applied");
  // The table may already hold rows of the test restaurant, so the last row is taken as the
  // restored one. Only the listed columns are compared.
  expect((await rowsOf(db, table)).at(-1)).toMatchObject(expected);
  // Restoring a branch makes the database count as not migrated again; the other types here leave
  // that state alone.
  expect(isLocalDatabaseMigrated(db)).toBe(type !== "branch");
});

describe("a row that waits to be pushed", () => {
  test.for<[string, string, SyncPayload]>([
    ["kitchen_ticket", "kitchen_tickets", { orderId: "o", status: "new" }],
    ["payment", "payments", { orderId: "o", method: "cash", status: "approved" }],
    ["cash_shift", "cash_shifts", SHIFT],
    ["cash_movement", "cash_movements", { type: "in", method: "cash" }],
    ["gift_card", "gift_cards", { code: "A" }],
    ["loyalty_account", "customer_loyalty_accounts", {}],
  ])("wins over the server's %s", async ([type, table, payload]) => {
    const db = await createTestRestaurant();
    expect(await restore(db, serverRecord(type, "row", payload))).toBe("applied");
    // `admitRow` turns a record away when the local row has any sync status but "synced", so a
    // push that failed protects the row just as one still waiting does.
    for (const sync_status of ["pending", "error"]) {
      await db.runAsync(`UPDATE ${table} SET sync_status = ?`, sync_status);
      expect(await restore(db, serverRecord(type, "row", payload))).toBe("skipped");
      expect(await rowsOf(db, table)).toMatchObject([{ sync_status }]);
    }
  });

  // The seed itself waits to be pushed, as the third case shows, so the usual rule would refuse
  // the server's program. The shape's `placeholder` deletes the untouched seed first. In the
  // second case the ids differ, and without that deletion two programs would remain. A changed
  // name means that someone edited the seed, and then the local row wins.
  test.for([
    ["loyalty_org_test", "Programa base", { name: "Club", sync_status: "synced" }],
    ["another_id", "Programa base", { name: "Club", sync_status: "synced" }],
    ["loyalty_org_test", "Editado", { name: "Editado", sync_status: "pending" }],
  ] as const)("yields only as an unedited loyalty seed (record %s, local %s)", async ([id, name, kept]) => {
    const db = await createTestRestaurant();
    await db.runAsync("UPDATE loyalty_programs SET name = ?", name);
    await restore(db, serverRecord("loyalty_program", id, { name: "Club" }));
    expect(await rowsOf(db, "loyalty_programs")).toMatchObject([kept]);
  });
});

test("another device's deduction for the same line replaces this one's", async () => {
  const db = await createTestRestaurant();
  // Both movements deduct for the order line "line". The second is inserted under another id,
  // clashes on uniqueness and replaces the first, so the stock goes down once.
  await restore(
    db,
    serverRecord("inventory_movement", "mine", MOVEMENT),
    serverRecord("inventory_movement", "theirs", MOVEMENT),
  );
  expect(await rowsOf(db, "inventory_movements", "id")).toEqual([{ id: "theirs" }]);
});

test("a payment with a broken line is stored with its other lines and asked for again", async () => {
  const db = await createTestRestaurant();
  // The first line names no order line, so it cannot be stored; the second is complete.
  const lines = [{ id: "broken" }, { id: "whole", orderLineId: "line" }];
  const payment = serverRecord("payment", "payment", {
    orderId: "o",
    method: "cash",
    status: "approved",
    lines,
  });
  // The payment and its whole line are kept, yet the outcome is "skipped". The record thus gets no
  // marker, and the next pull brings it again.
  expect(await restore(db, payment)).toBe("skipped");
  expect(await rowsOf(db, "payment_lines")).toMatchObject([
    { id: "whole", payment_id: "payment", quantity: 1 },
  ]);
});

test("a payment that two devices spread over its lines counts once", async () => {
  const db = await createTestRestaurant();
  for (const id of ["mine", "theirs"]) {
    const lines = [{ id, orderLineId: "line", amount: 100 }];
    const payment = { orderId: "o", method: "cash", status: "approved", lines };
    // `updatedAt` differs so that the second record counts as a new version of the same payment.
    // Were both line rows kept, a payment of 100 would add up to 200.
    await restore(db, serverRecord("payment", "payment", payment, { updatedAt: id }));
  }
  expect(await rowsOf(db, "payment_lines", "id")).toEqual([{ id: "theirs" }]);
});

test("a register follows the shifts that the device holds, unless it is disabled", async () => {
  const db = await createTestRestaurant();
  const statusAfter = async (id: string, status: string) => {
    await restore(db, serverRecord("cash_shift", id, { ...SHIFT, status }));
    return (await rowsOf(db, "cash_registers"))[0]?.status;
  };
  expect([await statusAfter("theirs", "open"), await statusAfter("theirs", "closed")]).toEqual([
    "open",
    "closed",
  ]);
  // This shift is open and its push failed, so the server's "closed" for it is refused. The
  // register stays open because the device still holds an open shift.
  await seedRows(db, "cash_shifts", {
    id: "mine",
    cash_register_id: "register_main",
    status: "open",
    sync_status: "error",
  });
  expect(await statusAfter("mine", "closed")).toBe("open");
  // Disabling is stronger than any shift: a shift that opens afterwards must not bring the
  // register back into use.
  await db.runAsync("UPDATE cash_registers SET status = 'disabled'");
  expect(await statusAfter("theirs", "open")).toBe("disabled");
});

test("a user holds the last whole credential, refreshed by every pull, until it is revoked", async () => {
  const db = await createTestRestaurant();
  const credential = (id: string, payload: SyncPayload) =>
    serverRecord("user_credential", id, {
      userId: "user_server",
      pinHash: "hash",
      pinSalt: "salt",
      ...payload,
    });
  // All three belong to one user. The second replaces the first. The third has no salt, so it is
  // not stored, and its `revoked` is the text "true" and not the boolean, so it does not remove
  // the credential either.
  const records = [
    credential("old", {}),
    credential("new", { mustChange: true }),
    credential("broken", { pinSalt: "", revoked: "true" }),
  ];
  await restore(db, ...records);
  // "stale" does not end in Z, so the pattern below matches only if the restore has written a new
  // instant.
  await db.runAsync("UPDATE local_auth_credentials SET synced_at = 'stale'");
  // The same versions come a second time. Markers must not keep an unchanged credential from being
  // confirmed, and the incomplete one does not turn the outcome into "skipped".
  expect(await restore(db, ...records)).toBe("applied");
  expect(await rowsOf(db, "local_auth_credentials")).toMatchObject([
    { id: "new", email: "op:user_server", must_change: 1, synced_at: expect.stringMatching(/Z$/) },
  ]);

  // Alone, a record is compared with the stored row: first it is the same, then its PIN has changed.
  for (const pinHash of ["hash", "another"]) {
    await db.runAsync("UPDATE local_auth_credentials SET synced_at = 'stale'");
    await restore(db, credential("new", { mustChange: true, pinHash }));
    expect(await rowsOf(db, "local_auth_credentials")).toMatchObject([
      { pin_hash: pinHash, synced_at: expect.stringMatching(/Z$/) },
    ]);
  }

  // Only the boolean true revokes, and it deletes the row even though the rest of the credential
  // is complete.
  await restore(db, credential("new", { mustChange: true, pinHash: "another", revoked: true }));
  expect(await rowsOf(db, "local_auth_credentials")).toEqual([]);
});

test("the back office can disable this device", async () => {
  const db = await createTestRestaurant();
  // The device is found by the payload's `deviceId`, since the record's own id is "row". The
  // payload carries no name, so the stored one must survive.
  await restore(db, serverRecord("device", "row", { deviceId: "device_test", status: "disabled" }));
  expect(await rowsOf(db, "device_settings")).toMatchObject([{ status: "disabled", name: "Caja 1" }]);
});

// Each case gives a label, the payload, the outcome and the columns to expect. An absent member
// keeps the stored value, while a null variant group clears it. A null area keeps the stored area,
// and 0 preparation minutes become 1. An unknown area stays out while the other columns are still
// written, so that record counts as skipped and returns. The kitchen name never follows the
// payload, and a partial record does not move the dish to another station.
test.for<[string, SyncPayload, string, SyncPayload]>([
  [
    "whole",
    { ...ITEM, kitchenName: "X" },
    "applied",
    {
      name: "Flan",
      price: 0,
      kitchen_name: "TACO",
      variant_group_id: "sizes",
      prep_time_minutes: 12,
      preparation_area_id: "area_kitchen",
    },
  ],
  [
    "whole, with variants",
    { ...ITEM, variantGroupId: null, prepTimeMinutes: 0 },
    "applied",
    { variant_group_id: null, prep_time_minutes: 1 },
  ],
  [
    "whole, in an unknown area",
    { ...ITEM, preparationAreaId: "patio" },
    "skipped",
    { name: "Flan", preparation_area_id: "area_kitchen" },
  ],
  [
    "partial",
    { price: 1, active: false, station: "bar" },
    "applied",
    { name: "Tacos", price: 1, active: 0, station: "kitchen" },
  ],
  [
    "partial, without area",
    { preparationAreaId: null },
    "applied",
    { price: 10000, preparation_area_id: "area_kitchen" },
  ],
])("a menu item's record, %s, changes only what it carries", async ([, payload, outcome, expected]) => {
  const db = await createTestRestaurant();
  // Both columns get values that the payloads do not contain, so the cases can tell a kept column
  // from an overwritten one.
  await db.runAsync("UPDATE menu_items SET kitchen_name = 'TACO', variant_group_id = 'sizes'");
  expect(await restore(db, serverRecord("menu_item", "item_tacos", payload))).toBe(outcome);
  expect(await rowsOf(db, "menu_items WHERE id = 'item_tacos'")).toMatchObject([expected]);
});

// A move between kitchen and bar keeps the flag as it was held, be it 0 or 1. A move to the
// cashier clears it, and a move from the cashier to the kitchen sets it. A dish that is new here
// takes the flag from its station alone.
test.for([
  ["kitchen", 0, "bar", 0],
  ["kitchen", 1, "bar", 1],
  ["kitchen", 1, "cashier", 0],
  ["cashier", 0, "kitchen", 1],
  [null, null, "kitchen", 1],
  [null, null, "cashier", 0],
] as const)(
  "a dish held in station %s with preparation %s that comes in station %s then has %s",
  async ([held, isPrepared, station, expected]) => {
    const db = await createTestRestaurant();
    // Without a held station the record gets an id that the restaurant does not have, so it takes
    // the insert path.
    const id = held ? "item_tacos" : "flan";
    await db.runAsync("UPDATE menu_items SET station = ?, requires_preparation = ?", [
      held ?? "",
      isPrepared ?? 0,
    ]);
    await restore(db, serverRecord("menu_item", id, { ...ITEM, station }));
    expect(await rowsOf(db, `menu_items WHERE id = '${id}'`)).toMatchObject([
      { requires_preparation: expected },
    ]);
  },
);

test("deleting an item or a room leaves its children", async () => {
  const db = await createTestRestaurant();
  // The groups have to exist before their dish goes, because a group whose dish is not held would
  // be refused.
  await restore(
    db,
    serverRecord("modifier_group", "kept", GROUP),
    serverRecord("modifier_group", "gone", GROUP),
  );
  // A dish and a group go through `deleted`, a room through `active: false`. The room record must
  // be whole for that: the same flag without branch and name is skipped.
  await restore(
    db,
    serverRecord("menu_item", "item_tacos", { deleted: true }),
    serverRecord("modifier_group", "gone", { deleted: true }),
    serverRecord("room", "room_salon", { branchId: "branch_centro", name: "Salón", active: false }),
  );
  const tables = ["menu_items", "modifier_groups", "rooms", "dining_tables"];
  // The group "kept" outlives its dish and the four tables outlive their room, because `deleteRow`
  // touches nothing but the row itself.
  expect(await Promise.all(tables.map(async (table) => (await rowsOf(db, table)).length))).toEqual([
    2, 1, 0, 4,
  ]);
});
