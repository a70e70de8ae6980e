/*
 * Checks the restores that read a whole workspace snapshot instead of single records. One test
 * builds a real snapshot from a filled database and writes it into a second one, so the builder
 * and the restores are held to the same member names and columns. The others write snapshots by
 * hand to show which rows are left out and that a failure undoes the entire call.
 */
import { expect, test } from "vitest";
import { SEEDED_AT, seedRows } from "#dev/testing/seedRows.ts";
import { rowsOf } from "#dev/testing/testOrders.ts";
import { createTestRestaurant, TEST_SCOPE } from "#dev/testing/testRestaurant.ts";
import type { SyncPayload } from "../../rules/wire.ts";
import { buildWorkspaceSnapshotEvent } from "../outbox/workspaceSnapshot.ts";
import {
  restoreAccessFromWorkspaceSnapshot,
  restoreInventoryFromWorkspaceSnapshot,
  restorePhase4FromWorkspaceSnapshot,
} from "./snapshotRestores.ts";

/**
 * The restores read only `receivedAt` and `payload`. The received time stands in for a row's
 * missing times, which is why a restored user is expected to be created at `SEEDED_AT`.
 */
const snapshotOf = (payload: SyncPayload = {}) => ({
  id: "s",
  organizationId: "",
  occurredAt: "",
  receivedAt: SEEDED_AT,
  payload,
});

test("what one device put in its snapshot comes back on another, however often it is restored", async () => {
  const [source, target] = [await createTestRestaurant(), await createTestRestaurant()];
  // The keys are table names, used both to seed the source and to compare the two databases. The
  // recipe line's id has the form that `toRecipeLines` gives to a line without one.
  const rows = {
    ingredients: { id: "corn", name: "Maíz", unit: "kg", stock_quantity: 2.5 },
    allergens: { id: "gluten", name: "Gluten" },
    ingredient_allergens: { ingredient_id: "corn", allergen_id: "gluten" },
    menu_item_allergens: { menu_item_id: "item_tacos", allergen_id: "gluten", source: "recipe" },
    menu_item_ingredients: {
      id: "recipe_item_tacos_corn",
      menu_item_id: "item_tacos",
      ingredient_id: "corn",
      quantity: 0.1,
    },
    inventory_movements: { id: "waste", ingredient_id: "corn", type: "waste", unit: "kg" },
    customers: { id: "ana", name: "Ana", birthday: "03-10" },
    customer_loyalty_accounts: { customer_id: "ana", points_balance: 7 },
    gift_cards: { id: "card", code: "A", status: "active", current_balance: 500 },
    suppliers: { id: "mill", name: "Molino" },
    supplier_purchases: { id: "purchase", supplier_id: "mill", status: "draft" },
    supplier_purchase_lines: { id: "line", purchase_id: "purchase", ingredient_id: "corn", unit: "kg" },
    expenses: { id: "gas", category: "Gas", payment_method: "transfer", amount: 900 },
    order_delivery_details: {
      order_id: "order",
      customer_name: "Ana",
      address: "Mesones 21",
      delivery_status: "ready",
    },
  };
  // Deliveries are restored only for orders that the device holds, and these restores write no
  // orders, so the target needs this one beforehand.
  for (const db of [source, target]) await seedRows(db, "orders", { id: "order" });
  for (const [table, row] of Object.entries(rows)) await seedRows(source, table, row);
  // If no event were built, the snapshot would be empty and the comparison with the filled source
  // would fail, so the test cannot pass on nothing.
  const snapshot = snapshotOf((await buildWorkspaceSnapshotEvent(source))?.payload);

  // The second round meets rows that are already there. It must neither duplicate nor alter them.
  for (let round = 0; round < 2; round += 1) {
    await restoreInventoryFromWorkspaceSnapshot(target, snapshot);
    await restorePhase4FromWorkspaceSnapshot(target, snapshot);
  }
  for (const table of Object.keys(rows))
    expect(await rowsOf(target, table), table).toEqual(await rowsOf(source, table));
});

test("rows whose other end is missing, or whose type is unknown, are left out", async () => {
  const db = await createTestRestaurant();
  await seedRows(db, "ingredients", { id: "local" });
  // Of the three recipe links only the first survives. "local" is held by the device but is not in
  // the snapshot, and the modifier "unscoped" has no organization or branch to pass on. The
  // movement has an unknown type, and the delivery's order is not held.
  const snapshot = snapshotOf({
    modifiers: [{ id: "extra", ...TEST_SCOPE }, { id: "unscoped" }],
    ingredients: [{ id: "corn" }],
    modifierIngredients: [
      { modifierId: "extra", ingredientId: "corn" },
      { modifierId: "extra", ingredientId: "local" },
      { modifierId: "unscoped", ingredientId: "corn" },
    ],
    inventoryMovements: [{ id: "m", ...TEST_SCOPE, ingredientId: "corn", type: "correction", unit: "kg" }],
    deliveryDetails: [{ orderId: "unknown", ...TEST_SCOPE, customerName: "Ana", address: "Mesones 21" }],
  });
  await restoreInventoryFromWorkspaceSnapshot(db, snapshot);
  await restorePhase4FromWorkspaceSnapshot(db, snapshot);

  // The link came without an id, so it is named after its prefix, modifier and ingredient; its
  // missing sort order becomes 1.
  expect(await rowsOf(db, "modifier_ingredients")).toMatchObject([
    { id: "modrecipe_extra_corn", sort_order: 1 },
  ]);
  expect([await rowsOf(db, "inventory_movements"), await rowsOf(db, "order_delivery_details")]).toEqual([
    [],
    [],
  ]);
});

test("staff and devices are restored together or not at all", async () => {
  const db = await createTestRestaurant();
  const snapshot = snapshotOf({
    users: [{ id: "eva", ...TEST_SCOPE, displayName: "Eva", role: "server" }],
    devices: [{ id: "tablet", ...TEST_SCOPE }],
  });
  await restoreAccessFromWorkspaceSnapshot(db, null);
  // Without a snapshot not even a transaction is opened.
  expect(db.statements).toEqual([]);

  // Staff are written before devices, so by the time this statement fails the user is already in
  // the transaction. Her absence afterwards proves the rollback.
  db.failStatement(/INTO device_settings/);
  await expect(restoreAccessFromWorkspaceSnapshot(db, snapshot)).rejects.toThrow();
  expect(await rowsOf(db, "users WHERE id = 'eva'")).toEqual([]);

  await restoreAccessFromWorkspaceSnapshot(db, snapshot);
  expect(await rowsOf(db, "users WHERE id = 'eva'")).toMatchObject([{ created_at: SEEDED_AT }]);
  // The device came with only its id and scope, so name and type are defaults.
  expect(await rowsOf(db, "device_settings WHERE id = 'tablet'")).toMatchObject([
    { name: "Tolmar", type: "terminal" },
  ]);
});
