/*
 * Checks the forms for articles and manual movements, the rule for saving while the unit catalogue
 * fails to load, and the search and labels of the unit picker. The article cases start from one
 * valid form and change it, so an error points to the changed field.
 */
import { expect, test } from "vitest";
import { canSaveInventoryItemWithUnitCatalog } from "./adminInventoryRules.ts";
import {
  emptyItemForm,
  itemFormToInput,
  validateAdminInventoryItemForm,
  validateItemEdit,
  zeroedItemForm,
} from "./articleForm.ts";
import {
  describeOutcome,
  movementFormToInput,
  newMovementForm,
  validateAdminInventoryMovementForm,
} from "./movementForm.ts";
import { groupUnits, unitPickerLabel } from "./unitCatalog.ts";

/**
 * The figures come as "0", so the name is the only thing added to make it valid; its spaces are
 * there for the trimming test.
 */
const FLOUR = { ...zeroedItemForm("branch_a", "kg"), name: " Harina " };

test.each([
  [{ name: "x".repeat(161) }, { name: "El nombre admite hasta 160 caracteres." }],
  [{ yieldFactor: "1,5" }, { yieldFactor: "El rendimiento debe ser mayor que cero." }],
  [{ yieldFactor: "100000.5" }, { yieldFactor: "El rendimiento es demasiado grande. Revisa las unidades." }],
  [{ purchaseUnitCode: " kg" }, { purchaseUnitCode: "Es la misma unidad de uso: dejala vacia." }],
  [{ stockQuantity: "-2" }, { stockQuantity: "Captura una existencia valida." }],
])("an article with %o is refused", (changes, errors) => {
  // Compares the whole set of errors, so a change that also upset another field would fail the
  // case.
  expect(validateAdminInventoryItemForm({ ...FLOUR, ...changes }).errors).toEqual(errors);
});

test("a blank article names every missing field, and an edit overlooks the stock", () => {
  const { errors } = validateAdminInventoryItemForm(emptyItemForm("", ""));
  // The keys are expected in the order in which the validator lists its checks. The yield and the
  // purchase unit are missing because both may be left empty.
  expect(Object.keys(errors)).toEqual([
    "branchId",
    "name",
    "unitCode",
    "defaultCost",
    "stockQuantity",
    "minStockQuantity",
  ]);
  // The same "-2" is refused for a new article in the cases above.
  expect(validateItemEdit({ ...FLOUR, stockQuantity: "-2" }).valid).toBe(true);
});

test("an article is sent trimmed, with defaults for what was left empty", () => {
  // "12,5" is a cost with a decimal comma and gives 1250 cents. `toMatchObject` looks only at the
  // fields named here.
  expect(itemFormToInput({ ...FLOUR, defaultCost: "12,5" })).toMatchObject({
    name: "Harina",
    purchase_unit_code: null,
    yieldFactor: 1,
    defaultCostCents: 1250,
    stockQuantity: 0,
  });
});

test("without the unit catalogue only an unchanged unit can be saved", () => {
  const saves = (savedUnit: string | null) =>
    canSaveInventoryItemWithUnitCatalog("Sin red.", savedUnit, "kg");
  // "kg" is the chosen unit in all three; null stands for an article with no saved unit, which has
  // nothing to match it.
  expect([saves("kg"), saves("g"), saves(null)]).toEqual([true, false, false]);
});

test.each([
  ["waste", "2", "La merma debe ser una cantidad negativa."],
  ["adjustment", "0", "Captura una cantidad distinta de cero."],
  ["adjustment", "2", undefined],
  ["adjustment", "-2", undefined],
] as const)("%s of %s", (type, quantityDelta, message) => {
  const form = { ...newMovementForm(type), ingredientId: "flour", quantityDelta };
  // `toEqual` treats an undefined property as absent, so the cases without a message also prove
  // that there are no errors.
  expect(validateAdminInventoryMovementForm(form).errors).toEqual({ quantityDelta: message });
  // An undefined `reason` would vanish in JSON, so this proves only that a blank one isn't sent as
  // text. It runs for valid forms alone.
  if (!message) expect(JSON.stringify(movementFormToInput(form))).not.toContain("reason");
});

test("a movement tells what it leaves, so that a count isn't typed for the difference", () => {
  const limes = { stockQuantity: 11, unit_code: "kg" };
  // 11 + 9 leaves 20 and 11 - 0.5 leaves 10.5. "1,500" could mean thousands, so it gets the same
  // prompt as an empty field instead of a result.
  expect(["", "9", "-0,5", "1,500"].map((typed) => describeOutcome(typed, limes))).toEqual([
    "Hay 11 kg. Captura la diferencia.",
    "Hay 11 kg, quedarán 20.",
    "Hay 11 kg, quedarán 10.5.",
    "Hay 11 kg. Captura la diferencia.",
  ]);
});

test("units are searched by name or code and grouped by dimension", () => {
  const unit = (code: string, label: string, dimension: string) => ({
    code,
    label,
    dimension,
    factorToBase: 1,
    baseCode: code,
  });
  // Given with the length first and the mass last, so the expected titles show that the groups
  // have an order of their own.
  const units = [
    unit("m", "Metro", "length"),
    unit("pcs", "Pieza", "count_atomic"),
    unit("kg", "Kilogramo", "mass"),
  ];
  const titles = (search: string) => groupUnits(units, search).map(({ title }) => title);
  // " KILO " finds the label "Kilogramo" despite its spaces and capitals, while "pcs" can match
  // only by code, as its label is "Pieza". A group left without units disappears.
  expect([titles(""), titles(" KILO "), titles("pcs"), titles("litro")]).toEqual([
    ["PESO", "PIEZAS", "OTRAS"],
    ["PESO"],
    ["PIEZAS"],
    [],
  ]);
  // A code that isn't in the catalogue, such as "lata", is shown as it is, and a blank one gives
  // an empty label.
  expect([" kg ", "lata", " "].map((code) => unitPickerLabel(units, code))).toEqual([
    "Kilogramo",
    "lata",
    "",
  ]);
});
