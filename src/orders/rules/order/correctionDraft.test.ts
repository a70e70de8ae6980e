/*
 * Checks how pressing a modifier changes the chosen list, and which edits of a draft count as a
 * change.
 */
import { expect, test } from "vitest";
import { changesInDraft, startCorrectionDraft, toggleCorrectionModifier } from "./correctionDraft.ts";
import type { LineCorrectionOptions } from "./lineCorrectionRules.ts";

/**
 * The "x" in the cases is not among these options, so it acts as another group's modifier: it
 * keeps its place and does not count towards the limit.
 */
const options = ["a", "b", "c"].map((id) => ({ id }));

// The order of choosing decides what goes: with ["x", "b", "a"] and a maximum of 2, "b" is
// dropped, though "a" comes first among the options.
test.each([
  ["unticks", 2, ["x", "a", "b"], "a", ["x", "b"]],
  ["drops the earliest of a full group", 2, ["x", "b", "a"], "c", ["x", "a", "c"]],
  ["drops all of a single choice", 1, ["a", "x", "b"], "c", ["x", "c"]],
  ["counts only its own group", 2, ["x", "a"], "c", ["x", "a", "c"]],
  ["has no limit at 0", 0, ["a", "b"], "c", ["a", "b", "c"]],
])("a correction's modifier %s", (_, maxSelected, chosen, pressed, expected) => {
  expect(toggleCorrectionModifier(chosen, pressed, { maxSelected, options })).toEqual(expected);
});

test("a correction that changes nothing is refused, since the cook would not hear of its reason", () => {
  const selected = ["a", "b"].map((id) => ({ id, selected: true }));
  // Only the fields that the draft functions read are filled in, hence the cast below.
  const line = { menuItemId: "tacos", quantity: 1, modifierGroups: [{ options: selected }] };
  const sheet = line as unknown as LineCorrectionOptions;
  const draft = { ...startCorrectionDraft(sheet), reason: "Alergia a nuez" };

  // Reversed ids are still the same choice, and a reason alone is no change, so this draft is
  // refused.
  expect(() => changesInDraft(sheet, { ...draft, modifierIds: ["b", "a"] })).toThrow("Sin cambios");
  expect(changesInDraft(sheet, { ...draft, quantity: 2 })).toEqual({ reason: draft.reason, quantity: 2 });
});
