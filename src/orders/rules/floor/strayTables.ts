import type { WorkspaceRoom, WorkspaceTable } from "#src/store/rules/workspace.ts";

type Floor = { rooms: readonly WorkspaceRoom[]; tables: readonly WorkspaceTable[] };

const STRAY_ROOM = { id: "stray", name: "Sin zona", sortOrder: Number.MAX_SAFE_INTEGER };

const UNKNOWN_TABLE = {
  number: "s/n",
  seats: 1,
  status: "free",
  layoutX: null,
  layoutY: null,
  shape: null,
} as const;

/**
 * The back office may remove a zone or a table while a party sits there. Until their bills are closed, such
 * tables stand in a last room of their own; one that this device never knew has no number.
 */
export function withStrayTables(
  floor: Floor,
  seatedTableIds: readonly string[],
  scope: { organizationId: string; branchId: string },
): Floor {
  const roomIds = new Set(floor.rooms.map(({ id }) => id));
  const placed = floor.tables.filter(({ roomId }) => roomIds.has(roomId));
  const strays = [...new Set(seatedTableIds)]
    .filter((tableId) => !placed.some(({ id }) => id === tableId))
    .map((tableId) => ({
      ...(floor.tables.find(({ id }) => id === tableId) ?? { ...UNKNOWN_TABLE, ...scope, id: tableId }),
      roomId: STRAY_ROOM.id,
    }));
  const strayRooms = strays.length > 0 ? [{ ...STRAY_ROOM, ...scope }] : [];
  return { rooms: [...floor.rooms, ...strayRooms], tables: [...placed, ...strays] };
}
