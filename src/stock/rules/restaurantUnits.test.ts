/*
 * Checks how typed text is matched to a unit, and that the unit table is unambiguous.
 */
import { expect, test } from "vitest";
import {
  getRestaurantUnitLabel,
  isRestaurantUnit,
  normalizeRestaurantUnit,
  RESTAURANT_UNIT_OPTIONS,
} from "./restaurantUnits.ts";

test("a unit is recognised whatever its case, accents or points", () => {
  const typed = [" Kg. ", "PZA", "Ración", "L", "tbsp", "kilos", ""];
  expect(typed.map(normalizeRestaurantUnit)).toEqual(["kg", "pz", "porcion", "lt", "cda", null, null]);
  // Only the exact stored id passes; "Kg" and "kilo" name the unit but aren't its id.
  expect(["kg", "Kg", "kilo", " kg"].filter(isRestaurantUnit)).toEqual(["kg"]);
  expect(["kilo", "caja grande"].map(getRestaurantUnitLabel)).toEqual(["kg - Kilogramo", "caja grande"]);
});

test("no name belongs to two units", () => {
  // A repeated name would overwrite the earlier unit in the lookup map without any error.
  const names = RESTAURANT_UNIT_OPTIONS.flatMap((unit) => [unit.id, ...unit.aliases]);
  expect(new Set(names).size).toBe(names.length);
});
