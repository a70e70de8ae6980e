/*
 * Follows a dish whose station is changed on the server while a till stays signed in, and checks
 * which kitchen card and which printer its orders reach. openTill pairs a till first and adds the
 * new area afterwards, so the till's copy predates both that area and a later putDish. The table
 * of cases sells the dish before and after a migration run and expects the same destination both
 * times. The last test turns this round: a waiter device that knows the new area sends to a
 * display that doesn't.
 */
import { expect, test } from "vitest";
import { DEMO, DEMO_STAFF, demoId, demoRow } from "#dev/demo/demoRestaurant.ts";
import { requireById } from "#dev/server/http/errors.ts";
import type { Product } from "#dev/server/organization/organization.ts";
import { pairDevice, type SyncedDevice, settle, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { rowsOf, sendOrder } from "#dev/testing/testOrders.ts";
import { loadKdsTickets } from "#src/orders/data/kitchen/kdsQueries.ts";
import { updateKitchenTicketStatus } from "#src/orders/data/kitchen/kitchenTickets.ts";
import { migrateLocalDatabase } from "#src/store/migration/migrate.ts";
import { invalidateLocalMigrationCache } from "#src/store/migration/migrationCache.ts";

const PLACEMENT = { tableId: demoId("table", "1"), openedByUserId: DEMO_STAFF.server.id };
const TACOS = demoId("item", "Tacos al pastor");
const DISH = "item_dish";
const GRILL = { ...demoRow("area", "Parrilla", DEMO.branchId), name: "Parrilla" };

const IN_KITCHEN = { station: "kitchen", preparationAreaId: demoId("area", "Cocina") };
const IN_BAR = { station: "bar", preparationAreaId: demoId("area", "Barra") };
const ON_GRILL = { station: "kitchen", preparationAreaId: GRILL.id };
const NOT_PREPARED = { station: "cashier", preparationAreaId: null };

/** A till that signed in while the dish was as in `before`, and before the grill was made. */
async function openTill(before: Partial<Product> | null) {
  const server = await startDemoServer();
  function putDish(preparation: Partial<Product>): void {
    server.edit(DEMO.organizationId, (organization) => {
      const dish = { ...requireById(organization.menuItems, TACOS, TACOS), id: DISH, name: "Costilla" };
      // The old copy is taken out first, so a second call changes the dish instead of adding a
      // twin. With station "cashier" requiresPreparation becomes false, with "kitchen" or "bar"
      // true.
      organization.menuItems = [
        ...organization.menuItems.filter(({ id }) => id !== DISH),
        { ...dish, ...preparation, requiresPreparation: preparation.station !== "cashier" },
      ];
    });
  }
  if (before) putDish(before);
  const till = await pairDevice(server, "device_a");
  // The area has to come after the pairing. Were it added before, the till would receive it at
  // sign-in and no case would meet an unknown station.
  server.edit(DEMO.organizationId, ({ preparationAreas }) => {
    preparationAreas.push({ ...GRILL, station: "kitchen", sortOrder: 9, active: true });
  });
  return { server, till, putDish };
}

/**
 * Gives one text per card, such as "Cocina: Tacos al pastor"; several lines in a card would be
 * joined by commas. Sorting makes the result independent of the order in which tickets load.
 */
async function cardsOf({ db }: SyncedDevice) {
  const tickets = await loadKdsTickets(db);
  return tickets
    .map((ticket) => `${ticket.preparationAreaName}: ${ticket.lines.map(({ name }) => name)}`)
    .sort();
}

// The last column names the areas whose card and printer are expected. A dish moved to the unknown
// grill falls back to "Cocina", but one that was at the bar stays at "Barra". An empty list means
// neither card nor print job.
test.for([
  ["moved to a station", NOT_PREPARED, IN_KITCHEN, ["Cocina"]],
  ["moved from the till to a new station", NOT_PREPARED, ON_GRILL, ["Cocina"]],
  ["moved from the bar to a new station", IN_BAR, ON_GRILL, ["Barra"]],
  ["made on a new station", null, ON_GRILL, ["Cocina"]],
  ["whose station became a bar", IN_KITCHEN, { ...IN_KITCHEN, station: "bar" }, ["Cocina"]],
  ["moved to the till", IN_KITCHEN, NOT_PREPARED, []],
  ["made for the till", null, NOT_PREPARED, []],
] as const)(
  "a product %s goes where it should from a till that stays signed in",
  async ([, before, after, areas]) => {
    const { till, putDish } = await openTill(before);
    putDish(after);
    await till.sync();
    await sendOrder(till.db, PLACEMENT, DISH);
    // As a restart does.
    invalidateLocalMigrationCache();
    await migrateLocalDatabase(till.db);
    // Another table gives the second sale a bill and a card of its own, so each expected area
    // appears twice.
    await sendOrder(till.db, { ...PLACEMENT, tableId: demoId("table", "2") }, DISH);

    const twice = [...areas, ...areas];
    expect(await cardsOf(till)).toEqual(twice.map((area) => `${area}: Costilla`));
    // toMatchObject also compares the length of arrays, so for the dishes of the till this proves
    // that nothing was queued for printing.
    expect(await rowsOf(till.db, "print_jobs")).toMatchObject(
      twice.map((area) => ({ printer_id: demoId("printer", area) })),
    );
  },
);

test("a new station's dish has a card of its own on a display that doesn't know the station", async () => {
  const { till: display, server, putDish } = await openTill(null);
  putDish(ON_GRILL);
  // The waiter pairs after both edits and so knows the grill, while the display paired before
  // them.
  const waiter = await pairDevice(server, "device_b");
  await sendOrder(waiter.db, PLACEMENT, TACOS, DISH);
  await settle(waiter, display);
  // The display has no such area in its own copy, so the name "Parrilla" must reach it with the
  // ticket.
  expect(await cardsOf(display)).toEqual(["Cocina: Tacos al pastor", "Parrilla: Costilla"]);

  const tickets = await loadKdsTickets(display.db);
  const tacos = tickets.find((ticket) => ticket.preparationAreaName === "Cocina");
  await updateKitchenTicketStatus(display.db, tacos?.id ?? "", "served");
  await settle(display, waiter);
  for (const device of [display, waiter]) expect(await cardsOf(device)).toEqual(["Parrilla: Costilla"]);

  // Signing in again brings the area. The dish sold on the display itself then goes to the grill,
  // beside the first card, which is still open.
  await display.signIn();
  await settle(display);
  await sendOrder(display.db, { ...PLACEMENT, tableId: demoId("table", "2") }, DISH);
  expect(await cardsOf(display)).toEqual(["Parrilla: Costilla", "Parrilla: Costilla"]);
});
