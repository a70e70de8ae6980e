/*
 * Follows a new printer's form from its defaults to the input that is sent. The first test also
 * passes the form's values to the real routing function, so that the defaults and the routing
 * rules are checked against each other.
 */
import { expect, it } from "vitest";
import type { WorkspacePreparationArea } from "#src/store/rules/workspace.ts";
import { newPrinterForm, pickedPrinterChanges, placeInBranch, printerFormToInput } from "./newPrinterForm.ts";
import { selectPrinterForPrintJob } from "./printerRules.ts";

function area(
  id: string,
  branchId: string,
  station: "kitchen" | "bar",
  active = true,
): WorkspacePreparationArea {
  return { id, organizationId: "org", branchId, name: id, station, sortOrder: 0, active };
}

/**
 * The first area of "centro" is inactive, so "barra", a bar, has to be the one that a new form
 * takes.
 */
const AREAS = [
  area("closed", "centro", "kitchen", false),
  area("barra", "centro", "bar"),
  area("cocina", "roma", "kitchen"),
];
const FRESH = newPrinterForm(AREAS, "centro", true);

it("a printer left on the branch's first area gets that area's tickets, also when it is a bar", () => {
  // A fresh form has a blank address, which routing refuses, so one is filled in.
  const printer = { ...FRESH, preparationAreaId: FRESH.preparationAreaId ?? null, address: "10.0.0.5" };
  const barTicket = {
    branchId: "centro",
    type: "kitchen_ticket",
    station: "bar",
    preparationAreaId: "barra",
  };
  expect(selectPrinterForPrintJob([printer], barTicket)).toBe(printer);
});

// In turn: an area brings its own station, the cashier keeps its station although the branch has
// an area, and a branch without areas leaves the station as it was.
it.each([
  ["roma", "bar", { station: "kitchen", preparationAreaId: "cocina" }],
  ["centro", "cashier", { station: "cashier" }],
  ["empty", "bar", { station: "bar", preparationAreaId: null }],
] as const)("moves to the branch %s from the station %s", (branchId, station, expected) => {
  expect(placeInBranch(AREAS, branchId, station)).toMatchObject({ branchId, ...expected });
});

it("a picked printer names a form that has no name yet", () => {
  expect(pickedPrinterChanges(FRESH, "POS80", "Caja USB")).toEqual({ address: "POS80", name: "Caja USB" });
  expect(pickedPrinterChanges({ ...FRESH, name: "Mía" }, "POS80", "Caja USB")).toEqual({ address: "POS80" });
});

it("the cashier's printer is sent without an area, and a LAN address with its port", () => {
  // `FRESH` still holds the area "barra", so it is the cashier station that keeps the area out of
  // the input.
  const input = printerFormToInput({ ...FRESH, name: " Caja ", station: "cashier", address: " 10.0.0.5 " });
  expect(input).toMatchObject({ name: "Caja", address: "10.0.0.5:9100" });
  expect(input).not.toHaveProperty("preparationAreaId");
});
