import { numberOr } from "#src/lib/readers.ts";
import type { ColumnReader } from "./columnReaders.ts";

// Catalog and floor records are written by the back office, never echoed from a device's 0 and 1:
// only true JSON numbers and booleans count in them.

export function readJsonFlag(value: unknown): number | null {
  return typeof value === "boolean" ? Number(value) : null;
}

export function jsonNumber(fallback: number): ColumnReader {
  return numberOr(fallback);
}

export const offIfFalse: ColumnReader = (value) => readJsonFlag(value) ?? 1;
