/*
 * Checks that the parts of a split dish are added up: 1 and 2 cover the 3 that were shown, while 1
 * alone leaves 2 to report.
 */
import { expect, test } from "vitest";
import { describeMissingDishes } from "./missingDishes.ts";

test("a dish that a colleague sent in two parts lacks nothing", () => {
  const tacos = { id: "line", name: "Tacos", status: "draft", quantity: 3 } as const;
  const sent = { ...tacos, status: "sent", quantity: 1 } as const;
  expect(describeMissingDishes([tacos], [sent, { ...sent, id: "rest_line", quantity: 2 }])).toBeNull();
  expect(describeMissingDishes([tacos], [sent])).toContain("No se envió: 2 Tacos.");
});
