import type { TableStatus } from "#src/store/rules/workspace.ts";

export type TableStatusFilter = "all" | Exclude<TableStatus, "disabled">;

export type TableStatusCounts = Record<TableStatusFilter, number>;

/** A disabled table counts only in `all`. */
export function summarizeTableStatuses(tables: readonly { status: string }[]): TableStatusCounts {
  const count = (filter: TableStatusFilter) => filterTablesByStatus(tables, filter).length;
  return {
    all: tables.length,
    free: count("free"),
    occupied: count("occupied"),
    bill: count("bill"),
    reserved: count("reserved"),
  };
}

/** Always a new list, which the caller may sort. */
export function filterTablesByStatus<Table extends { status: string }>(
  tables: readonly Table[],
  filter: TableStatusFilter,
): Table[] {
  return tables.filter((table) => filter === "all" || table.status === filter);
}
