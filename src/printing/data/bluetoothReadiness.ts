import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { BluetoothPrinter } from "./printerAdmin.ts";

// On the desktop, printers are paired in Windows' own settings: there is nothing to prepare from here.

export async function ensureBluetoothPrinterReady(
  _address: string,
): Promise<{ ok: boolean; message: string }> {
  return { ok: false, message: "Vincular impresoras Bluetooth solo está disponible en Android." };
}

export async function listBranchBluetoothPrintersNeedingSetup(
  _db: SqlHandle,
  _branchId: string,
): Promise<BluetoothPrinter[]> {
  return [];
}
