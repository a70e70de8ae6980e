/*
 * Pins the table rules at the edges of their ranges: the number fields of both forms, the places
 * given to new tables, and the messages of a layout. Values just inside a limit stand beside
 * values just outside it, so a limit that moves by one fails a test.
 */
import { expect, test } from "vitest";
import {
  getNextTableLayout,
  validateAdminRoomForm,
  validateAdminTableForm,
  validateAdminTableLayout,
} from "./adminTableRules.ts";

test("the order of a zone and the seats of a table are read by their leading digits", () => {
  // One object serves both forms, as each check ignores the fields that belong to the other.
  const place = { branchId: "b", roomId: "r", name: "Patio", number: "1" };
  const orderFits = (sortOrder: string) => validateAdminRoomForm({ ...place, sortOrder, active: true }).valid;
  const seatsFit = (seats: string) =>
    validateAdminTableForm({ ...place, seats, status: "free", shape: "rect" }).valid;

  expect([" ", "0", "10000", "-1", "10001", "x"].filter(orderFits)).toEqual([" ", "0", "10000"]);
  expect(["1", "99", "12abc", "0", "100", ""].filter(seatsFit)).toEqual(["1", "99", "12abc"]);
});

test("new tables fill a grid of twenty and then share a last row", () => {
  // A count of -1 is taken as 0, 19 gets the last place of the grid, and 20 and 25 fall on the
  // shared row.
  const places = [-1, 3, 4, 19, 20, 25].map(getNextTableLayout).map(({ x, y }) => `${x},${y}`);
  expect(places).toEqual(["6,8", "78,8", "6,28", "78,88", "6,92", "30,92"]);
});

test("a layout is judged limit by limit", () => {
  expect(validateAdminTableLayout(getNextTableLayout(0)).valid).toBe(true);
  // The width of 50.5 draws both messages, since each of its two checks also asks for a whole
  // number.
  expect(validateAdminTableLayout({ x: -1, y: 0, width: 50.5, height: 1001, shape: "round" }).errors).toEqual(
    ["X debe estar entre 0 y 10000.", "Ancho mínimo 48.", "Ancho máximo 1000.", "Alto máximo 1000."],
  );
});
