/*
 * Runs the picker's rules on one small made-up product: toggling picks, pricing them, turning them
 * into choices for the order, and dropping what is no longer on sale. The product has two modifier
 * groups and one combo group, and some tests replace its groups to reach a special case. Prices
 * and choices are checked on the same picks, since both must skip the same options.
 */
import { expect, test } from "vitest";
import type { ProductProfile } from "#src/catalog/rules/profiles/productProfile.ts";
import {
  comboDishes,
  NO_PICKS,
  picksOnSale,
  priceOfPicks,
  requireItemChoices,
  togglePick,
} from "./itemPicks.ts";

/**
 * An option named "agotado" is inactive, which is how the tests stand for a dish that ran out.
 * Each group takes at most two picks unless a test overrides it.
 */
function group(id: string, minSelected: number, options: Record<string, number>) {
  const priced = Object.entries(options).map(([name, price]) => ({
    id: name,
    groupId: id,
    name,
    priceDelta: price,
    extraPrice: price,
    active: name !== "agotado",
  }));
  return { id, name: id, minSelected, maxSelected: 2, active: true, options: priced };
}

const profile = {
  item: { price: 9500 },
  modifierGroups: [
    group("Carne", 1, { pastor: 0, bistec: 1500, agotado: 900 }),
    group("Salsa", 1, { verde: 0 }),
  ],
  comboGroups: [group("Bebida", 1, { cerveza: 2000 })],
} as unknown as ProductProfile;

/**
 * Salsa stands before Carne here, yet the expected ids start with Carne: groups follow the
 * profile's order, and the options within a group follow the order of picking.
 */
const modifiers = { Salsa: ["verde"], Carne: ["bistec", "agotado", "pastor"] };

test.each([
  ["replaces the pick of a single choice", 1, ["a"], "b", ["b"]],
  ["empties a single choice", 1, ["a"], "a", []],
  ["appends while there is room", 3, ["b", "a"], "c", ["b", "a", "c"]],
  ["ignores a pick beyond the maximum", 2, ["a", "b"], "c", ["a", "b"]],
])("picking %s", (_, maxSelected, before, pressed, after) => {
  const picks = togglePick({ other: ["x"], group: before }, { id: "group", maxSelected }, pressed);
  expect(picks).toEqual({ other: ["x"], group: after });
});

test("price and choices come from the options on offer, group by group", () => {
  const picks = { modifiers, combo: { Bebida: ["cerveza"] } };
  // 9500 + 1500 for bistec + 0 for pastor + 0 for verde + 2000 for cerveza = 13,000. The 900 of
  // the inactive option is left out.
  expect(priceOfPicks(profile, picks)).toBe(13_000);
  expect(requireItemChoices(profile, picks)).toEqual({
    modifierIds: ["bistec", "pastor", "verde"],
    comboSelections: [{ groupId: "Bebida", optionId: "cerveza", quantity: 1 }],
  });
});

test("a combo's first kind fills up what too few kinds on sale leave open", () => {
  const drinks = group("Bebida", 3, { cerveza: 2000, agua: 0 });
  const comboGroups = [{ ...drinks, maxSelected: 3 }] as unknown as ProductProfile["comboGroups"];
  const combo = { ...profile, modifierGroups: [], comboGroups };
  const soldWith = (...Bebida: string[]) => {
    const picks = { modifiers: {}, combo: { Bebida } };
    const units = requireItemChoices(combo, picks).comboSelections;
    return [priceOfPicks(combo, picks), ...units.map(({ quantity }) => quantity)];
  };
  // Two kinds on sale cannot fill a minimum of three, so the first pick takes 3 - 1 + 1 = 3 units:
  // 9500 + 3 × 2000 = 15,500.
  expect(soldWith("cerveza")).toEqual([15_500, 3]);
  // Being first, agua takes 3 - 2 + 1 = 2 units at no charge and cerveza a single one, hence 9500
  // + 2000.
  expect(soldWith("agua", "cerveza")).toEqual([11_500, 2, 1]);
  expect(() => soldWith()).toThrow("Selecciona al menos 3 opción en Bebida.");

  const bucket = { id: "cerveza", includedQuantity: 4 };
  // An option that is not picked counts as one unit, so it shows 1 × 4 dishes; as the first pick
  // it shows 3 × 4.
  expect(comboDishes(drinks, [], bucket)).toBe(4);
  expect(comboDishes(drinks, ["cerveza"], bucket)).toBe(12);
});

test("a pick that has run out makes room for another", () => {
  const full = { modifiers: { ...modifiers, Carne: ["agotado", "pastor"] }, combo: { Bebida: ["agotado"] } };
  const left = picksOnSale(profile, full);
  expect(left.combo).toEqual({ Bebida: [] });
  // With the inactive pick still counted, Carne would be full at two and the press would be
  // ignored.
  expect(togglePick(left.modifiers, { id: "Carne", maxSelected: 2 }, "bistec")).toEqual({
    Carne: ["pastor", "bistec"],
    Salsa: ["verde"],
  });
});

test("missing modifiers are reported together, and the combo only after them", () => {
  // An Error object makes toThrow compare the whole message, so this also proves that Bebida is
  // not mentioned. A plain string would match any part of it.
  expect(() => requireItemChoices(profile, NO_PICKS)).toThrow(
    new Error("Selecciona al menos 1 opción en Carne.\nSelecciona al menos 1 opción en Salsa."),
  );
  expect(() => requireItemChoices(profile, { modifiers, combo: {} })).toThrow("opción en Bebida.");
});
