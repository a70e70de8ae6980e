/*
 * Exercises the three-way merge of what a form showed, what its user left and what the record
 * holds now.
 */
import { expect, test } from "vitest";
import { mergeEdit, mergeRows } from "./mergeEdit.ts";

test("an edit changes what its user touched, and leaves to the record what others changed meanwhile", () => {
  const shown = { price: "50", name: "Taco", sizes: ["chico"], kitchen: { logo: true, copies: 2, beep: 1 } };
  const edited = { ...shown, name: "Taco dorado", kitchen: { copies: 3, beep: 1 } };
  const current = { price: "65", name: "Tacos", sizes: [], kitchen: { logo: true, copies: 2, beep: 4 } };
  // The untouched price takes 65, while the edited name beats "Tacos". `kitchen` merges member by
  // member: the dropped `logo` goes, copies become 3, and beep keeps the newer 4.
  expect(mergeEdit<object>(shown, edited, current)).toEqual({
    price: "65",
    name: "Taco dorado",
    sizes: [],
    kitchen: { copies: 3, beep: 4 },
  });
  expect(mergeEdit<object>({}, { receipt: { qr: true } }, { receipt: { logo: true } })).toEqual({
    receipt: { qr: true, logo: true },
  });
});

test("an edited list keeps the rows that others added, and lets go of those that they removed", () => {
  const row = (name: string, quantity = 1) => ({ name, quantity });
  const shown = [row("masa"), row("carne"), row("salsa"), row("piña")];
  const edited = [row("masa", 2), row("salsa"), row("piña"), row("limón")];
  const current = [row("masa"), row("carne", 5), row("piña", 3), row("cilantro")];
  // The edit removed carne, so its newer quantity doesn't save it. Surviving rows keep the current
  // order, and limón, new in the edit, comes last.
  expect(mergeRows(({ name }) => name, { shown, edited, current })).toEqual([
    row("masa", 2),
    row("piña", 3),
    row("cilantro"),
    row("limón"),
  ]);
});
