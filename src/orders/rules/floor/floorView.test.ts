/*
 * Checks how one room of the floor is picked, counted, filtered and sorted, and when a table's
 * elapsed time changes color.
 */
import { expect, it } from "vitest";
import { TEST_SCOPE, testTable } from "#dev/testing/testRestaurant.ts";
import { elapsedColor, viewRoom } from "./floorView.ts";
import { buildTableLayout } from "./tableLayout.ts";

it("shows one room's tables in natural order, and counts them whatever the filter", () => {
  const layout = buildTableLayout({
    rooms: [
      { id: "room_patio", ...TEST_SCOPE, name: "Patio", sortOrder: 2 },
      { id: "room_salon", ...TEST_SCOPE, name: "Salón", sortOrder: 1 },
    ],
    tables: [
      testTable("10"),
      testTable("2"),
      testTable("1", { status: "reserved" }),
      testTable("P1", { roomId: "room_patio" }),
    ],
    activeOrders: [],
    now: "2026-03-10T18:00:00.000Z",
  });

  // The unknown id falls back to the first room, which is Salón by sortOrder although Patio is
  // given first. All 3 tables are counted while the filter lists 2.
  expect(viewRoom(layout, "room_deleted", "free")).toMatchObject({
    roomId: "room_salon",
    counts: { all: 3, free: 2, reserved: 1 },
    tables: [{ number: "2" }, { number: "10" }],
  });
  // Patio's only table is free, so the list is empty but the count stays 1.
  expect(viewRoom(layout, "room_patio", "reserved")).toMatchObject({ counts: { all: 1 }, tables: [] });
});

it("warns of a table only after a full hour, and again after an hour and a half", () => {
  // Both limits are exclusive: 60 and 90 keep the milder color, 61 and 91 change it.
  expect([null, 60, 61, 90, 91].map(elapsedColor)).toEqual(["ink3", "ink3", "warning", "warning", "danger"]);
});
