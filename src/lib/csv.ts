export type CsvCell = string | number | boolean | null | undefined;

/** Quotes a cell that would otherwise split its row. A missing value is an empty cell. */
export function escapeCsvCell(cell: CsvCell): string {
  const text = String(cell ?? "");
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/** Rows joined by line feeds, without a final line break or a byte-order mark. */
export function buildCsv(rows: readonly (readonly CsvCell[])[]): string {
  return rows.map((row) => row.map(escapeCsvCell).join(",")).join("\n");
}
