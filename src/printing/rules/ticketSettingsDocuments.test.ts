/*
 * Checks how ticket settings documents are cleaned, parsed and merged. Examples cover what is
 * dropped, cut or kept, and a property test feeds arbitrary values to the known fields. The last
 * cases cover the merge of two scopes, the independence of its result and the reading of stored
 * records.
 */
import * as fc from "fast-check";
import { expect, test } from "vitest";
import { TICKET_SETTINGS_DEFAULTS } from "#src/store/rules/ticketSettings.ts";
import {
  parseTicketSettingsJson,
  parseTicketSettingsRecords,
  resolveTicketSettings,
  sanitizeTicketSettings,
} from "./ticketSettingsDocuments.ts";

test("unknown fields and invalid values are dropped, and a group with them", () => {
  // Each value misses by a little: `beep` is 1 rather than true, "Full" has a capital, `legalName`
  // belongs to the other group and `drawerPin` is a number. Nothing survives in either group, so
  // both disappear.
  const document = {
    comanda: { copies: 4, beep: 1, cut: "Full", legalName: "Fonda" },
    receipt: { copies: "2", drawerPin: 5, commercialName: null, showLogo: "true", extraLines: "a" },
    kitchen: { beep: true },
  };
  expect(sanitizeTicketSettings(document)).toStrictEqual({});
  expect([null, "", "{", "[]"].map(parseTicketSettingsJson)).toEqual([{}, {}, {}, {}]);
});

test("texts lose their printer commands before they are cut, and lists their invalid elements", () => {
  // The two control characters go first, so 20 of the 25 letters remain; cutting first would leave
  // 18. The empty line counts towards the three allowed, which pushes out "c". Of the percentages,
  // 50, 10, 10, 1 and 30 are valid, and the limit of four drops 30.
  const receipt = {
    taxId: `\u001b\u001d${"A".repeat(25)}`,
    address: " Calle\r\nSur\u007f ",
    extraLines: ["a".repeat(70), 5, "", "b", "c"],
    suggestedTipPercents: [0, 50, 10, 10, 15.5, 51, "20", 1, 30],
  };
  expect(sanitizeTicketSettings({ receipt }).receipt).toEqual({
    taxId: "A".repeat(20),
    address: " Calle Sur ",
    extraLines: ["a".repeat(64), "", "b"],
    suggestedTipPercents: [50, 10, 10, 1],
  });
});

test("whatever a field holds, sanitizing neither throws nor needs repeating", () => {
  // Uses the real field names with arbitrary values, since random names would nearly all be
  // discarded as unknown.
  const group = (fields: object) => fc.dictionary(fc.constantFrom(...Object.keys(fields)), fc.anything());
  const { comanda, receipt } = TICKET_SETTINGS_DEFAULTS;
  fc.assert(
    fc.property(fc.record({ comanda: group(comanda), receipt: group(receipt) }), (document) => {
      // The round trip through JSON also shows that a clean document survives being stored as
      // text.
      const clean = sanitizeTicketSettings(document);
      expect(parseTicketSettingsJson(JSON.stringify(clean))).toEqual(clean);
    }),
  );
});

test("the specific scope wins field by field, even with false or an empty text", () => {
  const organization = { receipt: { showLogo: true, commercialName: "Fonda", phone: "555", copies: 2 } };
  // `copies: 9` is invalid, so it is dropped before the merge and the organization's 2 shows
  // through. The empty `commercialName` is valid and wins over "Fonda".
  const branch = { comanda: { cut: "none" }, receipt: { showLogo: false, commercialName: "", copies: 9 } };
  expect(resolveTicketSettings(organization, branch)).toEqual({
    comanda: { ...TICKET_SETTINGS_DEFAULTS.comanda, cut: "none" },
    receipt: {
      ...TICKET_SETTINGS_DEFAULTS.receipt,
      showLogo: false,
      commercialName: "",
      phone: "555",
      copies: 2,
    },
  });
});

test("editing resolved settings changes neither the defaults nor the documents", () => {
  const document = { receipt: { extraLines: ["a"] } };
  const { receipt } = resolveTicketSettings(document);
  // Pushing into the arrays would leak into later calls if the result shared them with the
  // defaults or the document.
  receipt.extraLines.push("b");
  receipt.suggestedTipPercents.push(10);
  expect(resolveTicketSettings(document).receipt).toMatchObject({
    extraLines: ["a"],
    suggestedTipPercents: [],
  });
});

test("only records of a known scope with an id are kept", () => {
  // The first record is kept with its id trimmed and its junk settings emptied. The others fail on
  // the capital in "Branch", a blank id and not being an object.
  const records = [
    { scopeType: "branch", scopeId: " centro ", settings: "junk" },
    { scopeType: "Branch", scopeId: "norte" },
    { scopeType: "organization", scopeId: " " },
    null,
  ];
  expect(parseTicketSettingsRecords(records)).toEqual([
    { scopeType: "branch", scopeId: "centro", settings: {} },
  ]);
  expect(parseTicketSettingsRecords({})).toEqual([]);
});
