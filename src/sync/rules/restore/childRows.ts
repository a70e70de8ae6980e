import type { SyncPayload } from "../wire.ts";
import { type ColumnReaders, type RowValues, readColumns } from "./columnReaders.ts";

/** The rows of a payload list; `isComplete` is false when an element had to be left out. */
export type ChildRows = { rows: RowValues[]; isComplete: boolean };

/** What a child row takes from its parent: the columns that tie it there, and a creation time if it has none. */
export type ParentLink = { columns: RowValues; createdAt: string };

export function linkTo(parent: RowValues, foreignKey: string, createdAt: string): ParentLink {
  const { id = null, organization_id = null, branch_id = null } = parent;
  return { columns: { organization_id, branch_id, [foreignKey]: id }, createdAt };
}

export function readChildRow(
  readers: ColumnReaders,
  element: SyncPayload,
  link: ParentLink,
): RowValues | null {
  const row = readColumns(readers, element, { occurredAt: link.createdAt, updatedAt: link.createdAt });
  return row && { ...row.values, ...link.columns };
}

export function readChildRows(readers: ColumnReaders, elements: SyncPayload[], link: ParentLink): ChildRows {
  const rows = elements.map((element) => readChildRow(readers, element, link)).filter((row) => row !== null);
  return { rows, isComplete: rows.length === elements.length };
}
