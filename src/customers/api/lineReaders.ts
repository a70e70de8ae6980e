import * as read from "#src/lib/readers.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";

/** Each client has its own idea of what passes for a number, so it hands its reader in. */
export type NumberReader = (value: unknown) => number;

export function count(amount: NumberReader): NumberReader {
  return (value) => wholeUnits(amount(value));
}

export function textEntries(value: unknown): string[] {
  return Array.isArray(value) ? value.filter((entry) => typeof entry === "string") : [];
}

/** A list without the entries that have an empty text in one of the named fields. */
export function listWith<Key extends string, Entry extends Record<Key, string>>(
  required: readonly Key[],
  entry: read.Reader<Entry>,
) {
  return read.map(read.list(entry), (entries) =>
    entries.filter((each) => required.every((key) => each[key])),
  );
}

export function comboSelections(amount: NumberReader) {
  return listWith(
    ["groupId", "optionId"],
    read.lenientRecord({ groupId: read.textOrEmpty, optionId: read.textOrEmpty, quantity: count(amount) }),
  );
}

export const MODIFIER_FIELDS = { modifierId: read.textOrEmpty, name: read.textOrEmpty };

export const COMBO_COMPONENT_IDS = ["groupId", "optionId", "menuItemId"] as const;

export function comboComponentFields(amount: NumberReader) {
  return {
    groupId: read.textOrEmpty,
    groupName: read.textOrEmpty,
    optionId: read.textOrEmpty,
    menuItemId: read.textOrEmpty,
    name: read.textOrEmpty,
    includedQuantity: count(amount),
  };
}

/** The list under that name in a reply; empty when there is none. */
export function listIn<Entry>(body: unknown, name: string, entry: read.Reader<Entry>): Entry[] {
  return read.list(entry)(read.recordOrEmpty(body)[name], name);
}
