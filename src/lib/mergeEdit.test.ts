import { expect, test } from "vitest";
import { mergeEdit } from "./mergeEdit.ts";

test("an edit changes what its user touched, and leaves to the record what others changed meanwhile", () => {
  const shown = { price: "50", name: "Taco", sizes: ["chico"], kitchen: { logo: true, copies: 2, beep: 1 } };
  const edited = { ...shown, name: "Taco dorado", kitchen: { copies: 3, beep: 1 } };
  const current = { price: "65", name: "Tacos", sizes: [], kitchen: { logo: true, copies: 2, beep: 4 } };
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
