/*
 * Runs the collecting, preparing, loading and pruning of outbox events against a test database,
 * from seeded rows to the result. The collecting tests read events straight from the source
 * tables; the preparing tests go through `sync_outbox` and check what would be sent or kept.
 * Passing the time in lets them try intervals and a clock set back without waiting. Each test
 * builds its own restaurant, so no rows carry over.
 */
import { describe, expect, test } from "vitest";
import { SEEDED_AT, seedRows } from "#dev/testing/seedRows.ts";
import { createTestDatabase } from "#dev/testing/testDatabase.ts";
import { rowsOf } from "#dev/testing/testOrders.ts";
import { createTestRestaurant, TEST_SCOPE } from "#dev/testing/testRestaurant.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { runLocalMigrations } from "#src/store/migration/steps.ts";
import { collectPendingOperationSyncEvents } from "./collectEvents.ts";
import { loadPendingSyncOutboxEvents, loadSnapshotToSend, pruneSyncedOutboxEvents } from "./outboxTable.ts";
import { preparePendingOperationSyncEvents } from "./prepareOutbox.ts";
import { loadLocalSyncStatus } from "./syncStatus.ts";

const PENDING = { sync_status: "pending" };
/**
 * Negative minutes give times before the seed: `at(-2)` is 120,000 ms earlier.
 */
const at = (minute: number) => new Date(Date.parse(SEEDED_AT) + minute * 60_000).toISOString();

/**
 * Marks the loyalty programs as synced, so that what a test finds waiting is what it seeded.
 * `collect` leaves out the workspace snapshot, which would otherwise end the list.
 */
async function createIdleRestaurant() {
  const db = await createTestRestaurant();
  await db.runAsync("UPDATE loyalty_programs SET sync_status = 'synced'");
  const collect = () => collectPendingOperationSyncEvents(db, { includeWorkspaceSnapshot: false });
  return { db, collect };
}

