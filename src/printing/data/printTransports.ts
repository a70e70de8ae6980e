/*
 * Hands ESC/POS bytes to the desktop host, which does the actual printing over TCP, a Windows
 * queue or Bluetooth. The printer's connection picks the sender; each one first makes sure that
 * the host is there, then passes the bytes on as base64. Failures come back as rejected promises
 * whose messages are worded for the staff.
 */
import { BT_NOT_PAIRED, BT_PRINT_FAILED } from "#src/bridge/bluetoothMarkers.ts";
import { bytesToBase64 } from "#src/lib/base64.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { getTolmarDesktop } from "#src/store/desktop/bridge.ts";
import { normalizeBluetoothMac } from "../rules/bluetooth/bluetoothPairing.ts";
import { parseLanPrinterAddress } from "../rules/printers/printerRules.ts";

export const WINDOWS_PRINTER_UNAVAILABLE_MESSAGE =
  "Esta impresora solo imprime desde la PC con Tolmar Escritorio.";

export const BLUETOOTH_NOT_PAIRED_DESKTOP_MESSAGE =
  "Empareja la impresora en Windows (Configuración → Bluetooth) y vuelve a intentar.";

/** What the desktop shell may put before the host's own message. */
const SHELL_WRAPPER = /^Error invoking remote method '[^']*':\s*(?:Error:)?/;

/** Sends once and never retries: a send that failed half-way may already have printed. */
export function sendToPrinterTransport(
  printer: { connection: string; address: string },
  bytes: Uint8Array,
): Promise<void> {
  if (printer.connection === "bluetooth") return sendBluetoothEscPos(printer.address, bytes);
  if (printer.connection === "windows") return sendWindowsEscPos(printer.address, bytes);
  // Any connection other than the two above is treated as a LAN address.
  return sendLanEscPos(printer.address, bytes);
}

export async function sendLanEscPos(address: string, bytes: Uint8Array): Promise<void> {
  // Comes before the address is parsed, so a browser reports the missing host even when the
  // address is wrong too.
  const printers = requirePrinters(
    "La impresion LAN requiere ejecutar Tolmar en un development build nativo.",
  );
  const target = parseLanPrinterAddress(address);
  if (!target) throw new Error("La direccion LAN de la impresora no es valida.");
  await printers.printTcp(target.host, target.port, bytesToBase64(bytes));
}

async function sendWindowsEscPos(queueName: string, bytes: Uint8Array): Promise<void> {
  await requirePrinters(WINDOWS_PRINTER_UNAVAILABLE_MESSAGE).printRaw(queueName, bytesToBase64(bytes));
}

async function sendBluetoothEscPos(mac: string, bytes: Uint8Array): Promise<void> {
  const printers = requirePrinters(
    "La impresion Bluetooth requiere ejecutar Tolmar en un development build nativo.",
  );
  // The host check stays outside the try, or its message would be reworded as a failed print.
  try {
    await printers.printBluetooth(normalizeBluetoothMac(mac), bytesToBase64(bytes));
  } catch (failure) {
    throw new Error(describeDesktopBluetoothError(failure), { cause: failure });
  }
}

/** Turns the host's markers into a sentence for the staff. */
export function describeDesktopBluetoothError(failure: unknown): string {
  // A thrown string is its own message, and undefined or null becomes empty text, which ends as
  // "error desconocido".
  const message = errorMessage(failure, String(failure ?? ""));
  // Searched for anywhere in the text, since the shell may have put its own words in front.
  if (message.includes(BT_NOT_PAIRED)) return BLUETOOTH_NOT_PAIRED_DESKTOP_MESSAGE;
  const markerAt = message.indexOf(BT_PRINT_FAILED);
  // Everything up to and including the marker is dropped, so "Error: TOLMAR_BT_PRINT_FAILED:  COM5
  // ocupado " becomes "COM5 ocupado" once trimmed. Without a marker only the shell's wrapper goes.
  const detail =
    markerAt >= 0 ? message.slice(markerAt + BT_PRINT_FAILED.length) : message.replace(SHELL_WRAPPER, "");
  return `No se pudo imprimir por Bluetooth: ${detail.trim() || "error desconocido"}`;
}

function requirePrinters(messageWithoutDesktop: string) {
  const desktop = getTolmarDesktop();
  if (!desktop) throw new Error(messageWithoutDesktop);
  return desktop.printers;
}
