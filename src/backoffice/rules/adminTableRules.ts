/*
 * Holds the rules for zones and tables: what their forms accept, how stored values become forms,
 * where a new table goes on the floor plan, and how the QR files are named. The forms keep numbers
 * as text while they are edited. `typedInteger` reads that text in the checks and again in
 * `roomFields`, so an order is sent as the same number that was judged. The checks only report and
 * convert nothing, so they have to run before the fields are used.
 */
import { formValidation, isBlank } from "#src/lib/formValidation.ts";
import { isOneOf } from "#src/lib/isOneOf.ts";
import { countText, slug, withoutAccents } from "#src/lib/text.ts";
import { isManagerRole } from "#src/store/rules/roles.ts";

export const ADMIN_TABLE_STATUSES = ["free", "reserved", "disabled", "occupied", "bill"] as const;
export type AdminTableStatus = (typeof ADMIN_TABLE_STATUSES)[number];

export const ADMIN_TABLE_STATUS_LABELS: Readonly<Record<AdminTableStatus, string>> = {
  free: "Libre",
  reserved: "Reservada",
  disabled: "Inactiva",
  occupied: "Ocupada",
  bill: "Cuenta",
};

export const ADMIN_TABLE_SHAPES = ["rect", "round"] as const;
type AdminTableShape = (typeof ADMIN_TABLE_SHAPES)[number];

/** `x` and `y` are percentages of the floor plan; `width` and `height` are pixels. */
export interface AdminTableLayout {
  x: number;
  y: number;
  width: number;
  height: number;
  shape: AdminTableShape;
}

export interface AdminRoomForm {
  branchId: string;
  name: string;
  sortOrder: string;
  active: boolean;
}

/**
 * Carries the shape but neither the place nor the size, which belong to `AdminTableLayout`.
 */
export interface AdminTableForm {
  branchId: string;
  roomId: string;
  number: string;
  seats: string;
  status: AdminTableStatus;
  shape: AdminTableShape;
}

export function newRoomForm(branchId: string, sortOrder: number): AdminRoomForm {
  return { branchId, name: "", sortOrder: String(sortOrder), active: true };
}

/**
 * Picks the fields one by one, so that whatever else a stored room carries stays out of the form.
 */
export function roomToForm(room: Omit<AdminRoomForm, "sortOrder"> & { sortOrder: number }): AdminRoomForm {
  const { branchId, name, sortOrder, active } = room;
  return { branchId, name, sortOrder: String(sortOrder), active };
}

/** A blank order leaves the place to the server. */
export function roomFields({ name, sortOrder }: AdminRoomForm) {
  // Blank is tested before parsing, because `parseInt` would make it NaN and not undefined. The
  // form must have passed `validateAdminRoomForm`, or text such as "x" comes out as NaN.
  return { name: name.trim(), sortOrder: isBlank(sortOrder) ? undefined : typedInteger(sortOrder) };
}

/**
 * Differs from the form in two places: the seats are a number, and the shape sits inside the
 * layout.
 */
interface StoredTable extends Omit<AdminTableForm, "seats" | "shape"> {
  seats: number;
  layout: AdminTableLayout;
}

export function tableToForm(table: StoredTable): AdminTableForm {
  const { branchId, roomId, number, seats, status, layout } = table;
  return { branchId, roomId, number, seats: String(seats), status, shape: layout.shape };
}

export const canManageTables = isManagerRole;

const isAdminTableStatus = isOneOf(ADMIN_TABLE_STATUSES);

const isAdminTableShape = isOneOf(ADMIN_TABLE_SHAPES);

/** The leading whole number of a field, so "12abc" is 12; NaN when there is none. */
export function typedInteger(text: string): number {
  // A sign is read too, so "-1" gives -1 and is left for the range checks to refuse. Decimals are
  // cut, so "4.9" gives 4.
  return Number.parseInt(text, 10);
}

/**
 * Both ends belong to the range. `Number.isInteger` is false for NaN, so text without a number
 * fails here and needs no check of its own. The limits may be infinite, the value may not.
 */
