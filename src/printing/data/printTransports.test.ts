/*
 * Checks how bytes reach a printer through the desktop host, and which Spanish messages the staff
 * see when that fails. A fake host with spied services stands in for the real one, so nothing is
 * printed.
 */
import { expect, it, vi } from "vitest";
import { createBlankDatabase } from "#dev/testing/testDatabase.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import {
  BLUETOOTH_NOT_PAIRED_DESKTOP_MESSAGE,
  describeDesktopBluetoothError,
  sendToPrinterTransport,
  WINDOWS_PRINTER_UNAVAILABLE_MESSAGE,
} from "./printTransports.ts";

const send = (connection: string, address: string) =>
  sendToPrinterTransport({ connection, address }, Uint8Array.of(27, 64));

it("hands the bytes to the host by the printer's connection", async () => {
  const services = { printRaw: vi.fn(), printBluetooth: vi.fn() };
  installTestPage(createBlankDatabase({ services }));
  await send("windows", "Caja USB");
  await send("bluetooth", " aa-bb-cc-dd-ee-0f ");
  // The two bytes 27 and 64 are "G0A=" in base64. A Windows queue name goes through untouched,
  // while a Bluetooth address is trimmed, upper-cased and given colons.
  expect(services.printRaw).toHaveBeenCalledExactlyOnceWith("Caja USB", "G0A=");
  expect(services.printBluetooth).toHaveBeenCalledExactlyOnceWith("AA:BB:CC:DD:EE:0F", "G0A=");

  services.printBluetooth.mockRejectedValue(new Error("TOLMAR_BT_NOT_PAIRED"));
  await expect(send("bluetooth", "AA:BB:CC:DD:EE:0F")).rejects.toThrow(BLUETOOTH_NOT_PAIRED_DESKTOP_MESSAGE);
  // Port 0 is refused before the host is called.
  await expect(send("lan", "127.0.0.1:0")).rejects.toThrow("La direccion LAN de la impresora no es valida.");
});

it("says that a browser cannot print", async () => {
  await expect(send("lan", "127.0.0.1")).rejects.toThrow("La impresion LAN requiere");
  await expect(send("windows", "Caja")).rejects.toThrow(WINDOWS_PRINTER_UNAVAILABLE_MESSAGE);
  // The anchor proves that a missing host is reported as such, without the prefix for failed
  // Bluetooth prints.
  await expect(send("bluetooth", "AA:BB:CC:DD:EE:0F")).rejects.toThrow(/^La impresion Bluetooth requiere/);
});

// The cases cover a marker inside the message, the shell's wrapper, a thrown string and no reason
// whatsoever.
it.each([
  [new Error("Error: TOLMAR_BT_PRINT_FAILED:  COM5 ocupado "), "COM5 ocupado"],
  [
    new Error("Error invoking remote method 'tolmar:printers:bt:print': Error: MAC invalida."),
    "MAC invalida.",
  ],
  ["sin respuesta", "sin respuesta"],
  [undefined, "error desconocido"],
])("words the Bluetooth failure %s", (failure, detail) => {
  expect(describeDesktopBluetoothError(failure)).toBe(`No se pudo imprimir por Bluetooth: ${detail}`);
});
