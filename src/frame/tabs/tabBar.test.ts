/*
 * Pins the rules that the tab bar is built on: which hubs a role sees, where each leads, which
 * orders it can start and which initials it shows. It calls plain functions and renders nothing.
 */
import { expect, test } from "vitest";
import {
  getHubDefinition,
  getHubEntryTabForRole,
  getHubForTab,
  getVisibleHubsForRole,
} from "#src/identity/screens/hubs/hubs.ts";
import { getNewOrderOptionsForRole, routeForNewOrder } from "#src/orders/screens/service/newOrder.ts";
import { initialsOf } from "#src/ui/display/Avatar.tsx";

// Each row holds a role, its entry tabs in bar order and its order actions. Joining them into one
// string checks order and number together.
test.each([
  ["owner", "home tables kds more", "dine-in takeout delivery"],
  ["admin", "home tables kds more", "dine-in takeout delivery"],
  ["manager", "home tables kds more", "dine-in takeout delivery"],
  ["cashier", "tables more", "takeout delivery"],
  ["server", "tables more", "dine-in"],
  ["kitchen", "kds more", ""],
  ["kitchen_manager", "kds more", ""],
  ["reportViewer", "reports more", ""],
] as const)("the bar of a %s opens %s and starts '%s'", (role, entryTabs, orders) => {
  expect(
    getVisibleHubsForRole(role)
      .map(({ id }) => getHubEntryTabForRole(role, id))
      .join(" "),
  ).toBe(entryTabs);
  expect(
    getNewOrderOptionsForRole(role)
      .map(({ action }) => action)
      .join(" "),
  ).toBe(orders);
});

test("an order to go asks the orders tab for its sheet", () => {
  // Dining in needs only a path, while delivery carries a parameter. Its value is checked for
  // digits alone, so the test doesn't depend on the exact number.
  expect(routeForNewOrder("dine-in")).toBe("/(tabs)/tables");
  expect(routeForNewOrder("delivery")).toEqual({
    pathname: "/(tabs)/pedidos",
    params: { deliveryIntent: expect.stringMatching(/^\d+$/) },
  });
});

test("an unknown tab belongs to Más, and an unknown hub is an error", () => {
  // The same name is accepted as a tab and refused as a hub.
  expect(getHubForTab("caja")).toBe("mas");
  expect(() => getHubDefinition("caja")).toThrow("Hub desconocido: caja");
});

test("the account button shows up to two initials", () => {
  // The double space adds no empty initial, the third name is dropped, and a blank name falls back
  // to "T".
  expect(["ana  maria lopez", "ángel", " "].map(initialsOf)).toEqual(["AM", "Á", "T"]);
});
