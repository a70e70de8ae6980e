/*
 * Defines a printer form's values, validates them and supplies the choices of its pickers.
 * Validation leaves the format of an address to `printerHasUsableAddress`, so the form accepts
 * what routing can use. The station picker mixes the cashier with preparation areas, and
 * `resolvePrinterStationSelection` turns the picked value back into a station and an area.
 */
import { formValidation, isBlank } from "#src/lib/formValidation.ts";
import { type PrinterConnection, type PrinterStation, printerHasUsableAddress } from "./printerRules.ts";

/** The cashier's entry in the station picker, whose other entries are preparation area ids. */
export const PRINTER_CASHIER_STATION_OPTION = "__cashier__";

const CONNECTION_LABELS: Readonly<Record<PrinterConnection, string>> = {
  lan: "LAN / Wi-Fi",
  bluetooth: "Bluetooth",
  windows: "Windows (USB)",
};

export interface PrinterFormValues {
  branchId: string;
  name: string;
  station: PrinterStation;
  preparationAreaId?: string | null;
  connection: PrinterConnection;
  address: string;
  paperWidthMm: number;
  charsPerLine: number;
}

/**
 * Every field is checked, so all messages can show at once. Only the cashier may go without an
 * area. The width test is written as a negated `> 0` because that also refuses NaN, which `<= 0`
 * would let through.
 */
export function validatePrinterForm(form: PrinterFormValues) {
  const lacksArea = form.station !== "cashier" && isBlank(form.preparationAreaId);
  return formValidation({
    branchId: isBlank(form.branchId) && "Selecciona una sucursal.",
    name: isBlank(form.name) && "Captura el nombre de la impresora.",
    preparationAreaId: lacksArea && "Selecciona el area de preparacion.",
    charsPerLine: !(form.charsPerLine > 0) && "Selecciona el ancho del papel.",
    address: addressError(form),
  });
}

/** Only the desktop reaches a Windows queue; elsewhere that choice is kept for a printer that has it. */
export function printerConnectionOptions(hasDesktop: boolean, current?: PrinterConnection) {
  // The first entry matches the connection that `newPrinterForm` starts with: LAN on the desktop,
  // Bluetooth elsewhere.
  const connections: PrinterConnection[] = hasDesktop ? ["lan", "bluetooth"] : ["bluetooth", "lan"];
  if (hasDesktop || current === "windows") connections.push("windows");
  return connections.map((value) => ({ value, label: CONNECTION_LABELS[value] }));
}

/**
 * The station comes from the area itself, so the two can't contradict each other. Null means that
 * the value is neither the cashier's option nor the id of a listed area.
 */
export function resolvePrinterStationSelection(
  value: string,
  areas: readonly { id: string; station: PrinterStation }[],
): { station: PrinterStation; preparationAreaId: string | null } | null {
  if (value === PRINTER_CASHIER_STATION_OPTION) return { station: "cashier", preparationAreaId: null };
  const area = areas.find(({ id }) => id === value);
  return area ? { station: area.station, preparationAreaId: area.id } : null;
}

/**
 * A blank address gets its own message. The second one concerns LAN only, since other connections
 * accept whatever isn't blank.
 */
function addressError(form: PrinterFormValues): string | null {
  if (isBlank(form.address)) return "Captura la direccion de la impresora.";
  return printerHasUsableAddress(form) ? null : "Captura IP o host con puerto valido. Ej. 192.168.1.40:9100.";
}
