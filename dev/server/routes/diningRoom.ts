/*
 * Manages the zones and tables of the dining rooms, along with the QR links that open a table's
 * menu. Handlers first settle the caller's role and branch, through requireTable or
 * requireBranchTables where the path names a table or a branch. Tables are created and edited only
 * after requirePlace has accepted their zone and number. QR links are not kept on the table but as
 * records of their own, written by generateQrLink and read back with findQrLink.
 */
import { ADMIN_TABLE_SHAPES, ADMIN_TABLE_STATUSES } from "#src/backoffice/rules/adminTableRules.ts";
import { buildTableQrPayload } from "#src/customers/rules/engagement/tableQrPayload.ts";
import { buildCsv } from "#src/lib/csv.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { canReachBranch, MANAGER_ROLES, requireBranch, requireRole } from "../access/callers.ts";
import { conflict, requireById } from "../http/errors.ts";
import { flag, integer, number, oneOf, readBody, text } from "../http/input.ts";
import { matchesFilter, matchesSearch, pageOf } from "../http/lists.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import {
  findQrLink,
  presentBranch,
  presentRoom,
  presentTable,
  qrRecordId,
  type Room,
  type Table,
  tableSizes,
} from "../organization/diningRoom.ts";
import type { Organization } from "../organization/organization.ts";
import { putRecord } from "../sync/records.ts";

const BASE = "/v1/admin/configuracion";
const NO_ROOM = "La zona no existe.";

export const diningRoomRoutes = createRoutes();

diningRoomRoutes.get(`${BASE}/setup`, (c) => {
  const { organization, user } = requireRole(c, MANAGER_ROLES);
  // Used for rooms and tables alike, so that both lists cover the same branches.
  const inBranch = ({ branchId }: Room | Table) =>
    canReachBranch(user, branchId) && matchesFilter(c, "branchId", branchId);
  // filter returns a new array, so sorting it doesn't reorder the organization's own rooms.
  const rooms = organization.rooms.filter(inBranch).sort((a, b) => a.sortOrder - b.sortOrder);
  // Search, zone and status narrow the tables alone; the rooms of the reply depend only on the
  // branch.
  const tables = organization.tables
    .filter((table) => inBranch(table) && matchesSearch(c, table.number))
    .filter(({ roomId, status }) => matchesFilter(c, "roomId", roomId) && matchesFilter(c, "status", status))
    .map((table) => presentTable(organization, table));
  return c.json({
    // Whichever branch was asked for: they feed the selector.
    branches: organization.branches
      .filter(({ id }) => canReachBranch(user, id))
      .map((branch) => presentBranch(organization, branch)),
    rooms: rooms.map((room) => presentRoom(organization, room)),
    tables: pageOf(c, tables),
  });
});

diningRoomRoutes.post(`${BASE}/zonas`, async (c) => {
  const caller = requireRole(c, MANAGER_ROLES);
  const { organization } = caller;
  const body = await readBody(c);
  // The default position counts the rooms of the whole organization, not of the branch: with four
  // rooms stored, the next one gets 5. The room is pushed only once all its fields have been read,
  // so bad input stores nothing.
  const room: Room = {
    id: createLocalId("room"),
    organizationId: organization.id,
    branchId: requireBranch(caller, text(body, "branchId")).id,
    name: text(body, "name"),
    sortOrder: integer(body, "sortOrder", organization.rooms.length + 1),
    active: true,
  };
  organization.rooms.push(room);
  return c.json(presentRoom(organization, room), 201);
});

diningRoomRoutes.patch(`${BASE}/zonas/:id`, async (c) => {
  const caller = requireRole(c, MANAGER_ROLES);
  const room = requireById(caller.organization.rooms, c.req.param("id"), NO_ROOM);
  // The lookup above searches the whole organization, so reach over the room's branch has to be
  // checked apart.
  requireBranch(caller, room.branchId);
  const body = await readBody(c);
  // The branch is not among the fields, which means that a zone can't move to another one.
  Object.assign(room, {
    name: text(body, "name", room.name),
    sortOrder: integer(body, "sortOrder", room.sortOrder),
    active: flag(body, "active", room.active),
  });
  return c.json(presentRoom(caller.organization, room));
});

diningRoomRoutes.post(`${BASE}/mesas`, async (c) => {
  const caller = requireRole(c, MANAGER_ROLES);
  const { organization } = caller;
  const body = await readBody(c);
  const table: Table = {
    id: createLocalId("table"),
    organizationId: organization.id,
    branchId: requireBranch(caller, text(body, "branchId")).id,
    roomId: text(body, "roomId"),
    number: text(body, "number"),
    seats: integer(body, "seats"),
    status: "free",
  };
  // This has to come before the push, or a refused table would remain in the organization.
  requirePlace(organization, table);
  organization.tables.push(table);
  return c.json(presentTable(organization, table), 201);
});

