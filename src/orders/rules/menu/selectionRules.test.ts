/*
 * Covers the limits that modifiers and combos share, and the unit counting and pricing that only
 * combos have. Modifier cases count selections, whereas combo cases count quantities, so a single
 * combo selection can break a maximum by itself.
 */
import { describe, expect, it } from "vitest";
import {
  type ComboSelection,
  calculateComboUnitPrice,
  comboSurcharge,
  resolveComboSelections,
} from "./comboRules.ts";
import { productRequiresConfiguration, validateModifierSelection } from "./modifierRules.ts";

/**
 * The id serves as the name too, which is why the expected messages quote the ids.
 */
function group(id: string, minSelected: number, maxSelected: number, active = true) {
  return { id, name: id, minSelected, maxSelected, active };
}

describe("modifiers", () => {
  it("reports the broken limits of active groups in group order", () => {
    // Salsa has 1 choice of at least 2, and Extras has 2 of at most 1. Retirado misses its minimum
    // but is inactive, and "Otro" matches no group, so neither gives a message.
    const groups = [group("Salsa", 2, 3), group("Retirado", 1, 1, false), group("Extras", 0, 1)];
    const selections = ["Extras", "Extras", "Salsa", "Otro"].map((groupId) => ({
      modifierId: "m",
      groupId,
      priceDelta: 0,
    }));

    expect(validateModifierSelection({ groups, selections })).toEqual({
      valid: false,
      errors: ["Selecciona al menos 2 opción en Salsa.", "Selecciona máximo 1 opciones en Extras."],
    });
  });

  it("requires configuration only for an active group with a minimum", () => {
    // Neither group forces a choice: "a" is active without a minimum, and "b" has a minimum but is
    // inactive.
    const modifierGroups = [group("a", 0, 1), group("b", 1, 1, false)];
    expect(productRequiresConfiguration({ modifierGroups })).toBe(false);
    expect(productRequiresConfiguration({ modifierGroups, comboGroups: [group("c", 1, 1)] })).toBe(true);
  });
});

describe("combos", () => {
  const option = { groupId: "Bebida", groupName: "Bebida", menuItemId: "item", active: true };
  // The beer's empty kitchen name and the water's missing price exercise the fallbacks, and the
  // inactive juice stands for an option that is no longer offered.
  const options = [
    { ...option, id: "beer", name: "Cerveza", kitchenName: "", extraPrice: 1500 },
    { ...option, id: "water", name: "Agua" },
    { ...option, id: "gone", name: "Jugo", active: false },
  ];
  const resolve = (...selections: ComboSelection[]) =>
    resolveComboSelections({ groups: [group("Bebida", 1, 3)], options, selections });

  it("counts and prices whole units", () => {
    // 2.7 is cut to 2 and -3 becomes 1, which makes 3 units, exactly the group's maximum. The
    // price is 9900 + 2 × 1500 + 1 × 0 = 12900.
    const { components } = resolve(
      { groupId: "Bebida", optionId: "beer", quantity: 2.7 },
      { groupId: "Bebida", optionId: "water", quantity: -3 },
    );

    expect(components).toMatchObject([
      { kitchenName: "Cerveza", quantity: 2, includedQuantity: 1 },
      { customerName: "Agua", quantity: 1, extraPrice: 0 },
    ]);
    expect(calculateComboUnitPrice({ basePrice: 9900, components })).toBe(12900);
  });

  // 6 dishes at 3 to a choice are 2 choices, so 2 × 1500 = 3000. A quantity of 1 gives 0 whole
  // choices and is raised to 1.
  it.each([
    ["two choices of three dishes", 6, 3000],
    ["a dish of a line from before its quantity was counted", 1, 1500],
  ])("adds a choice's price for %s", (_case, quantity, surcharge) => {
    expect(comboSurcharge({ extraPrice: 1500, includedQuantity: 3, quantity })).toBe(surcharge);
  });

  it("reports unavailable options once, ahead of the limits, and yields nothing", () => {
    // The beer exists but not in "Otro", and the juice is inactive: two dropped selections, one
    // message. The water remains, and its 4 units exceed the maximum of 3.
    const choice = resolve(
      { groupId: "Otro", optionId: "beer" },
      { groupId: "Bebida", optionId: "gone" },
      { groupId: "Bebida", optionId: "water", quantity: 4 },
    );

    expect(choice).toEqual({
      valid: false,
      errors: ["Una opción del combo ya no esta disponible.", "Selecciona máximo 3 opciones en Bebida."],
      components: [],
    });
  });
});
