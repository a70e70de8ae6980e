/*
 * Puts the device list on an admin screen and opens the sheets for editing and pairing. The data
 * and the revoke action come from useDevices; the screen itself only remembers which sheet is
 * open. A saved edit reports to load.changed, the same call that ends a revocation.
 */
import { useState } from "react";
import { AdminScreen } from "#src/identity/screens/admin/AdminScreen.tsx";
import { EmptyCard } from "#src/identity/screens/admin/EmptyCard.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import type { AdminDeviceSummary } from "../../api/adminDevicesApi.ts";
import { DeviceAccessSheet } from "./DeviceAccessSheet.tsx";
import { DevicePairingSheet } from "./DevicePairingSheet.tsx";
import { DeviceRow } from "./DeviceRow.tsx";
import { useDevices } from "./useDevices.ts";

const TEXTS = {
  loading: "Cargando dispositivos",
  empty: "Vincula esta tablet para administrar dispositivos.",
  error: "No se pudo cargar dispositivos",
};

export function DevicesScreen() {
  const { admin, branches, load, read, revoke } = useDevices();
  // The device as listed when its edit button was pressed, or null while the sheet is closed.
  const [editing, setEditing] = useState<AdminDeviceSummary | null>(null);
  const [pairing, setPairing] = useState(false);

  // Each sheet is mounted only while open, so its form state is dropped on closing. The employee
  // list falls back to empty when there is no loaded data.
  const sheets = (
    <>
      {editing && (
        <DeviceAccessSheet
          admin={admin}
          device={editing}
          branches={branches}
          employees={load.data?.employees ?? []}
          read={read}
          onSaved={load.changed}
          onClose={() => setEditing(null)}
        />
      )}
      {pairing && <DevicePairingSheet admin={admin} branches={branches} onClose={() => setPairing(false)} />}
    </>
  );

  // The function child takes its devices from the loaded data. The busy flag is asked by device
  // id, so an action on one row doesn't block the others.
  return (
    <AdminScreen
      admin={admin}
      load={load}
      title="Dispositivos"
      add={{ onPress: () => setPairing(true) }}
      texts={TEXTS}
      warning={load.data?.warning}
      sheets={sheets}
    >
      {({ devices }) => (
        <Section title="Lista vinculada">
          {devices.length === 0 ? (
            <EmptyCard message="Sin dispositivos activos." />
          ) : (
            <ListCard>
              {devices.map((device) => (
                <DeviceRow
                  key={device.id}
                  device={device}
                  branches={branches}
                  busy={admin.isBusy(device.id)}
                  onEdit={() => setEditing(device)}
                  onRevoke={() => revoke(device)}
                />
              ))}
            </ListCard>
          )}
        </Section>
      )}
    </AdminScreen>
  );
}
