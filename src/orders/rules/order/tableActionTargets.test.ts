/*
 * Checks which tables and waiters the picker offers for each action, and whether a waiter may
 * choose them alone. All cases start from Diego's bill at table 1. The rows are compared by their
 * accessibility labels, which join the visible texts in one string.
 */
import { expect, test } from "vitest";
import type { TableActionKind } from "./tableActionCopy.ts";
import type { TableActionOptions } from "./tableActionRules.ts";
import { authorizationOfTableAction, buildTableActionSections } from "./tableActionTargets.ts";

const table = (number: string, room: string) => ({
  id: number,
  number,
  seats: 4,
  roomId: room,
  roomName: room,
});

/**
 * The opener's id doubles as the display name, so a null opener yields "Sin mesero". The total is
 * in cents: 12,550 reads as $125.50.
 */
const occupied = (number: string, openedByUserId: string | null) => ({
  ...table(number, "Salón"),
  orderId: `order_${number}`,
  status: "sent" as const,
  total: 12_550,
  openedByUserId,
  openedByDisplayName: openedByUserId,
});

const options: TableActionOptions = {
  waiters: [
    { id: "Diego", displayName: "Diego", role: "server" },
    { id: "Marisol", displayName: "Marisol", role: "manager" },
  ],
  freeTables: [table("5", "Salón"), table("6", "Salón"), table("T1", "Terraza")],
  occupiedTables: [occupied("1", "Diego"), occupied("2", "Diego"), occupied("3", null)],
};

const order = { id: "order_1", opened_by_user_id: "Diego" };

const sectionsOf = (kind: TableActionKind) => buildTableActionSections(kind, options, order);

// Free tables lie in two rooms and get titles. The occupied ones share a room, so their title is
// undefined, as it is for waiters.
test.each([
  [
    "move",
    [
      ["Salón", "Mesa 5, 4 personas", "Mesa 6, 4 personas"],
      ["Terraza", "Mesa T1, 4 personas"],
    ],
  ],
  ["merge", [[undefined, "Mesa 2, Diego, $125.50", "Mesa 3, Sin mesero, $125.50"]]],
  ["transfer", [[undefined, "Marisol, Gerente"]]],
] as const)("a %s offers all but the bill's own table and waiter, by room", (kind, expected) => {
  const listed = sectionsOf(kind).map(({ title, rows }) => [
    title,
    ...rows.map((row) => row.accessibilityLabel),
  ]);
  expect(listed).toEqual(expected);
});

test("a waiter merges alone only into a bill of his own", () => {
  const diego = { role: "server", userId: "Diego" } as const;
  const verdicts = sectionsOf("merge")[0]?.rows.map((row) =>
    authorizationOfTableAction("merge", diego, order, row),
  );
  // In list order: table 2 is Diego's own, table 3 has no opener and so needs the PIN.
  expect(verdicts).toEqual(["allowed", "requires_manager_pin"]);
});