function isWholeBetween(value: number, min: number, max: number): boolean {
  return Number.isInteger(value) && value >= min && value <= max;
}

export function validateAdminRoomForm({ branchId, name, sortOrder }: AdminRoomForm) {
  // A blank order has to be let through before parsing, since its NaN would fail the range.
  const orderFits = isBlank(sortOrder) || isWholeBetween(typedInteger(sortOrder), 0, 10000);
  return formValidation({
    branchId: isBlank(branchId) && "Selecciona una sucursal.",
    name: isBlank(name) && "Captura el nombre de la zona.",
    sortOrder: !orderFits && "Captura un orden valido.",
  });
}

/**
 * Seats can't be left blank, unlike the order of a zone: an empty text is read as NaN and refused.
 * The table's number only has to be filled in, as it may be a code such as "A4".
 */
export function validateAdminTableForm(form: AdminTableForm) {
  return formValidation({
    branchId: isBlank(form.branchId) && "Selecciona una sucursal.",
    roomId: isBlank(form.roomId) && "Selecciona una zona.",
    number: isBlank(form.number) && "Captura el número o clave de mesa.",
    seats: !isWholeBetween(typedInteger(form.seats), 1, 99) && "Captura entre 1 y 99 asientos.",
    status: !isAdminTableStatus(form.status) && "Selecciona un estado valido.",
  });
}

/**
 * Gives a flat list of messages in the order of the checks, not one message per field, so a single
 * side can report more than once.
 */
export function validateAdminTableLayout({ x, y, width, height, shape }: AdminTableLayout) {
  // An infinite end leaves one limit to test, so each has its own message: a width of 30 reports
  // only the minimum, and one of 1001 only the maximum.
  const errors = [
    !isWholeBetween(x, 0, 10000) && "X debe estar entre 0 y 10000.",
    !isWholeBetween(y, 0, 10000) && "Y debe estar entre 0 y 10000.",
    !isWholeBetween(width, 48, Infinity) && "Ancho mínimo 48.",
    !isWholeBetween(width, -Infinity, 1000) && "Ancho máximo 1000.",
    !isWholeBetween(height, 48, Infinity) && "Alto mínimo 48.",
    !isWholeBetween(height, -Infinity, 1000) && "Alto máximo 1000.",
    !isAdminTableShape(shape) && "Forma invalida.",
  ].filter((error) => error !== false);
  return { valid: errors.length === 0, errors };
}

/** New tables fill four columns in five rows; from the 21st on they share a last row. */
export function getNextTableLayout(tableCount: number): AdminTableLayout {
  // Makes an index of any finite count: -1 gives 0, and 2.7 gives 2.
  const index = Math.max(0, Math.trunc(tableCount));
  const column = index % 4;
  const row = Math.floor(index / 4);
  // Columns stand at 6, 30, 54 and 78, and rows at 8, 28, 48, 68 and 88. From the sixth row on,
  // the cap of 84 holds `y` at 92: a count of 25 is column 1 of row 6, so it gets 30 and 92.
  // Tables past the 24th repeat those last four places.
  return { x: 6 + 24 * column, y: 8 + Math.min(84, 20 * row), width: 140, height: 90, shape: "rect" };
}

export function describeTableCount(count: number): string {
  return count === 0 ? "Sin mesas" : countText(count, "mesa");
}

export function formatQrCsvFilename(branchName: string): string {
  return `qr-mesas-${fileSlug(branchName, "sucursal")}.csv`;
}

export function formatQrImageFilename(branchName: string, tableNumber: string): string {
  return `qr-${fileSlug(branchName, "sucursal")}-mesa-${fileSlug(tableNumber, "mesa")}.png`;
}

/**
 * A name may have nothing left once it is made into a slug; the fallback then fills its part of
 * the filename.
 */
function fileSlug(text: string, fallback: string): string {
  return slug(withoutAccents(text)) || fallback;
}