diningRoomRoutes.patch(`${BASE}/mesas/:id`, async (c) => {
  const { organization, table } = requireTable(c);
  const body = await readBody(c);
  // Gathered apart from the table so that they can be checked before they are applied. The branch
  // isn't one of them, so a table stays where it was created.
  const changes = {
    roomId: text(body, "roomId", table.roomId),
    number: text(body, "number", table.number),
    seats: integer(body, "seats", table.seats),
    status: oneOf(body, "status", ADMIN_TABLE_STATUSES, table.status),
  };
  // The check sees a merged copy. If it throws, the stored table hasn't changed, and if it passes,
  // the same changes are applied to the real one.
  requirePlace(organization, { ...table, ...changes });
  return c.json(presentTable(organization, Object.assign(table, changes)));
});

diningRoomRoutes.patch(`${BASE}/mesas/:id/layout`, async (c) => {
  const { organization, table } = requireTable(c);
  const body = await readBody(c);
  // No stored value is passed as a fallback here or below: a layout is sent whole, not field by
  // field.
  const size = { width: integer(body, "width"), height: integer(body, "height") };
  const shape = oneOf(body, "shape", ADMIN_TABLE_SHAPES);
  // Position and shape belong to the table itself, whereas the size is kept in a separate map
  // under the table's id. The size is read from the body first, so a bad width or height stops the
  // request before either is written.
  Object.assign(table, { layoutX: number(body, "x"), layoutY: number(body, "y"), shape });
  tableSizes(organization)[table.id] = size;
  return c.json(presentTable(organization, table));
});

diningRoomRoutes.post(`${BASE}/mesas/:id/qr`, (c) => {
  const { organization, table } = requireTable(c);
  generateQrLink(c, organization, table);
  // Looked up again because generateQrLink returns nothing. A new link and one that already
  // existed are thus answered alike.
  return c.json(findQrLink(organization, table));
});

diningRoomRoutes.post(`${BASE}/sucursales/:id/qr`, (c) => {
  const branch = requireBranchTables(c);
  // Only tables without a link gain one, so this can be repeated after adding tables without
  // changing the earlier links.
  for (const table of branch.tables) generateQrLink(c, branch.organization, table);
  return c.json(qrBatch(branch));
});

// Reads without generating: tables that have no link yet are simply left out.
diningRoomRoutes.get(`${BASE}/sucursales/:id/qr/export`, (c) => c.json(qrBatch(requireBranchTables(c))));

/**
 * Finds the table named in the path and makes sure that the caller reaches its branch. The
 * handlers get the live table, so what they assign to it is stored.
 */
function requireTable(c: RouteContext) {
  const caller = requireRole(c, MANAGER_ROLES);
  const table = requireById(caller.organization.tables, c.req.param("id") ?? "", "La mesa no existe.");
  requireBranch(caller, table.branchId);
  return { organization: caller.organization, table };
}

function requireBranchTables(c: RouteContext) {
  const caller = requireRole(c, MANAGER_ROLES);
  const { organization } = caller;
  const branchId = requireBranch(caller, c.req.param("id") ?? "").id;
  return {
    organization,
    branchId,
    tables: organization.tables.filter((table) => table.branchId === branchId),
  };
}

/** A table stands in a zone of its own branch, under a number that is its own there. */
function requirePlace({ rooms, tables }: Organization, table: Table): void {
  const inBranch = ({ branchId }: Room | Table) => branchId === table.branchId;
  // Searching only the rooms of the table's branch makes a zone of another branch count as
  // missing.
  requireById(rooms.filter(inBranch), table.roomId, NO_ROOM);
  // Table 5 may exist once in each branch. The id comparison lets a table keep its own number when
  // it is edited, since it would otherwise clash with itself.
  if (tables.filter(inBranch).some((other) => other.id !== table.id && other.number === table.number)) {
    throw conflict("Ya existe una mesa con ese número en la sucursal.");
  }
}

/** A link that exists is kept: its code may already be glued to the table. */
function generateQrLink(c: RouteContext, organization: Organization, table: Table): void {
  if (findQrLink(organization, table)) return;
  const id = qrRecordId(table);
  const { branchId } = table;
  const place = { organizationId: organization.id, branchId, tableId: table.id };
  // The link takes its origin from the request, so it leads to the same host that the manager's
  // call came through.
  const publicMenuBaseUrl = `${new URL(c.req.url).origin}/menu`;
  const link = buildTableQrPayload({ ...place, publicMenuBaseUrl, code: createLocalId("qr") });
  const payload = { id, ...place, ...link, active: true, generatedAt: nowIso() };
  // The record and its payload share one id derived from the table, which ties the link to that
  // table.
  putRecord(organization, { type: "table_qr_code", id, branchId, payload });
}

function qrBatch({ organization, branchId, tables }: ReturnType<typeof requireBranchTables>) {
  // A missing link becomes an empty array, which flatMap drops, so links and CSV rows cover the
  // same tables.
  const links = tables.flatMap((table) => findQrLink(organization, table) ?? []);
  const rows = links.map(({ roomName, tableNumber, url }) => [roomName ?? "", tableNumber, url]);
  // The header row is written only if there is a link to list: two links give three rows, while
  // none skips the CSV altogether.
  const csv = links.length > 0 ? buildCsv([["zona", "mesa", "url"], ...rows]) : "";
  return { branchId, generatedAt: nowIso(), links, csv };
}
