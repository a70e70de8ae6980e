/*
 * Reads and edits the zones and tables of a branch, arranges table layouts and produces QR links.
 * The setup request returns tables by page, and readAdminTableSetup gathers the pages into one
 * result, on which the lookups of a single zone or table rest. Changes answer with the updated
 * record, read by the same readers as the setup.
 */
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { readAdminApi, requireListed } from "#src/store/api/adminReplies.ts";
import { gatherPages } from "#src/store/api/gatherPages.ts";
import { recordPath } from "#src/store/api/http.ts";
import { withListQuery } from "#src/store/api/listQuery.ts";
import type { AdminTableLayout } from "../rules/adminTableRules.ts";
import {
  type AdminBranchQrBatch,
  type AdminRoom,
  type AdminTable,
  type AdminTableQrLink,
  type AdminTableSetup,
  qrBatch,
  qrLink,
  room,
  table,
  tableSetup,
} from "./adminTableReplies.ts";

interface AdminTableSetupQuery {
  branchId?: string;
  roomId?: string;
  status?: string;
  search?: string;
  page?: number;
  pageSize?: number;
}

/**
 * Takes the segments one by one, so ids are handed to recordPath separately instead of being
 * joined into a string here.
 */
function setupPath(...segments: string[]): string {
  return recordPath("/v1/admin/configuracion", ...segments);
}

export function listAdminTableSetup({
  params = {},
  ...options
}: AdminApiOptions & { params?: AdminTableSetupQuery }): Promise<AdminTableSetup> {
  // Names each parameter explicitly, so an extra property on params does not end up in the query.
  const { branchId, roomId, status, search, page, pageSize } = params;
  const path = withListQuery(setupPath("setup"), { branchId, roomId, status, search, page, pageSize });
  return readAdminApi(tableSetup, { ...options, path });
}

/** A branch's rooms and all its tables. */
export async function readAdminTableSetup(branchId: string, options: AdminApiOptions) {
  // Holds the branches and rooms outside the page loop, because gatherPages collects the tables
  // alone.
  let setup: Omit<AdminTableSetup, "tables"> = { branches: [], rooms: [] };
  // Splits a setup reply in two: the page of tables goes back to gatherPages, the rest is kept
  // aside.
  async function fetchPage(page: number) {
    const { tables, ...rest } = await listAdminTableSetup({
      params: { branchId, page, pageSize: 100 },
      ...options,
    });
    // Each page repeats the branches and rooms; the last assignment wins.
    setup = rest;
    return tables;
  }
  const { items } = await gatherPages("mesas", fetchPage);
  // Replaces the paged tables with a plain array, so the result differs from AdminTableSetup in
  // that member.
  return { ...setup, tables: items };
}

/** A zone as it is now. */
export async function getAdminRoom(
  { id, branchId }: Pick<AdminRoom, "id" | "branchId">,
  options: AdminApiOptions,
): Promise<AdminRoom> {
  // Loads the entire setup of the branch, all table pages included, to find one zone. The branchId
  // must be the zone's own, or the zone is not in the list.
  return requireListed((await readAdminTableSetup(branchId, options)).rooms, id);
}

/** A table as it is now. */
export async function getAdminTable(
  { id, branchId }: Pick<AdminTable, "id" | "branchId">,
  options: AdminApiOptions,
): Promise<AdminTable> {
  // Needs all the pages, since the table may be on any of them.
  return requireListed((await readAdminTableSetup(branchId, options)).tables, id);
}

export function createAdminRoom(
  body: { branchId: string; name: string; sortOrder?: number },
  options: AdminApiOptions,
): Promise<AdminRoom> {
  // Repeating an unanswered creation could add the zone twice, which is why the zones are named as
  // the thing to check first.
  return readAdminApi(room, {
    ...options,
    method: "POST",
    path: setupPath("zonas"),
    body,
    lookFirst: "las zonas",
  });
}

/**
 * Fields left out of the body are not sent. Switching a zone on or off goes through active here as
 * well.
 */
export function updateAdminRoom(
  roomId: string,
  body: Partial<Pick<AdminRoom, "name" | "sortOrder" | "active">>,
  options: AdminApiOptions,
): Promise<AdminRoom> {
  return readAdminApi(room, { ...options, method: "PATCH", path: setupPath("zonas", roomId), body });
}

/**
 * Takes neither a status nor a layout; both come back in the created table.
 */
export function createAdminTable(
  body: Pick<AdminTable, "branchId" | "roomId" | "number" | "seats">,
  options: AdminApiOptions,
): Promise<AdminTable> {
  return readAdminApi(table, {
    ...options,
    method: "POST",
    path: setupPath("mesas"),
    body,
    lookFirst: "las mesas",
  });
}

/**
 * Covers a table's data but not its position or shape, which have a request of their own below.
 */
export function updateAdminTable(
  tableId: string,
  body: Partial<Pick<AdminTable, "roomId" | "number" | "seats" | "status">>,
  options: AdminApiOptions,
): Promise<AdminTable> {
  return readAdminApi(table, { ...options, method: "PATCH", path: setupPath("mesas", tableId), body });
}

export function updateAdminTableLayout(
  tableId: string,
  layout: AdminTableLayout,
  options: AdminApiOptions,
): Promise<AdminTable> {
  // Sends the layout itself as the body, not wrapped in a layout member, and gets the whole table
  // back.
  const path = setupPath("mesas", tableId, "layout");
  return readAdminApi(table, { ...options, method: "PATCH", path, body: layout });
}

/**
 * Answers with the link alone, so a table loaded before keeps its old qrStatus until it is read
 * again.
 */
export function generateAdminTableQr(tableId: string, options: AdminApiOptions): Promise<AdminTableQrLink> {
  return readAdminApi(qrLink, { ...options, method: "POST", path: setupPath("mesas", tableId, "qr") });
}

export function generateAdminBranchQrBatch(
  branchId: string,
  options: AdminApiOptions,
): Promise<AdminBranchQrBatch> {
  // Handles a whole branch in one request, so it is marked as possibly slow. If the reply is lost,
  // the links may exist already, and the message asks to look at them first.
  return readAdminApi(qrBatch, {
    ...options,
    method: "POST",
    path: setupPath("sucursales", branchId, "qr"),
    mayTakeMinutes: true,
    lookFirst: "los QR de las mesas",
  });
}

/** Only the links that were already generated. */
export function exportAdminBranchQrLinks(
  branchId: string,
  options: AdminApiOptions,
): Promise<AdminBranchQrBatch> {
  // A plain read that creates nothing, so it needs no hint for a lost reply. A branch without
  // links yields an empty batch.
  return readAdminApi(qrBatch, { ...options, path: setupPath("sucursales", branchId, "qr", "export") });
}
