import { textOrNull } from "#src/lib/readers.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";
import {
  readFlag,
  readInteger,
  readNumber,
  readOptionalNumber,
  readText,
  toPayloadKey,
} from "../payloadFields.ts";
import type { SyncPayload } from "../wire.ts";

export type ColumnValue = string | number | null;
export type RowValues = Record<string, ColumnValue>;

/** What stands in for a time that the payload leaves out. */
export type FallbackInstants = { occurredAt: string; updatedAt: string };

const REFUSED = Symbol("refused");

/** An existing row keeps what it has in the column; only a new row takes this value. */
type WhenNew = { whenNew: ColumnValue };

/** Turns one payload field into what its column gets, or refuses the whole row. */
export type ColumnReader = (
  value: unknown,
  instants: FallbackInstants,
) => ColumnValue | WhenNew | typeof REFUSED;

/** The columns of a table, each read from the payload field of the same name in lowerCamelCase. */
export type ColumnReaders = Record<string, ColumnReader>;

export type ReadRow = { values: RowValues; whenNew: RowValues };

/** Null when a required field is empty or a value is outside its whitelist. */
export function readColumns(
  readers: ColumnReaders,
  source: SyncPayload,
  instants: FallbackInstants,
): ReadRow | null {
  const row: ReadRow = { values: {}, whenNew: {} };
  for (const [column, read] of Object.entries(readers)) {
    const value = read(source[toPayloadKey(column)], instants);
    if (value === REFUSED) return null;
    if (typeof value === "object" && value !== null) row.whenNew[column] = value.whenNew;
    else row.values[column] = value;
  }
  return row;
}

export const optionalText: ColumnReader = textOrNull;
export const optionalNumber: ColumnReader = readOptionalNumber;
export const requiredText: ColumnReader = (value) => readText(value) || REFUSED;
export const requiredTrimmed: ColumnReader = (value) => readText(value).trim() || REFUSED;
export const orOccurredAt: ColumnReader = (value, instants) => readText(value, instants.occurredAt);
export const orUpdatedAt: ColumnReader = (value, instants) => readText(value, instants.updatedAt);
export const synced: ColumnReader = () => "synced";

export function text(fallback = ""): ColumnReader {
  return (value) => readText(value, fallback);
}

export function int(fallback: number): ColumnReader {
  return (value) => readInteger(value, fallback);
}

export function atLeastOne(fallback: number): ColumnReader {
  return (value) => wholeUnits(readOptionalNumber(value), fallback);
}

export function num(fallback: number): ColumnReader {
  return (value) => readNumber(value, fallback);
}

export function flag(fallback: boolean): ColumnReader {
  return (value) => Number(readFlag(value, fallback));
}

export function required(read: ColumnReader): ColumnReader {
  return (value, instants) => read(value, instants) || REFUSED;
}

export function oneOf(whitelist: readonly string[], fallback = ""): ColumnReader {
  return (value) => whitelist.find((allowed) => allowed === readText(value, fallback)) ?? REFUSED;
}

/** `special` when the field says so, `otherwise` for anything else. */
export function either(special: string, otherwise: string): ColumnReader {
  return (value) => (value === special ? special : otherwise);
}

/** For a column that a record may not carry: its echo must not reset what the device knows. */
export function orKept(read: (value: unknown) => ColumnValue, whenNew: ColumnValue): ColumnReader {
  return (value) => read(value) ?? { whenNew };
}

/** For a time column that travels in the envelope instead of the payload. */
export const eventTime: ColumnReader = (value, instants) =>
  textOrNull(value) ?? { whenNew: instants.occurredAt || instants.updatedAt };
