/*
 * Runs one shelf reader over good and bad replies, through both `reply` and `attempt`.
 */
import { expect, it } from "vitest";
import * as read from "./readers.ts";

const MESSAGES: read.ReplyMessages = { invalid: "not an object", invalidField: (key) => `bad ${key}` };

/**
 * The order of the fields matters: they are read in turn, and the first mismatch is the one
 * reported.
 */
const shelf = read.record({
  id: read.nonEmptyText,
  kind: read.oneOf(["dry", "cold"], "unknown kind"),
  unitCode: read.from("unit_code", read.nullable(read.text)),
  size: read.numberOr(1),
  note: read.textOr(undefined),
  tags: read.list(read.text),
  cost: read.optional(read.record({ cents: read.number }), null),
});
const valid = { id: "a", kind: "dry", unit_code: null };

it("applies defaults, renames fields, and drops what is unnamed or absent", () => {
  // The strict comparison tells an absent `note` from one set to undefined. The text "2" is not
  // converted, so `size` falls back to 1.
  expect(read.reply(shelf, { ...valid, size: "2", note: 5, tags: "x", extra: 1 }, MESSAGES)).toStrictEqual({
    id: "a",
    kind: "dry",
    unitCode: null,
    size: 1,
    tags: [],
    cost: null,
  });
});

// A list passes as an object and then fails on its missing id. The unlisted text "wet" gets the
// reader's own message, but the number 3 gets the general one.
it.each([
  [null, "not an object"],
  [[], "bad id"],
  [{ ...valid, id: "", kind: 3 }, "bad id"],
  [{ ...valid, kind: 3 }, "bad kind"],
  [{ ...valid, kind: "wet" }, "unknown kind"],
  [{ ...valid, unit_code: undefined }, "bad unit_code"],
  [{ ...valid, tags: ["a", 1] }, "bad tags"],
  [{ ...valid, cost: 5 }, "not an object"],
  [{ ...valid, cost: { cents: "5" } }, "bad cents"],
])("refuses %j with the first mismatch", (value, message) => {
  expect(() => read.reply(shelf, value, MESSAGES)).toThrow(new Error(message));
  expect(() => read.reply(shelf, value, "incomplete")).toThrow("incomplete");
  expect(read.attempt(shelf, value)).toBeNull();
});

it("does not pass off a fault of the caller's own as a mismatch", () => {
  const faulty = read.map(read.text, () => {
    throw new RangeError("fault");
  });
  // `or` replaces mismatches only, so its null must not hide the RangeError.
  expect(() => read.reply(read.or(faulty, null), "a", "incomplete")).toThrow(RangeError);
});
