/*
 * Decides which Bluetooth printers still need pairing with this device, and words a failed pairing
 * for the user. Addresses are compared only after normalizeBluetoothMac, so different spellings of
 * one MAC match. filterBluetoothPrintersNeedingSetup combines the format check, the bonded check
 * and the state of Bluetooth, while the failure text is worked out apart from them, first from the
 * error's name and then from its message.
 */
import { errorMessage } from "#src/lib/errorMessage.ts";
import * as read from "#src/lib/readers.ts";

export const BLUETOOTH_PAIRING_HINT =
  "Verifica que la impresora esté encendida y cerca. Si Android pide un PIN, el más común es 8362 o 9471.";

const MAC = /^(?:[0-9a-f]{2}[:-]){5}[0-9a-f]{2}$/i;

interface BluetoothState {
  permissionGranted: boolean;
  enabled: boolean;
  bondedAddresses: readonly string[];
}

export function normalizeBluetoothMac(address: string | null | undefined): string {
  return (address ?? "").trim().toUpperCase().replaceAll("-", ":");
}

/**
 * Dashes, colons and either letter case pass, so the address need not be normalised first.
 */
export function isValidBluetoothMac(address: string | null | undefined): boolean {
  return MAC.test(address?.trim() ?? "");
}

export function isBluetoothMacBonded(bondedAddresses: readonly string[], address: string): boolean {
  const mac = normalizeBluetoothMac(address);
  // An empty address never counts as bonded, even if the list holds an empty entry.
  return mac !== "" && bondedAddresses.some((bonded) => normalizeBluetoothMac(bonded) === mac);
}

/** While Bluetooth is off or not permitted, even a bonded printer needs setting up. */
export function filterBluetoothPrintersNeedingSetup<Printer extends { connection?: string; address: string }>(
  printers: readonly Printer[],
  { permissionGranted, enabled, bondedAddresses }: BluetoothState,
): Printer[] {
  const readyAddresses = permissionGranted && enabled ? bondedAddresses : [];
  // A printer without a connection counts as Bluetooth. One whose address isn't a MAC is left out,
  // whatever the state of Bluetooth.
  return printers.filter(
    ({ connection = "bluetooth", address }) =>
      connection === "bluetooth" &&
      isValidBluetoothMac(address) &&
      !isBluetoothMacBonded(readyAddresses, address),
  );
}

export function describeBluetoothPairingFailure(failure: unknown): string {
  const name = failure instanceof Error ? failure.name : "";
  const message = errorMessage(failure, read.textOrEmpty(failure));
  // Names are tested before the message, so a timeout whose text happens to contain "disabled"
  // still gets the timeout advice.
  if (name === "BluetoothPermissionError") {
    return 'Autoriza el permiso de "Dispositivos cercanos" (Bluetooth) para vincular la impresora.';
  }
  if (name === "BluetoothPairingTimeoutError") {
    return `Se agotó el tiempo para vincular la impresora. ${BLUETOOTH_PAIRING_HINT}`;
  }
  if (/disabled|apagad|not.?enabled/i.test(message)) {
    return "El Bluetooth de este equipo está apagado. Enciéndelo e intenta de nuevo.";
  }
  if (/build nativo/i.test(message)) return message;
  return `No se pudo vincular la impresora. ${BLUETOOTH_PAIRING_HINT}`;
}
