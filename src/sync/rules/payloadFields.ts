import { parseJson, recordOrEmpty } from "#src/lib/readers.ts";
import type { SyncPayload } from "./wire.ts";

// Unlike the back-office readers these never throw: one odd field must not stop a whole pull.

export function readText(value: unknown, fallback = ""): string {
  return typeof value === "string" ? value : fallback;
}

/** A finite number, or a text that reads in full as one. */
export function readOptionalNumber(value: unknown): number | null {
  const number = typeof value === "string" && value.trim() !== "" ? Number(value) : value;
  return typeof number === "number" && Number.isFinite(number) ? number : null;
}

export function readNumber(value: unknown, fallback: number): number {
  return readOptionalNumber(value) ?? fallback;
}

export function readInteger(value: unknown, fallback: number): number {
  return Math.trunc(readNumber(value, fallback));
}

export function readFlag(value: unknown, fallback: boolean): boolean {
  if (typeof value === "boolean") return value;
  return typeof value === "number" ? value === 1 : fallback;
}

export function readObjects(value: unknown): SyncPayload[] {
  return Array.isArray(value) ? value.map(recordOrEmpty) : [];
}

/** Anything but the text of a JSON object gives an empty object. */
export function parseObject(json: unknown): SyncPayload {
  return recordOrEmpty(parseJson(readText(json)));
}

/** `opened_by_user_id` travels as `openedByUserId`. */
export function toPayloadKey(column: string): string {
  return column.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase());
}

export function toPayload(row: Record<string, unknown>): SyncPayload {
  return Object.fromEntries(Object.entries(row).map(([column, value]) => [toPayloadKey(column), value]));
}

/** An id made from the ids of a row's parents, so that restoring twice rewrites the same row. */
export function createRestoreId(prefix: string, parts: string[]): string {
  return [prefix, ...parts.map(toRestoreIdPart)].join("_");
}

function toRestoreIdPart(part: string): string {
  return part.replace(/[^A-Za-z0-9_]+/g, "_") || "row";
}
