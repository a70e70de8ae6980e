/*
 * Holds the rules for the devices of an organization: the values that a platform or a status may
 * take, the checks on the access and pairing forms, and the steps from a listed device to a form
 * and from a form to the change to send. `toDeviceAccessChange` trims and converts but checks
 * nothing, so the form has to pass `validateAdminDeviceAccessForm` before it. Both forms share one
 * limit for the length of a name.
 */
import { formValidation, isBlank } from "#src/lib/formValidation.ts";
import { isOneOf } from "#src/lib/isOneOf.ts";
import { isManagerRole } from "#src/store/rules/roles.ts";

const ADMIN_DEVICE_PLATFORMS = ["ios", "android", "web", "windows", "unknown"] as const;
export type AdminDevicePlatform = (typeof ADMIN_DEVICE_PLATFORMS)[number];

/** What a list says of a device. */
const ADMIN_DEVICE_SUMMARY_STATUSES = ["active", "disabled", "revoked"] as const;
export type AdminDeviceSummaryStatus = (typeof ADMIN_DEVICE_SUMMARY_STATUSES)[number];

/** What an administrator may set. */
export const ADMIN_MANAGED_DEVICE_STATUSES = ["active", "disabled", "lost"] as const;
export type AdminManagedDeviceStatus = (typeof ADMIN_MANAGED_DEVICE_STATUSES)[number];

export const ADMIN_DEVICE_PLATFORM_LABELS: Readonly<Record<AdminDevicePlatform, string>> = {
  ios: "iOS",
  android: "Android",
  web: "Web",
  windows: "Windows",
  unknown: "Desconocido",
};

/**
 * Covers the summary statuses and the managed ones together, so one table labels both what a list
 * reports and what an administrator sets.
 */
export const ADMIN_DEVICE_STATUS_LABELS = {
  active: "Activo",
  disabled: "Suspendido",
  lost: "Perdido",
  revoked: "Revocado",
} as const;

export const DEVICE_NAME_MAX_LENGTH = 120;
const NAME_TOO_LONG = `El nombre admite hasta ${DEVICE_NAME_MAX_LENGTH} caracteres.`;

/** Lists don't tell a device's employee, so its form starts by leaving the assignment alone. */
export const KEEP_ASSIGNMENT = "__keep";

export interface AdminDeviceAccessForm {
  name: string;
  /** Empty for no branch. */
  branchId: string;
  /** An employee's id, empty for nobody, or `KEEP_ASSIGNMENT`. */
  assignedUserId: string;
  status: AdminManagedDeviceStatus;
}

export interface AdminDeviceAccessChange {
  name: string;
  branchId: string | null;
  status: AdminManagedDeviceStatus;
  /** Absent keeps the assignment and null clears it. */
  assignedUserId?: string | null;
}

export interface AdminDevicePairingForm {
  deviceName: string;
  platform: AdminDevicePlatform;
  branchId: string;
}

/** A list doesn't tell a lost device from a suspended one, and an edit gives neither its access back. */
export function deviceToForm(device: {
  deviceName: string;
  branchId: string | null;
  status: AdminDeviceSummaryStatus;
}): AdminDeviceAccessForm {
  // Any status but "disabled" opens as "active", a revoked one included, since the form has no
  // value for it.
  return {
    name: device.deviceName,
    branchId: device.branchId ?? "",
    assignedUserId: KEEP_ASSIGNMENT,
    status: device.status === "disabled" ? "disabled" : "active",
  };
}

export const canManageDevices = isManagerRole;

export const isAdminDevicePlatform = isOneOf(ADMIN_DEVICE_PLATFORMS);

export const isAdminDeviceSummaryStatus = isOneOf(ADMIN_DEVICE_SUMMARY_STATUSES);

export const isAdminManagedDeviceStatus = isOneOf(ADMIN_MANAGED_DEVICE_STATUSES);

/**
 * Takes the status as a plain string, so that a value from outside the type can be tested at run
 * time. A field that passes gives false in place of a message.
 */
export function validateAdminDeviceAccessForm(form: { name: string; status: string }) {
  return formValidation({
    name: isBlank(form.name) ? "Captura el nombre del dispositivo." : isTooLong(form.name) && NAME_TOO_LONG,
    status: !isAdminManagedDeviceStatus(form.status) && "Selecciona un estado valido.",
  });
}

export function validateAdminDevicePairingForm({ deviceName, platform, branchId }: AdminDevicePairingForm) {
  // "web" and "unknown" are known platforms of a device but can't be chosen for pairing, which
  // leaves iOS, Android and Windows.
  const pairable = isAdminDevicePlatform(platform) && platform !== "web" && platform !== "unknown";
  return formValidation({
    deviceName:
      deviceName.trim().length < 2 ? "Usa al menos 2 caracteres." : isTooLong(deviceName) && NAME_TOO_LONG,
    platform: !pairable && "Selecciona una plataforma valida.",
    branchId: isBlank(branchId) && "Selecciona una sucursal.",
  });
}

/**
 * Measures the trimmed name, the same text that `toDeviceAccessChange` sends, so 120 letters with
 * a space at each end still pass.
 */
function isTooLong(name: string): boolean {
  return name.trim().length > DEVICE_NAME_MAX_LENGTH;
}

export function toDeviceAccessChange(form: AdminDeviceAccessForm): AdminDeviceAccessChange {
  // The form writes "no branch" as an empty string and the change writes it as null, hence `||`
  // and not `??`.
  const change = { name: form.name.trim(), branchId: form.branchId || null, status: form.status };
  // The marker leaves the key out altogether. Falling through to the next line would send "__keep"
  // as if it were an employee's id.
  if (form.assignedUserId === KEEP_ASSIGNMENT) return change;
  return { ...change, assignedUserId: form.assignedUserId || null };
}

/** In two halves, to be read aloud: "K7M-9QX". */
export function formatPairingCode(code: string): string {
  // Upper case comes first, or the filter would drop small letters. Separators already in the code
  // go, and so do 0 and 1, so "k7m-9qx" is cleaned to "K7M9QX".
  const clean = code.toUpperCase().replace(/[^A-Z2-9]/g, "");
  if (clean.length <= 3) return clean;
  // An odd length gives its extra character to the first half, so seven characters split into four
  // and three.
  const half = Math.ceil(clean.length / 2);
  return `${clean.slice(0, half)}-${clean.slice(half)}`;
}

export function formatDeviceVersion(version: string | null | undefined): string {
  // `||` makes a version of nothing but spaces show the dash as well, where `??` would leave the
  // place empty.
  return `Versión ${version?.trim() || "—"}`;
}
