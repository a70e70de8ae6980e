/*
 * Turns the raw reports of Bluetooth devices into a list for choosing a printer.
 * toDiscoveredDevice fills the gaps in one report and guesses whether it is a printer.
 * mergeBluetoothDevices then joins the paired and the discovered lists by address and sorts the
 * result, likely printers first.
 */
import * as read from "#src/lib/readers.ts";

/** The major class of a Bluetooth class of device; printers belong to Imaging. */
const MAJOR_CLASS_MASK = 0x1f00;
const IMAGING_CLASS = 0x0600;

/**
 * Matches anywhere in the name and in either case. "pos" counts only with a digit after it, as in
 * "POS-80".
 */
const PRINTER_NAME =
  /print|impres|pos-?\d|esc-?pos|receipt|ticket|mtp-|rpp|ptp-|xp-|goojprt|mht-|ble?t?h?-?58|58mm|80mm/i;

/** A device as the Bluetooth facility reports it. */
export interface ReportedBluetoothDevice {
  name?: string | null;
  address: string;
  bonded?: boolean;
  deviceClass?: unknown;
}

export interface DiscoveredBluetoothDevice {
  name: string;
  address: string;
  bonded: boolean;
  likelyPrinter: boolean;
}

export function isLikelyPrinterDevice(name: string | null | undefined, deviceClass?: unknown): boolean {
  // The class may come as a plain number or inside an object, where deviceClass is preferred to
  // majorClass.
  const classNumber = read.isRecord(deviceClass)
    ? (deviceClass.deviceClass ?? deviceClass.majorClass)
    : deviceClass;
  // The mask drops the minor class and service bits: 0x0680 & 0x1f00 is 0x0600, so it counts as
  // imaging.
  const isImaging = typeof classNumber === "number" && (classNumber & MAJOR_CLASS_MASK) === IMAGING_CLASS;
  return isImaging || PRINTER_NAME.test(name ?? "");
}

export function toDiscoveredDevice(
  device: ReportedBluetoothDevice,
  listedAsPaired: boolean,
): DiscoveredBluetoothDevice {
  // A blank name gives way to the address. An explicit bonded: false is kept, and listedAsPaired
  // decides only when the report says nothing.
  return {
    name: device.name?.trim() || device.address,
    address: device.address,
    bonded: device.bonded ?? listedAsPaired,
    likelyPrinter: isLikelyPrinterDevice(device.name, device.deviceClass),
  };
}

export function sortBluetoothDevices(
  devices: readonly DiscoveredBluetoothDevice[],
): DiscoveredBluetoothDevice[] {
  // Each difference of 0 is a tie and passes on to the next test: likely printers, then bonded
  // devices, then the name. toSorted leaves the given array as it was.
  return devices.toSorted(
    (left, right) =>
      Number(right.likelyPrinter) - Number(left.likelyPrinter) ||
      Number(right.bonded) - Number(left.bonded) ||
      left.name.localeCompare(right.name),
  );
}

export function mergeBluetoothDevices(
  paired: readonly DiscoveredBluetoothDevice[],
  discovered: readonly DiscoveredBluetoothDevice[],
): DiscoveredBluetoothDevice[] {
  const byAddress = new Map<string, DiscoveredBluetoothDevice>();
  for (const device of [...paired, ...discovered]) {
    // The first report of an address is merged with itself. After that, bonded and likelyPrinter
    // stay true once any report has said so, so a scan can't undo what the paired list knows.
    const earlier = byAddress.get(device.address) ?? device;
    byAddress.set(device.address, {
      address: device.address,
      name: device.name || earlier.name || device.address,
      bonded: device.bonded || earlier.bonded,
      likelyPrinter: device.likelyPrinter || earlier.likelyPrinter,
    });
  }
  return sortBluetoothDevices([...byAddress.values()]);
}
