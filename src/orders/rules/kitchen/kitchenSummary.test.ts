/*
 * Pins down how dishes are totalled across tickets and how a line's extras are merged into one
 * text.
 */
import { expect, test } from "vitest";
import type { OrderLineStatus } from "#src/store/rules/orderVocabulary.ts";
import { buildKdsAllDaySummary, formatKdsLineExtras } from "./kitchenSummary.ts";

/**
 * Each line has the same plain name, so a "Ñoquis" row can only come from the fallback for a blank
 * kitchen name.
 */
function line(kitchenName: string, quantity: number, status: OrderLineStatus = "sent") {
  return { name: "Ñoquis", kitchenName, quantity, status };
}

test("the all-day count holds only what the kitchen still owes, by dish", () => {
  // Tacos get 1 + 1 from ticket a and 1.5 cut to 1 from ticket b: 3 units in 2 tickets. The
  // cancelled Pozole and the served ticket add nothing. Ñoquis and Pozole tie at 1, and Spanish
  // order puts Ñ before P.
  const summary = buildKdsAllDaySummary([
    { id: "a", status: "new", lines: [line("Tacos", 1), line("Tacos ", 1), line("Pozole", 1), line(" ", 1)] },
    { id: "b", status: "cooking", lines: [line("Tacos", 1.5, "ready"), line("Pozole", 4, "cancelled")] },
    { id: "c", status: "served", lines: [line("Tacos", 9)] },
  ]);
  expect(summary.map(({ name, quantity, ticketCount }) => [name, quantity, ticketCount])).toEqual([
    ["Tacos", 3, 2],
    ["Ñoquis", 1, 1],
    ["Pozole", 1, 1],
  ]);
});

test("extras are written once each, with a count when repeated", () => {
  const modifiers = ["Queso", " ", "Sin cebolla", "Queso "].map((name) => ({ name }));
  const parts = [
    { groupName: "Tacos", kitchenName: "Pastor", quantity: 3 },
    { groupName: "Bebida", kitchenName: "Horchata", quantity: 1 },
  ];
  expect(formatKdsLineExtras(modifiers, parts)).toBe(
    "Queso ×2 · Sin cebolla · Tacos: 3 x Pastor · Bebida: Horchata",
  );
});
