/*
 * Checks the ticket form rules together: the field tables, overrides and inheritance, the payload
 * that gets saved, validation messages, captions and the editing of tip percentages. Most cases
 * start from a small overrides document, change it with `setOverride` or write it by hand, and
 * compare the result for a given scope. Scope matters throughout, because the same document gives
 * different payloads and errors for a branch, an organization or a preparation area.
 */
import { describe, expect, it } from "vitest";
import { TICKET_SETTINGS_DEFAULTS, type TicketSettingsOverrides } from "#src/store/rules/ticketSettings.ts";
import { describeFieldValue, fieldCaption } from "./fieldCaptions.ts";
import { addPercent, parsePercentInput } from "./listEditing.ts";
import { fieldsForGroup, type TicketFieldKey, type TicketFieldValue } from "./ticketFields.ts";
import {
  clearOverride,
  countOverrides,
  inheritedValue,
  setOverride,
  ticketSettingsEqual,
  toSettingsPayload,
} from "./ticketSettingsForm.ts";
import { validateTicketSettings } from "./ticketValidation.ts";

const letters = (count: number) => "x".repeat(count);

/**
 * Throws on an unknown key, so a mistyped case fails with a clear message instead of passing
 * undefined on to the function under test.
 */
function receiptField(key: TicketFieldKey) {
  const field = fieldsForGroup("receipt").find((candidate) => candidate.key === key);
  if (!field) throw new Error(`No field ${key}.`);
  return field;
}

// Comparing sorted lists catches a setting without an editor, an editor without a setting and a
// key listed twice. Sorting is needed because display order differs from the order of the
// defaults; it touches just the array made by `map`.
it.each(["comanda", "receipt"] as const)("every %s setting has one editor", (group) => {
  const keys = fieldsForGroup(group).map(({ key }) => key);
  expect(keys.sort()).toEqual(Object.keys(TICKET_SETTINGS_DEFAULTS[group]).sort());
});

describe("overrides", () => {
  it("leave the edited document alone, and take an emptied group with them", () => {
    const document = { receipt: { phone: "55" } };
    const edited = setOverride(document, "comanda", "beep", false);

    expect(edited).toEqual({ receipt: { phone: "55" }, comanda: { beep: false } });
    // `toStrictEqual` matters here: `toEqual` would also accept a leftover `comanda: undefined`.
    expect(setOverride(edited, "comanda", "beep", undefined)).toStrictEqual({ receipt: { phone: "55" } });
    // `taxId` was not overridden, so the very same object comes back, not an equal copy.
    expect(clearOverride(document, "receipt", "taxId")).toBe(document);
  });

  it("of the organization reach the scopes below it, also when false or empty", () => {
    // false and "" are real values to inherit, which a fallback with `||` would lose.
    // `commercialName` is set nowhere and its default is null.
    const organization = { receipt: { showWaiter: false, footerMessage: "" } };
    const inheritedBy = (scope: "organization" | "branch") =>
      (["showWaiter", "footerMessage", "commercialName"] as const).map((key) =>
        inheritedValue(receiptField(key), { scope, organization, defaults: TICKET_SETTINGS_DEFAULTS }),
      );

    expect(inheritedBy("branch")).toEqual([false, "", null]);
    // The organization has nothing above it, so its own overrides are ignored and the defaults
    // show.
    expect(inheritedBy("organization")).toEqual([true, "GRACIAS POR SU PREFERENCIA", null]);
  });
});