describe("collecting", () => {
  test("an order travels whole, without its folio, and names a merge only when there was one", async () => {
    const { db, collect } = await createIdleRestaurant();
    const order = { service_type: "table", status: "paid", folio: 7, total: 900, ...PENDING };
    // `settled` is not marked pending, so it must not turn up in `others`. `kept` closes a minute
    // after it was sent, and the later time must date its event.
    await seedRows(
      db,
      "orders",
      { ...order, id: "merged", opened_at: at(1), merged_into_order_id: "kept" },
      { ...order, id: "kept", sent_at: at(2), closed_at: at(3) },
      { id: "settled" },
    );
    const line = { order_id: "kept", menu_item_id: "item_tacos" };
    // Neither line sets a creation time, and `z` is stored before `a`: finding `z` first shows
    // that storage order settles the tie, not the id. The cancelled line travels as well.
    await seedRows(
      db,
      "order_lines",
      { ...line, id: "z" },
      { ...line, id: "a", status: "cancelled", revision: 2 },
    );
    // 12 / 4 = 3, so the payload must say 3 chosen, beside the 4 that each brings.
    const threeBuckets = { order_line_id: "a", quantity: 12, included_quantity: 4 };
    await withLocalTransaction(db, (tx) => seedRows(tx, "order_line_combo_components", threeBuckets));
    await seedRows(db, "order_adjustments", { id: "discount", order_id: "kept", amount: 100 });

    // `kept` comes first although its event time, `at(3)`, is later than the `at(1)` of `merged`:
    // `occurredAt` does not decide the order.
    const [kept, merged, ...others] = await collect();
    expect(kept).toMatchObject({
      ...TEST_SCOPE,
      aggregateId: "kept",
      eventType: "order.snapshot",
      occurredAt: at(3),
    });
    // The joined keys pin their order as well as their names. `folio` was seeded as 7 and must
    // still be missing.
    expect(Object.keys(kept?.payload ?? {}).join(" ")).toBe(
      "id tableId customerId serviceType status guestCount openedByUserId note openedAt sentAt closedAt " +
        "subtotal tip total syncStatus lines adjustments",
    );
    expect(kept?.payload).toMatchObject({
      lines: [
        { id: "z", orderId: "kept", modifiers: [], comboComponents: [] },
        { id: "a", revision: 2, comboComponents: [{ quantity: 3, includedQuantity: 4 }] },
      ],
      adjustments: [{ id: "discount", ...TEST_SCOPE, orderLineId: null, amount: 100 }],
    });
    expect(merged).toMatchObject({ occurredAt: at(1), payload: { mergedIntoOrderId: "kept", lines: [] } });
    expect(others).toEqual([]);
  });

  test("the other types have their own keys, branches, times and booleans", async () => {
    const { db, collect } = await createIdleRestaurant();
    // Neither order is marked pending, so they yield no events and only lend their opening times
    // to the deliveries. `ayer` is no date, so its delivery gets the epoch.
    await seedRows(db, "orders", { id: "order", opened_at: at(5) }, { id: "untimed", opened_at: "ayer" });
    await seedRows(db, "cash_shifts", {
      id: "shift",
      cash_register_id: "register_main",
      auto_closed: 1,
      ...PENDING,
    });
    // `[1]` is valid JSON but not an object, so the payload must carry an empty object in its
    // place.
    await seedRows(db, "audit_events", {
      id: "audit",
      actor_user_id: "user_owner",
      metadata_json: "[1]",
      ...PENDING,
    });
    await seedRows(db, "customers", { id: "ana", active: 1, ...PENDING });
    await seedRows(db, "customer_loyalty_accounts", { customer_id: "ana", points_balance: 9, ...PENDING });
    await seedRows(db, "suppliers", { id: "supplier", ...PENDING });
    await seedRows(db, "supplier_purchases", {
      id: "purchase",
      status: "posted",
      purchased_at: at(6),
      ...PENDING,
    });
    await seedRows(db, "expenses", { id: "expense", spent_at: at(7), ...PENDING });
    const delivery = { delivery_status: "ready", promised_at: "2026-03-10T12:00:00", ...PENDING };
    await seedRows(
      db,
      "order_delivery_details",
      { ...delivery, order_id: "order" },
      { ...delivery, order_id: "untimed" },
    );

    const events = await collect();
    // Matching an array also checks its length, so these nine events are all there may be, in this
    // order.
    expect(events).toMatchObject([
      { aggregateType: "cash_shift", payload: { autoClosed: true, syncStatus: "pending" } },
      { aggregateType: "audit_event" },
      { aggregateType: "customer", payload: { active: true } },
      { aggregateType: "loyalty_account", aggregateId: "ana", branchId: null, occurredAt: SEEDED_AT },
      { aggregateType: "supplier", branchId: null, payload: { active: false } },
      { aggregateType: "supplier_purchase", occurredAt: at(6) },
      { aggregateType: "expense", occurredAt: at(7) },
      { aggregateType: "delivery_detail", aggregateId: "order", occurredAt: at(5) },
      { aggregateId: "untimed", occurredAt: "1970-01-01T00:00:00.000Z" },
    ]);
    expect(events[1]?.payload.metadata).toStrictEqual({});
    // An exact match: the account goes under its customer's id and without `syncStatus`, which the
    // cash shift does carry.
    expect(events[3]?.payload).toEqual({ id: "ana", pointsBalance: 9, lifetimePoints: 0 });
  });

  test("takes the 50 oldest rows of a table", async () => {
    const { db, collect } = await createIdleRestaurant();
    // A higher index is older: `o59` opens 59 minutes before `o0`.
    const orders = Array.from({ length: 60 }, (_, index) => ({
      id: `o${index}`,
      opened_at: at(-index),
      ...PENDING,
    }));
    await seedRows(db, "orders", ...orders);
    // Dropping the first ten removes `o0` to `o9`, the newest; reversing the rest gives `o59` down
    // to `o10`, oldest first.
    const oldest = orders.slice(10).reverse();
    expect((await collect()).map((event) => event.aggregateId)).toEqual(oldest.map((order) => order.id));
  });
});

