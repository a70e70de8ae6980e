/*
 * Lists Bluetooth devices through a facility that the caller supplies, and throws a message for
 * the user when there is none or Bluetooth is off. The paired devices are read first and can be
 * the whole answer; otherwise a discovery runs and its results are merged into them.
 */
import {
  type DiscoveredBluetoothDevice,
  mergeBluetoothDevices,
  type ReportedBluetoothDevice,
  sortBluetoothDevices,
  toDiscoveredDevice,
} from "../../rules/bluetooth/discoveredDevices.ts";

/** Bluetooth classic, on the devices that offer it to the page. */
export interface BluetoothFacility {
  isEnabled(): Promise<boolean>;
  listPaired(): Promise<ReportedBluetoothDevice[]>;
  discover(): Promise<ReportedBluetoothDevice[]>;
  cancelDiscovery(): Promise<unknown>;
}

interface BluetoothSearch {
  bluetooth?: BluetoothFacility;
  /** False answers the paired devices alone, at once. */
  includeDiscovery?: boolean;
}

export async function listBluetoothDevices({
  bluetooth,
  includeDiscovery = true,
}: BluetoothSearch = {}): Promise<DiscoveredBluetoothDevice[]> {
  if (!bluetooth)
    throw new Error("Buscar dispositivos Bluetooth requiere un build nativo reciente de Tolmar.");
  await ensureBluetoothPermissions();
  if (!(await bluetooth.isEnabled()))
    throw new Error("Enciende el Bluetooth de la tablet para buscar impresoras.");

  const paired = (await bluetooth.listPaired()).map((device) => toDiscoveredDevice(device, true));
  // Returns before the discovery starts, so there is nothing to cancel on this path.
  if (!includeDiscovery) return sortBluetoothDevices(paired);

  // A discovery that fails counts as one that found nothing, which keeps the paired devices in the
  // answer.
  const found = await bluetooth.discover().catch(() => []);
  await bluetooth.cancelDiscovery().catch(() => undefined);
  return mergeBluetoothDevices(
    paired,
    found.map((device) => toDiscoveredDevice(device, false)),
  );
}

async function ensureBluetoothPermissions(): Promise<void> {
  // Windows has no Bluetooth permission to ask for.
}
