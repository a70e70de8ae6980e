import { sortTablesByNumber, type TableLayout } from "./tableLayout.ts";
import {
  filterTablesByStatus,
  summarizeTableStatuses,
  type TableStatusFilter,
} from "./tableStatusSummary.ts";

const TABLE_ELAPSED_WARNING_MINUTES = 60;
const TABLE_ELAPSED_DANGER_MINUTES = 90;

const TABLE_STATUS_META = {
  free: { label: "Libre", tone: "neutral" },
  occupied: { label: "En servicio", tone: "accent" },
  bill: { label: "Por cobrar", tone: "warning" },
  reserved: { label: "Reservada", tone: "success" },
  disabled: { label: "Inhabilitada", tone: "neutral" },
} as const;

/** The fallback covers a status that a newer device may have synced. */
export function tableStatusMeta(status: string) {
  return TABLE_STATUS_META[status as keyof typeof TABLE_STATUS_META] ?? TABLE_STATUS_META.free;
}

/** The chosen room, or the first one when it is gone. The counts ignore the filter. */
export function viewRoom({ rooms, tables }: TableLayout, roomId: string | null, filter: TableStatusFilter) {
  const room = rooms.find(({ id }) => id === roomId) ?? rooms[0];
  const roomTables = tables.filter((table) => table.roomId === room?.id);
  return {
    roomId: room?.id ?? null,
    counts: summarizeTableStatuses(roomTables),
    tables: sortTablesByNumber(filterTablesByStatus(roomTables, filter)),
  };
}

export function elapsedColor(minutes: number | null): "danger" | "warning" | "ink3" {
  if (minutes === null || minutes <= TABLE_ELAPSED_WARNING_MINUTES) return "ink3";
  return minutes > TABLE_ELAPSED_DANGER_MINUTES ? "danger" : "warning";
}