describe("preparing", () => {
  test("stores each state once, and keeps an aggregate's states in order when the clock is set back", async () => {
    const { db } = await createIdleRestaurant();
    await seedRows(db, "orders", { id: "order", total: 1, ...PENDING });
    await preparePendingOperationSyncEvents(db, at(10));
    await preparePendingOperationSyncEvents(db, at(11));
    await db.runAsync("UPDATE orders SET total = 2");
    // This clock is ten minutes behind the first run. Batches sort by `created_at` before `rowid`,
    // so a state stored with this plain time would put total 2 ahead of total 1.
    await preparePendingOperationSyncEvents(db, at(0));

    const batch = await loadPendingSyncOutboxEvents(db);
    expect(batch.map((event) => event.payload.total ?? event.eventType)).toEqual([1, 2]);
    // The three events are two order states and one workspace snapshot, which the batch above
    // leaves out. Both states come from the one waiting row.
    expect(await loadLocalSyncStatus(db)).toMatchObject({
      pendingEvents: 3,
      pendingSourceRows: 1,
      label: "Pendiente",
    });
  });

  test("builds a workspace snapshot every five minutes, when forced, and when the clock went back", async () => {
    const { db } = await createIdleRestaurant();
    const builds = async (minute: number, forceWorkspaceSnapshot = false) =>
      (await preparePendingOperationSyncEvents(db, at(minute), { forceWorkspaceSnapshot })).length;
    // Minute 4 is too soon after 0, but the forced build there restarts the interval: 8 is only
    // four minutes later, and 9 is five. Minute 1 lies before the last build, so it builds again.
    const built = [
      await builds(0),
      await builds(4),
      await builds(4, true),
      await builds(8),
      await builds(9),
      await builds(1),
    ];
    expect(built).toEqual([1, 0, 1, 0, 1, 1]);

    // Four builds of an unchanged workspace leave a single row.
    expect(await rowsOf(db, "sync_outbox", "id")).toHaveLength(1);
    const snapshot = await loadSnapshotToSend(db);
    expect(Object.keys(snapshot?.payload ?? {})).toHaveLength(43);
    expect(snapshot?.payload.cashRegisters).toEqual([
      { id: "register_main", ...TEST_SCOPE, name: "Caja principal", status: "closed" },
    ]);
    expect(await preparePendingOperationSyncEvents(await createTestDatabase())).toEqual([]);
  });

  test("keeps only the newest workspace snapshot waiting through an outage", async () => {
    const { db } = await createIdleRestaurant();
    // The runs lie five minutes apart, so each is due a snapshot. The third state equals the
    // first, which must not keep it from replacing `Dos`.
    for (const [index, name] of ["Uno", "Dos", "Uno"].entries()) {
      await db.runAsync("UPDATE organizations SET name = ?", name);
      await preparePendingOperationSyncEvents(db, at(5 * index));
    }
    expect(await rowsOf(db, "sync_outbox", "id")).toHaveLength(1);
    expect(await loadSnapshotToSend(db)).toMatchObject({ payload: { organization: { name: "Uno" } } });
  });

  test("rejected events yield their place, also those that an older version stored", async () => {
    const { db } = await createIdleRestaurant();
    // `marked` and `failed` share a message, so only `rejected_by` tells them apart. `older` has
    // no mark, only the text of a conflict.
    const failures = [
      { id: "marked", last_error: "Sin conexión.", rejected_by: "receipt" },
      { id: "older", last_error: "Se detecto un conflicto al sincronizar este cambio." },
      { id: "failed", last_error: "Sin conexión." },
    ];
    await seedRows(
      db,
      "sync_outbox",
      ...failures.map((row) => ({ ...row, idempotency_key: row.id, status: "error" })),
    );
    // The migrations must mark `older` by its message, or it could take the single place below,
    // being stored before `failed`.
    await runLocalMigrations(db);
    expect(await loadPendingSyncOutboxEvents(db, 1)).toMatchObject([{ id: "failed" }]);
  });

  test("discards a delivery event with a local time, and prunes only what was acknowledged three days ago", async () => {
    const { db } = await createIdleRestaurant();
    // The cutoff is three days before the time given to the prune. `old` was acknowledged one
    // millisecond before it and goes; `recent` lies exactly on it and stays, since the comparison
    // is strict. `unstamped` has no `synced_at`, so its much older `created_at` decides, and it
    // goes.
    const events = [
      {
        id: "mistimed",
        status: "error",
        aggregate_type: "delivery_detail",
        occurred_at: "2025-01-01 10:00:00",
      },
      { id: "timed", status: "error", aggregate_type: "delivery_detail" },
      { id: "old", status: "synced", synced_at: "2024-12-31T23:59:59.999Z" },
      { id: "recent", status: "synced", synced_at: "2025-01-01T00:00:00.000Z" },
      { id: "unstamped", status: "synced" },
    ];
    const created_at = "2024-01-01T00:00:00.000Z";
    await seedRows(
      db,
      "sync_outbox",
      ...events.map((event) => ({ ...event, created_at, idempotency_key: event.id })),
    );
    await preparePendingOperationSyncEvents(db);
    await pruneSyncedOutboxEvents(db, "2025-01-04T00:00:00.000Z");

    // Preparing may store fresh events of its own as pending, so the condition leaves those out.
    expect(await rowsOf(db, "sync_outbox WHERE status <> 'pending'", "id, status, last_error")).toEqual([
      {
        id: "mistimed",
        status: "discarded",
        last_error: "occurredAt invalido: reemplazado por un snapshot corregido.",
      },
      { id: "timed", status: "error", last_error: null },
      { id: "recent", status: "synced", last_error: null },
    ]);
  });
});
