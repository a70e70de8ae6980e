/*
 * Pins how rows are reordered within a branch, which categories and products are offered, what the
 * catalog filter sends, and how a product's cost is summed up in badges. Several cases turn on
 * rows of different branches lying mixed in one list.
 */
import { expect, it } from "vitest";
import { categoriesForSelection, comboCandidates, orderAfterMove } from "./branchLists.ts";
import { catalogListParams, filterForProductView, INITIAL_CATALOG_FILTER } from "./catalogFilter.ts";
import { costBadges } from "./costBadges.ts";

/** The letter of an id is its branch. */
const row = (id: string) => ({ id, branchId: id.charAt(0) });
/**
 * The branches are interleaved on purpose: b1 and b2 are neighbours in their branch but not in
 * this list.
 */
const ROWS = ["a1", "b1", "a2", "a3", "b2"].map(row);

// Null means that nothing moves, either because the row is already first or last in its branch or
// because, like "a9", it is not in the list.
it.each([
  ["a2", -1, ["a2", "a1", "a3"]],
  ["b1", 1, ["b2", "b1"]],
  ["b1", -1, null],
  ["a3", 1, null],
  ["a9", 1, null],
] as const)("moving %s by %i stays among its branch's rows", (id, step, order) => {
  expect(orderAfterMove(ROWS, row(id), step)).toEqual(order);
});

it("offers categories and combo products of one branch only", () => {
  const categories = ["aTacos", "bTacos"].map(row);
  expect(categoriesForSelection(["a1", "a3"], ROWS, categories)).toEqual([row("aTacos")]);
  // Products of two branches share no category, so none is offered.
  expect(categoriesForSelection(["a1", "b1"], ROWS, categories)).toEqual([]);
  expect(comboCandidates(ROWS, row("a2"))).toEqual(["a1", "a3"].map(row));
});

it("the product view keeps a branch that exists, and is the only one to send it", () => {
  const branches = [{ id: "a" }, { id: "b" }];
  const filter = { ...INITIAL_CATALOG_FILTER, branchId: "a", categoryId: "tacos", search: "pa" };
  // A filter whose branch is not among the branches.
  const lost = { ...filter, branchId: "closed" };

  expect(filterForProductView(filter, branches, "b")).toEqual(filter);
  // The category goes with the lost branch, while the search text stays.
  expect(filterForProductView(lost, branches, "b")).toEqual({ ...filter, branchId: "b", categoryId: "" });
  // When the preferred branch does not exist either, the first one is taken.
  expect(filterForProductView(lost, branches, "closed").branchId).toBe("a");
  expect(catalogListParams("categories", filter)).toEqual({
    ...filter,
    branchId: undefined,
    pageSize: 50,
    sort: "updatedAt",
  });
});

// Margins are in hundredths of a percent and rounded: -1250 is -12.5% and shows as -13%, while -20
// shows as 0% without a minus sign. Only one warning appears at a time: a low margin goes before
// missing costs, and missing costs before a changed cost.
it.each([
  [
    { unitCost: 3249.5, marginBps: null, missingCostCount: 2, costChanged: true },
    "Costo $32.50, Sin precio, Costo incompleto (warning)",
  ],
  [
    { marginBps: -1250, belowMarginThreshold: true, missingCostCount: 1 },
    "Costo $0.00, -13% margen (danger), Margen bajo (danger)",
  ],
  [{ marginBps: -20, costChanged: true }, "Costo $0.00, 0% margen, El costo cambió (warning)"],
  [{ unitCost: 250075, marginBps: 6650 }, "Costo $2,500.75, 67% margen"],
])("the badges of %j", (cost, text) => {
  // The case is spread last, so it overrides these defaults.
  const badges = costBadges({
    unitCost: 0,
    missingCostCount: 0,
    belowMarginThreshold: false,
    costChanged: false,
    ...cost,
  });
  expect(
    badges.map(({ label, tone }) => (tone === "neutral" ? label : `${label} (${tone})`)).join(", "),
  ).toBe(text);
});
