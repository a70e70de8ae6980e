/*
 * Searches for printers on the local network or over Bluetooth and offers the results for picking.
 * Both searches follow the same path: the button starts an async function through useAction, which
 * supplies the busy flag and the error, the function fills the found list, and FoundPrinters draws
 * it. Picking a row reports the address through onPick, and the row whose address equals the
 * current one is marked as selected. Results live in component state and go away with the
 * component.
 */
import { useState } from "react";
import { Pill } from "#src/ui/display/Pill.tsx";
import { useAction } from "#src/ui/hooks/useAction.ts";
import {
  type BluetoothFacility,
  listBluetoothDevices,
} from "../../../data/printerDiscovery/bluetoothSearch.ts";
import {
  detectLocalIp,
  discoverLanPrinters,
  type LanScanProgress,
  type TcpFacility,
} from "../../../data/printerDiscovery/lanScan.ts";
import type { DiscoveredBluetoothDevice } from "../../../rules/bluetooth/discoveredDevices.ts";
import { FoundPrinters, type PickerProps } from "./FoundPrinters.tsx";

// These searches need a facility of the device. The desktop's page has neither, and they end by saying so.

export function LanSearch({ address, onPick, tcp }: PickerProps & { tcp?: TcpFacility }) {
  // Null means that no search has produced a result yet, while an empty list means that one ended
  // without finding anything. outcomeOf words the two differently.
  const [found, setFound] = useState<string[] | null>(null);
  const [progress, setProgress] = useState<LanScanProgress | null>(null);
  const { busy, error, run } = useAction();

  // Finds the device's own IP first, since the scan needs it to know which network to go through.
  // Both dead ends are thrown, so they reach the person through the error of useAction, next to
  // the option of typing the IP.
  async function scan(): Promise<void> {
    setFound(null);
    setProgress(null);
    const localIp = await detectLocalIp(tcp);
    if (!localIp) throw new Error("No se pudo detectar la red local; captura la IP manualmente.");
    const addresses = await discoverLanPrinters({ tcp, localIp, onProgress: setProgress });
    // Stored before the check below throws, so an empty scan shows its "none found" status
    // together with the error instead of the initial invitation.
    setFound(addresses);
    if (addresses.length === 0) {
      throw new Error("No se encontraron impresoras con el puerto 9100 abierto. Captura la IP manualmente.");
    }
  }

  // Until the first progress report there is no total to show. After it, 40 scanned of 254 reads
  // "Escaneando la red… 40/254".
  const scanning = progress ? `Escaneando la red… ${progress.scanned}/${progress.total}` : "Buscando…";
  return (
    <FoundPrinters
      title="Impresoras en la red"
      status={busy ? scanning : outcomeOf(found, "Toca Buscar para revisar el puerto 9100 de la red.")}
      search={{
        label: "Buscar",
        accessibilityLabel: "Buscar impresoras en la red",
        busy,
        onPress: () => run(scan, { fallbackError: "No se pudo escanear la red." }),
      }}
      error={error}
      printers={found?.map((open) => ({
        id: open,
        title: open,
        subtitle: "Puerto 9100 abierto",
        selected: address === open,
        onPress: () => onPick(open),
      }))}
    />
  );
}

export function BluetoothSearch({
  address,
  onPick,
  bluetooth,
}: PickerProps & { bluetooth?: BluetoothFacility }) {
  // Null until the first answer arrives, as in the network search.
  const [found, setFound] = useState<DiscoveredBluetoothDevice[] | null>(null);
  const { busy, error, run } = useAction();

  async function search(): Promise<void> {
    setFound(null);
    // A discovery takes seconds, so the paired devices are shown meanwhile.
    setFound(await listBluetoothDevices({ bluetooth, includeDiscovery: false }));
    // This list replaces the paired one instead of being added to it, so a device in both appears
    // once. If this call fails, the paired devices stay on screen and can still be picked.
    setFound(await listBluetoothDevices({ bluetooth }));
  }

  return (
    <FoundPrinters
      title="Dispositivos Bluetooth"
      status={busy ? "Buscando…" : outcomeOf(found, "Toca Buscar para detectar los que estén encendidos.")}
      search={{
        label: "Buscar",
        accessibilityLabel: "Buscar dispositivos Bluetooth",
        busy,
        onPress: () => run(search, { fallbackError: "No se pudo buscar dispositivos." }),
      }}
      error={error}
      printers={found?.map((device) => ({
        id: device.address,
        title: device.name,
        subtitle: device.address,
        right: (
          <>
            {device.likelyPrinter && <Pill tone="success">Impresora</Pill>}
            {device.bonded && <Pill>Vinculado</Pill>}
          </>
        ),
        selected: address === device.address,
        // The name goes along with the address here, whereas a network printer has nothing but its
        // address to give.
        onPress: () => onPick(device.address, device.name),
      }))}
    />
  );
}

function outcomeOf(found: readonly unknown[] | null, invitation: string): string {
  if (!found) return invitation;
  return found.length > 0 ? "Selecciona uno detectado." : "No apareció ninguno.";
}
