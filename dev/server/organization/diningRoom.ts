/*
 * Turns stored branches, rooms and tables into replies for the back office. Each presenter builds
 * a new object on every call and looks up counts, room names and QR details in the organization,
 * so none of them can go stale in a row. A table's QR data lives in a sync record, which
 * `findQrLink` reaches through an id derived from the table.
 */
import type { AdminSetupBranch } from "#src/backoffice/api/adminTableReplies.ts";
import { findRecord } from "../sync/records.ts";
import type { Organization, Row } from "./organization.ts";
import { defineSection } from "./sections.ts";
import { timestamps } from "./timestamps.ts";

export type Room = Organization["rooms"][number];
export type Table = Row<"tables">;

const DEFAULT_SIZE = { width: 140, height: 90 };

/** By table id. Only the back office knows them: devices draw every table at their own size. */
export const tableSizes = defineSection("tableSizes", (): Record<string, typeof DEFAULT_SIZE> => ({}));

/**
 * One fixed id for each table, so the record can be found from the table alone: table `t1` has
 * `qr_t1`.
 */
export function qrRecordId(table: Table): string {
  return `qr_${table.id}`;
}

/** Null until the table's link has been generated. */
export function findQrLink(organization: Organization, table: Table) {
  const record = findRecord(organization, "table_qr_code", qrRecordId(table));
  if (!record) return null;
  return {
    tableId: table.id,
    tableNumber: table.number,
    roomName: roomNameOf(organization, table),
    url: String(record.payload.url),
    status: "ready",
    updatedAt: record.updatedAt,
  };
}

/**
 * Both counts include everything in the branch, inactive rooms too.
 */
export function presentBranch(organization: Organization, branch: Row<"branches">): AdminSetupBranch {
  const inBranch = ({ branchId }: { branchId: string }) => branchId === branch.id;
  return {
    ...branch,
    status: "active",
    roomCount: organization.rooms.filter(inBranch).length,
    tableCount: organization.tables.filter(inBranch).length,
    ...timestamps(organization),
  };
}

export function presentRoom(organization: Organization, room: Room) {
  const tableCount = organization.tables.filter(({ roomId }) => roomId === room.id).length;
  return { ...room, tableCount, ...timestamps(organization) };
}

export function presentTable(organization: Organization, table: Table) {
  // These three are taken out of the spread so that they appear only inside `layout`, where a null
  // position becomes 0 and any shape but "round" becomes "rect".
  const { layoutX, layoutY, shape, ...fields } = table;
  const link = findQrLink(organization, table);
  return {
    ...fields,
    roomName: roomNameOf(organization, table) ?? "",
    qrStatus: link ? "ready" : "pending",
    qrUrl: link?.url ?? null,
    qrUpdatedAt: link?.updatedAt ?? null,
    layout: {
      x: layoutX ?? 0,
      y: layoutY ?? 0,
      ...(tableSizes(organization)[table.id] ?? DEFAULT_SIZE),
      shape: shape === "round" ? "round" : "rect",
    },
    ...timestamps(organization),
  };
}

/**
 * Null when no room has the table's `roomId`; `presentTable` turns that into an empty string.
 */
function roomNameOf({ rooms }: Organization, table: Table): string | null {
  return rooms.find(({ id }) => id === table.roomId)?.name ?? null;
}
