/*
 * Checks the printer rules together with the form and paper rules that build on them: which
 * printer gets a job, which LAN addresses are accepted and how they are stored, what the form
 * reports and offers, and how columns fit the paper. Most cases are tables of input and expected
 * result, so a new rule usually needs just another row.
 */
import { describe, expect, it } from "vitest";
import { TEST_SCOPE, testArea, testPrinter } from "#dev/testing/testRestaurant.ts";
import {
  findPrinterPaperProfile,
  resolvePrinterColumns,
  resolveReceiptLayout,
} from "#src/store/rules/paperProfiles.ts";
import {
  PRINTER_CASHIER_STATION_OPTION,
  printerConnectionOptions,
  resolvePrinterStationSelection,
  validatePrinterForm,
} from "./printerForm.ts";
import { normalizePrinterAddress, parseLanPrinterAddress, selectPrinterForPrintJob } from "./printerRules.ts";

describe("routing", () => {
  // The order matters. The first two stand before "till" and would be chosen for a receipt if the
  // branch or the address, with its port 0, went unchecked. The last two share one area, so only
  // the preference for a bar's own printer can pick the second of them.
  const printers = [
    testPrinter("elsewhere", { branchId: "branch_norte" }),
    testPrinter("unreachable", { address: "caja:0" }),
    testPrinter("till", { connection: "windows", address: "Caja USB" }),
    testPrinter("grill", { station: "kitchen", preparationAreaId: "area_grill" }),
    testPrinter("drinks", { station: "bar", preparationAreaId: "area_drinks" }),
    testPrinter("shared_kitchen", { station: "kitchen", preparationAreaId: "area_shared" }),
    testPrinter("shared_bar", { station: "bar", preparationAreaId: "area_shared" }),
  ];

  // A receipt ignores station and area. For a kitchen ticket a given area outweighs the station,
  // as "area_drinks" shows, and an area without a printer gets none. Without an area the station
  // decides, and a job with neither matches nothing.
  it.each([
    ["customer_ticket", "kitchen", "area_grill", "till"],
    ["kitchen_ticket", "kitchen", "area_grill", "grill"],
    ["kitchen_ticket", "kitchen", "area_drinks", "drinks"],
    ["kitchen_ticket", "bar", "area_grill", "grill"],
    ["kitchen_ticket", "bar", "area_shared", "shared_bar"],
    ["kitchen_ticket", "kitchen", "area_without_printer", undefined],
    ["kitchen_ticket", "bar", null, "drinks"],
    ["kitchen_ticket", null, null, undefined],
  ])("sends a %s of station %s and area %s to %s", (type, station, preparationAreaId, expected) => {
    expect(selectPrinterForPrintJob(printers, { ...TEST_SCOPE, type, station, preparationAreaId })?.id).toBe(
      expected,
    );
  });
});

describe("LAN addresses", () => {
  // Spaces around the port are tolerated and whatever follows a second colon is dropped. 65535 is
  // the highest port accepted.
  it.each([
    [" 192.168.1.40 ", "192.168.1.40:9100"],
    ["a: 515 :ignored", "a:515"],
    ["caja-1.local:65535", "caja-1.local:65535"],
  ])("stores %j as %s", (address, stored) => {
    expect(normalizePrinterAddress({ connection: "lan", address })).toBe(stored);
  });

  it("refuses malformed hosts and ports", () => {
    // Each entry breaks one rule. The long host is one character over the limit of 253, and "a:"
    // has an empty port, which isn't replaced by the default one.
    const malformed = [
      "",
      "-a",
      "a.",
      "a b",
      "a".repeat(254),
      "a:",
      "a:0",
      "a:65536",
      "a:080",
      "a:+80",
      "a:80x",
    ];
    // A refused address gives null, which the filter drops, so an empty result proves that all
    // were refused.
    expect(malformed.filter(parseLanPrinterAddress)).toEqual([]);
  });
});

describe("the printer form", () => {
  // Valid as it stands: the cashier needs no area, and "caja" is a host without a port.
  const form = {
    branchId: "b",
    name: "Caja",
    station: "cashier",
    connection: "lan",
    address: "caja",
    paperWidthMm: 80,
    charsPerLine: 48,
  } as const;

  it("names every field that is wrong", () => {
    const blank = {
      ...form,
      branchId: " ",
      name: "",
      station: "bar",
      address: " ",
      charsPerLine: 0,
    } as const;
    expect(validatePrinterForm(blank).errors).toEqual({
      branchId: "Selecciona una sucursal.",
      name: "Captura el nombre de la impresora.",
      preparationAreaId: "Selecciona el area de preparacion.",
      charsPerLine: "Selecciona el ancho del papel.",
      address: "Captura la direccion de la impresora.",
    });
    // The space makes "Caja USB" invalid as a LAN host, while a Windows printer may be called
    // that.
    expect(validatePrinterForm({ ...form, address: "Caja USB" }).errors.address).toMatch(
      /^Captura IP o host/,
    );
    expect(validatePrinterForm({ ...form, connection: "windows", address: "Caja USB" }).valid).toBe(true);
  });

  it("offers the connections and stations that this device can use", () => {
    // The values are joined in order, so the sequence of the options is checked along with their
    // presence.
    const values = (options: { value: string }[]) => options.map(({ value }) => value).join();
    expect(values(printerConnectionOptions(true, "lan"))).toBe("lan,bluetooth,windows");
    expect(values(printerConnectionOptions(false, "lan"))).toBe("bluetooth,lan");
    expect(values(printerConnectionOptions(false, "windows"))).toBe("bluetooth,lan,windows");

    const choose = (value: string) =>
      resolvePrinterStationSelection(value, [testArea("a", { station: "bar" })]);
    // "gone" stands for an area that no longer exists, and gives null instead of a guessed
    // station.
    expect([PRINTER_CASHIER_STATION_OPTION, "a", "gone"].map(choose)).toEqual([
      { station: "cashier", preparationAreaId: null },
      { station: "bar", preparationAreaId: "a" },
      null,
    ]);
  });
});

it("fits columns, receipt layout and profile to the paper", () => {
  // Columns are limited to between 24 and 96 and rounded down, so 47.9 gives 47. The text "32"
  // isn't converted: like NaN, it gives the default of 48.
  expect([10, 100, 47.9, "32", Number.NaN].map(resolvePrinterColumns)).toEqual([24, 96, 47, 48, 48]);
  expect([24, 39, 40].map((columns) => resolveReceiptLayout(columns).descriptionWidth)).toEqual([11, 26, 25]);
  expect(findPrinterPaperProfile(80, 48).id).toBe("80mm");
  expect(findPrinterPaperProfile(80, 30).id).toBe("80mm-42");
  expect(findPrinterPaperProfile(112, 32).id).toBe("80mm");
});