describe("the payload", () => {
  it("keeps whole what validation let pass with blanks around it", () => {
    // The tax id is 20 letters once trimmed, exactly its limit, and the blank line does not use up
    // one of the three allowed. In the address, the control character shields the space before it
    // from the first trim; sanitizing removes it, and the second trim turns "a " into "a".
    const document = {
      receipt: {
        taxId: `  ${letters(20)} `,
        extraLines: [" ", ` ${letters(64)}`, "b", "c"],
        phone: " ",
        address: "a \u0007",
      },
    };
    expect(validateTicketSettings(document, "branch")).toEqual({});
    expect(toSettingsPayload(document, "branch")).toEqual({
      receipt: { taxId: letters(20), extraLines: [letters(64), "b", "c"], phone: "", address: "a" },
    });
  });

  it("alone decides whether a card has changed and how many overrides it has", () => {
    const saved: TicketSettingsOverrides = { receipt: { phone: "55", copies: 2 } };
    // Differs from `saved` in key order, a trailing blank and a comanda group. A branch does not
    // save the comanda, so there the two are equal with two overrides, `phone` and `copies`. An
    // organization does save it, so there they differ.
    const draft: TicketSettingsOverrides = { comanda: { beep: true }, receipt: { copies: 2, phone: "55 " } };

    expect(ticketSettingsEqual(draft, saved, "branch")).toBe(true);
    expect(ticketSettingsEqual(draft, saved, "organization")).toBe(false);
    expect(countOverrides(draft, "branch")).toBe(2);
    expect(toSettingsPayload(saved, "preparation_area")).toStrictEqual({});
  });
});

// Over-limit values sit one step past the edge: 201 characters for 200, 65 for 64, four lines for
// three. `drawerPin` fails because the pins are strings and 2 is a number.
it.each<[TicketFieldKey, TicketFieldValue, string]>([
  ["showLogo", "yes", "Valor inválido."],
  ["drawerPin", 2, "Opción inválida."],
  ["footerMessage", letters(201), "Máximo 200 caracteres."],
  ["extraLines", [1], "Valor inválido."],
  ["extraLines", ["a", "b", "c", "d"], "Máximo 3 líneas."],
  ["extraLines", [letters(65)], "Cada línea admite hasta 64 caracteres."],
  ["suggestedTipPercents", [1, 2, 3, 4, 5], "Máximo 4 porcentajes."],
  ["suggestedTipPercents", [10, 55], "Usa enteros del 1 al 50."],
])("a wrong %s is reported in the scopes that edit it (%#)", (key, value, message) => {
  const document = setOverride({}, "receipt", key, value);
  expect(validateTicketSettings(document, "branch")).toEqual({ [`receipt.${key}`]: message });
  // A preparation area does not edit the receipt, so the same wrong value goes unreported.
  expect(validateTicketSettings(document, "preparation_area")).toEqual({});
});

// An address of 48 letters is shown whole, while 49 are cut to 47 followed by three dots.
it.each<[TicketFieldKey, unknown, string]>([
  ["commercialName", null, "Nombre de la empresa"],
  ["phone", "", "Vacío"],
  ["address", letters(48), letters(48)],
  ["address", letters(49), `${letters(47)}...`],
  ["drawerPin", "5", "Pin 5"],
  ["extraLines", ["a", "b"], "a / b"],
  ["suggestedTipPercents", [10, 15], "10%, 15%"],
  ["suggestedTipPercents", [], "Ninguna"],
])("describes %s (%#)", (key, value, description) => {
  expect(describeFieldValue(receiptField(key), value)).toBe(description);
});

it("a caption tells what an override hides", () => {
  // The arguments after the field are whether it is overridden, its current value and the
  // inherited one. The inherited value is mentioned just when an override hides it.
  const field = receiptField("showWaiter");
  expect(fieldCaption(field, true, false, true)).toBe("Personalizado · No · Heredaría: Sí");
  expect(fieldCaption(field, false, true, true)).toBe("Hereda · Sí");
});

it("tip percents are whole, in range, ascending and without repeats", () => {
  expect(parsePercentInput(" 15 % ")).toBe(15);
  for (const typed of ["15.5", "0", "51", "0015", "%"]) expect(parsePercentInput(typed)).toBeUndefined();
  expect(addPercent([10, 20], 5)).toEqual([5, 10, 20]);
  expect(addPercent([10, 20], 10)).toEqual([10, 20]);
  // The list already holds four percentages, the maximum, so a fifth leaves it as it was.
  expect(addPercent([1, 2, 3, 4], 5)).toEqual([1, 2, 3, 4]);
});
