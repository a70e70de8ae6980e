/*
 * Turns stored table rows into layout updates for the server, at most 200 a call: of 250 rows the
 * first 200 are taken. A missing coordinate becomes 0.
 */
import type { TableLayoutUpdate } from "./wire.ts";

export const TABLE_LAYOUT_PUSH_BATCH_LIMIT = 200;

export type TableLayoutRow = {
  id: string;
  layout_x: number | null;
  layout_y: number | null;
  shape: string | null;
};

export function buildTableLayoutPushUpdates(rows: TableLayoutRow[]): TableLayoutUpdate[] {
  return rows.slice(0, TABLE_LAYOUT_PUSH_BATCH_LIMIT).map((row) => ({
    tableId: row.id,
    layoutX: row.layout_x ?? 0,
    layoutY: row.layout_y ?? 0,
    // To the server a table without a shape is square.
    shape: row.shape === "rect" || row.shape === "round" ? row.shape : null,
  }));
}
