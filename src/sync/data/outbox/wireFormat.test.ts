/*
 * Pins the shape of the pushed payloads: it seeds a pending row for each operational type,
 * collects the sync events from them and compares their member names with a stored snapshot.
 * Values play no part, but a member that is added, dropped, renamed or moved changes the text and
 * fails the test.
 */
import { expect, test } from "vitest";
import { seedRows } from "#dev/testing/seedRows.ts";
import { createTestRestaurant } from "#dev/testing/testRestaurant.ts";
import { OPERATIONAL_AGGREGATE_TYPES, PUSHED_TABLES } from "#src/store/rules/aggregateTypes.ts";
import { collectPendingOperationSyncEvents } from "./collectEvents.ts";
import { SYNC_SOURCES } from "./syncSources.ts";

/** The members in their order, with those of a list's first item in brackets. */
function membersOf(payload: object): string {
  // A payload `{ id, lines: [{ id, quantity }] }` gives `id lines[id quantity]`. An empty list has
  // no first item, and `Object.entries` throws on undefined, so a pushed list needs a child row
  // seeded below.
  return Object.entries(payload)
    .map(([name, value]) => (Array.isArray(value) ? `${name}[${membersOf(value[0])}]` : name))
    .join(" ");
}

// The server reads members that no device pulls back, so no round trip would miss them.
test("every type is pushed with the members that the server expects", async () => {
  const db = await createTestRestaurant();
  // Lets rows be seeded without their parents and with values that a check constraint would
  // refuse.
  await db.execAsync("PRAGMA foreign_keys = OFF; PRAGMA ignore_check_constraints = ON");
  await db.runAsync("DELETE FROM loyalty_programs");
  for (const type of OPERATIONAL_AGGREGATE_TYPES) {
    await seedRows(db, PUSHED_TABLES[type], { [SYNC_SOURCES[type].key]: "one", sync_status: "pending" });
  }
  await seedRows(db, "order_lines", { id: "line", order_id: "one" });
  await seedRows(db, "order_line_modifiers", { order_line_id: "line" });
  await seedRows(db, "order_line_combo_components", { order_line_id: "line" });
  await seedRows(db, "order_adjustments", { order_id: "one" });
  await seedRows(db, "payment_lines", { payment_id: "one" });

  const events = await collectPendingOperationSyncEvents(db, { includeWorkspaceSnapshot: false });
  expect(events).toHaveLength(OPERATIONAL_AGGREGATE_TYPES.length);
  const lines = events.map(({ eventType, payload }) => `${eventType}: ${membersOf(payload)}\n`);
  await expect(lines.join("")).toMatchFileSnapshot("wireFormat.txt");
});
