import { expect, test } from "vitest";
import { toggleCorrectionModifier } from "./correctionDraft.ts";

const options = ["a", "b", "c"].map((id) => ({ id }));

test.each([
  ["unticks", 2, ["x", "a", "b"], "a", ["x", "b"]],
  ["drops the earliest of a full group", 2, ["x", "b", "a"], "c", ["x", "a", "c"]],
  ["drops all of a single choice", 1, ["a", "x", "b"], "c", ["x", "c"]],
  ["counts only its own group", 2, ["x", "a"], "c", ["x", "a", "c"]],
  ["has no limit at 0", 0, ["a", "b"], "c", ["a", "b", "c"]],
])("a correction's modifier %s", (_, maxSelected, chosen, pressed, expected) => {
  expect(toggleCorrectionModifier(chosen, pressed, { maxSelected, options })).toEqual(expected);
});
