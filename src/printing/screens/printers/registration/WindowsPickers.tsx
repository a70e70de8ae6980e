/*
 * Lists the printers that Windows already knows, read through the desktop bridge: installed queues
 * in one component and paired Bluetooth printers in the other. Both load on mount and pass the
 * pick to onPick with a readable name. The queues are a silent aid, while the Bluetooth list
 * reports its errors, can be refreshed and explains how to pair a device.
 */
import { getTolmarDesktop } from "#src/store/desktop/bridge.ts";
import { Muted } from "#src/ui/display/Text.tsx";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { FoundPrinters, type PickerProps } from "./FoundPrinters.tsx";

/** Shows nothing when Windows lists no queue or fails to: the name can still be typed. */
export function WindowsQueues({ address, onPick }: PickerProps) {
  // Without the bridge the load yields undefined, which the check below treats like an empty list
  // and like a load still under way.
  const { data: queues } = useLoad(async () => getTolmarDesktop()?.printers.list(), []);
  if (!queues?.length) return null;

  const printers = queues.map(({ name, displayName }) => {
    // The queue's name is what gets picked and compared; displayName is for reading. When
    // displayName is empty the title falls back to the name, and the subtitle is then false so
    // that the name isn't shown twice.
    const title = displayName || name;
    return {
      id: name,
      title,
      subtitle: name !== title && name,
      selected: address === name,
      onPress: () => onPick(name, title),
    };
  });
  return (
    <FoundPrinters title="Impresoras de Windows" status="Selecciona una detectada." printers={printers} />
  );
}

export function PairedPrinters({ address, onPick }: PickerProps) {
  const { state, data, refresh, refreshing } = useLoad(
    async () => getTolmarDesktop()?.printers.listBluetooth(),
    [],
    {
      fallbackError: "No se pudo leer las impresoras Bluetooth de Windows.",
    },
  );
  const searching = refreshing || state.status === "loading";
  const error = state.status === "error" ? state.error : null;
  // Emptied during a repeated search as well, so rows from the previous answer can't be picked
  // while a new one is on its way.
  const paired = searching ? [] : (data ?? []);
  const outcome = paired.length > 0 ? "Selecciona una emparejada." : "No apareció ninguna.";

  return (
    <>
      <FoundPrinters
        title="Impresoras Bluetooth de Windows"
        status={searching ? "Buscando…" : outcome}
        search={{
          label: "Volver a buscar",
          accessibilityLabel: "Volver a buscar impresoras Bluetooth",
          busy: searching,
          onPress: refresh,
        }}
        error={error}
        printers={paired.map(({ mac, port, name }) => ({
          id: `${mac} ${port}`,
          title: name || mac,
          subtitle: `${mac} · ${port}`,
          selected: address.trim().toUpperCase() === mac,
          // Hands over the mac as listed. The selection check trims and upper-cases the typed
          // address first, so it relies on the listed mac being in upper case.
          onPress: () => onPick(mac, name),
        }))}
      />
      {!searching && !error && paired.length === 0 && (
        <Muted>
          No hay impresoras Bluetooth emparejadas. Emparéjala en Configuración de Windows → Bluetooth y
          dispositivos, y vuelve a buscar.
        </Muted>
      )}
    </>
  );
}
