/*
 * Lists the stations, inactive ones included, grouped by branch, and lets an admin add, edit,
 * switch on or off and delete them. Every successful write ends in `changed`: the sheet calls it
 * as `onSaved`, and the row actions chain it after their request. The `sheet` state decides
 * whether the form is mounted and for which station.
 */
import { useState } from "react";
import { AdminScreen, BACK_TO_MENU } from "#src/identity/screens/admin/AdminScreen.tsx";
import { EmptyCard } from "#src/identity/screens/admin/EmptyCard.tsx";
import { useAdminLoad } from "#src/identity/screens/admin/useAdminLoad.ts";
import { useAdminScreen } from "#src/identity/screens/admin/useAdminScreen.ts";
import { refreshWorkspace } from "#src/identity/screens/signIn/workspaceRefresh.ts";
import { Notice } from "#src/ui/display/Notice.tsx";
import { SectionLabel } from "#src/ui/display/Text.tsx";
import { Grid, Stack } from "#src/ui/layout/Stack.tsx";
import { deleteAdminStation, listAdminStations, updateAdminStation } from "../../api/adminStationsClient.ts";
import { type AdminStation, BAR_PRINTS_APART, groupStationsByBranch } from "../../rules/stations.ts";
import { StationCard } from "./StationCard.tsx";
import { StationSheet } from "./StationSheet.tsx";

const TEXTS = {
  loading: "Cargando estaciones",
  empty: "Vincula esta tablet para administrar estaciones.",
  error: "No se pudieron cargar",
};

export function StationsScreen() {
  const admin = useAdminScreen({ emptyUntilReady: true, cancelPinOnBlur: true });
  // Inactive stations are requested too, because their card is where they can be switched on
  // again.
  const load = useAdminLoad(admin, () => listAdminStations({ includeInactive: true, ...admin.api }), {
    blankOnReload: true,
  });
  // Null is closed, `{}` is open for a new station and `{ station }` is open to edit that one. An
  // empty object is truthy, so `sheet &&` mounts the form for it as well.
  const [sheet, setSheet] = useState<{ station?: AdminStation } | null>(null);

  /** Printers and products of this device choose among its own copy, which only the workspace brings. */
  async function changed(): Promise<void> {
    // Neither call needs the other's result, so they run side by side, and the promise resolves
    // once both have.
    await Promise.all([load.reload(), refreshWorkspace()]);
  }

  const toggle = ({ id, active }: AdminStation) =>
    admin.runRowAction({
      id,
      failureTitle: "No se pudo cambiar la estación",
      // Sends the opposite of the flag the card was drawn with: a station shown as active gets
      // `active: false`. The returned promise includes `changed`, so the row action covers the
      // reload as well as the update.
      run: () => updateAdminStation(id, { active: !active }, admin.api).then(changed),
    });

  // Unlike `toggle`, this hands over a confirmation text, since a deleted station cannot be
  // brought back from this screen.
  const remove = ({ id, name }: AdminStation) =>
    admin.runRowAction({
      id,
      confirm: {
        title: `Eliminar ${name}`,
        message: "Esta acción no se puede deshacer.",
        confirmLabel: "Eliminar",
      },
      failureTitle: "No se pudo eliminar",
      run: () => deleteAdminStation(id, admin.api).then(changed),
    });

  // `isBusy` gets the same station id that `toggle` and `remove` give to `runRowAction`, which
  // ties the busy state to the one card acted on.
  const card = (station: AdminStation) => (
    <StationCard
      key={station.id}
      station={station}
      busy={admin.isBusy(station.id)}
      onEdit={() => setSheet({ station })}
      onToggle={() => toggle(station)}
      onDelete={() => remove(station)}
    />
  );

  return (
    <AdminScreen
      admin={admin}
      load={load}
      title="Estaciones"
      subtitle="Dónde se prepara cada cosa y por dónde sale su comanda"
      back={BACK_TO_MENU}
      add={{ tone: "accent", onPress: () => setSheet({}) }}
      texts={TEXTS}
      sheets={
        sheet && <StationSheet {...sheet} admin={admin} onSaved={changed} onClose={() => setSheet(null)} />
      }
    >
      {(stations) =>
        stations.length === 0 ? (
          <EmptyCard message="Sin estaciones. Crea al menos una de cocina: sin estación, las comandas no se rutean." />
        ) : (
          <>
            {groupStationsByBranch(stations, admin.branches).map((group) => (
              <Stack key={group.branchId} gap={0}>
                {group.heading && <SectionLabel>{group.heading}</SectionLabel>}
                <Grid minWidth={340}>{group.stations.map(card)}</Grid>
              </Stack>
            ))}
            <Notice tone="neutral">{BAR_PRINTS_APART}</Notice>
          </>
        )
      }
    </AdminScreen>
  );
}
