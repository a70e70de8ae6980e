/*
 * Defines the readers for rooms, tables, branches and QR links, from which the exported types are
 * derived, so a changed field alters the check and the type together. The table setup combines
 * three of them, with the tables as a page and the branches and rooms as full lists.
 */
import * as read from "#src/lib/readers.ts";
import { adminPage } from "#src/store/api/adminReplies.ts";
import { ADMIN_TABLE_SHAPES, ADMIN_TABLE_STATUSES } from "../rules/adminTableRules.ts";

/**
 * Spread last into the records below, so that faults in the other fields are reported before
 * these.
 */
const timestamps = { createdAt: read.text, updatedAt: read.text };

const setupBranch = read.record({
  status: read.oneOf(["active", "inactive"]),
  id: read.text,
  organizationId: read.text,
  name: read.text,
  address: read.text,
  timezone: read.text,
  roomCount: read.number,
  tableCount: read.number,
  ...timestamps,
});

export const room = read.record({
  id: read.text,
  organizationId: read.text,
  branchId: read.text,
  name: read.text,
  sortOrder: read.number,
  active: read.boolean,
  tableCount: read.number,
  ...timestamps,
});

/**
 * Nested in each table: an unknown shape or a layout of null fails the whole table.
 */
const layout = read.record({
  shape: read.oneOf(ADMIN_TABLE_SHAPES, "El backend devolvio una forma de mesa invalida."),
  x: read.number,
  y: read.number,
  width: read.number,
  height: read.number,
});

/**
 * Status is first checked to be text, then qrStatus, then status against its allowed values. A
 * table with status "dirty" and qrStatus "old" is therefore reported for qrStatus, but one with
 * status 1 for status.
 */
export const table = read.checkingFirst(
  { status: read.text },
  read.record({
    qrStatus: read.oneOf(["pending", "ready"]),
    status: read.oneOf(ADMIN_TABLE_STATUSES, "El backend devolvio un estado de mesa invalido."),
    id: read.text,
    organizationId: read.text,
    branchId: read.text,
    roomId: read.text,
    roomName: read.text,
    number: read.text,
    seats: read.number,
    qrUrl: read.nullable(read.text),
    qrUpdatedAt: read.nullable(read.text),
    layout,
    ...timestamps,
  }),
);

/**
 * Only the tables are paged, so a caller that wants all of them has to request further pages.
 */
export const tableSetup = read.record({
  branches: read.list(setupBranch),
  rooms: read.list(room),
  tables: adminPage(table),
});

/**
 * A link exists only once it is ready, so pending is refused here although a table's qrStatus
 * allows it.
 */
export const qrLink = read.record({
  tableId: read.text,
  tableNumber: read.text,
  roomName: read.nullable(read.text),
  url: read.text,
  status: read.oneOf(["ready"]),
  updatedAt: read.text,
});

/**
 * Used for generating as well as exporting. With no links, the list is empty and csv is an empty
 * text, both still valid.
 */
export const qrBatch = read.record({
  branchId: read.text,
  generatedAt: read.text,
  links: read.list(qrLink),
  csv: read.text,
});

export type AdminSetupBranch = read.Result<typeof setupBranch>;
export type AdminRoom = read.Result<typeof room>;
export type AdminTable = read.Result<typeof table>;
export type AdminTableSetup = read.Result<typeof tableSetup>;
export type AdminTableQrLink = read.Result<typeof qrLink>;
export type AdminBranchQrBatch = read.Result<typeof qrBatch>;
