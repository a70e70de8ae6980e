/*
 * Turns the JSON list of Plug and Play entities into paired printers. Rows of the Bluetooth
 * enumerator are of two kinds: device rows give a friendly name, port rows give a COM number and
 * the address of the device behind it. The formatted address joins the two.
 */
import type { PairedBluetoothPrinter } from "#src/bridge/records.ts";
import { formatMac } from "../validation/printers.ts";

/** A Plug and Play entity, as Windows lists it. */
interface PnpRow {
  Name?: unknown;
  PNPDeviceID?: unknown;
}

const DEVICE_ENTRY = /^BTHENUM\\DEV_([0-9A-F]{12})(?:\\|$)/i;
const COM_IN_NAME = /\((COM\d{1,3})\)\s*$/i;
const PORT_MAC = /&([0-9A-F]{12})_[0-9A-F]+$/i;
const INCOMING_PORT_MAC = "000000000000";

export function parsePnpJson(output: string): PnpRow[] {
  // Trimming also removes a byte order mark.
  const text = output.trim();
  // No output counts as no devices, not as broken JSON.
  if (text === "") return [];
  try {
    // Accepts a single object as well as an array: wrapping and flattening one level gives a plain
    // list of rows either way.
    const rows: unknown[] = [JSON.parse(text)].flat();
    return rows.filter((row) => typeof row === "object" && row !== null);
  } catch {
    throw new Error("Respuesta de PowerShell no valida.");
  }
}

/** One entry for each paired device with an outgoing serial port, by port number; its lowest port wins. */
export function buildBluetoothList(rows: PnpRow[]): PairedBluetoothPrinter[] {
  const friendlyNames = new Map<string, string>();
  const ports: PairedBluetoothPrinter[] = [];
  for (const row of rows) {
    const id = typeof row.PNPDeviceID === "string" ? row.PNPDeviceID : "";
    const name = typeof row.Name === "string" ? row.Name.trim() : "";
    if (!/^BTHENUM\\/i.test(id)) continue;
    const deviceMac = DEVICE_ENTRY.exec(id)?.[1];
    if (!deviceMac) ports.push(...outgoingPort(id, name));
    else if (name) friendlyNames.set(formatMac(deviceMac), name);
  }
  // Names are joined only now, since a device row may follow its port row. Sorting must precede
  // the filter, which keeps the first entry of each address: of COM12 and COM4, COM4 stays.
  return ports
    .sort((a, b) => portNumber(a) - portNumber(b))
    .filter((port, index, sorted) => sorted.findIndex(({ mac }) => mac === port.mac) === index)
    .map((port) => ({ ...port, name: friendlyNames.get(port.mac) ?? port.name }));
}

function outgoingPort(id: string, name: string): PairedBluetoothPrinter[] {
  const port = COM_IN_NAME.exec(name)?.[1];
  const mac = PORT_MAC.exec(id)?.[1];
  if (!port || !mac || mac === INCOMING_PORT_MAC) return [];
  return [{ mac: formatMac(mac), port: port.toUpperCase(), name }];
}

function portNumber({ port }: PairedBluetoothPrinter): number {
  // Compared as numbers, because as text COM12 would sort before COM4.
  return Number(port.slice("COM".length));
}
