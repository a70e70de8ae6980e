/*
 * Lets the user choose where a product is prepared. The stations of the given branch are loaded
 * afresh when the branch changes, and the not-prepared choice is added at the end. The hint below
 * the chips depends on what the load gave.
 */
import { listAdminStations } from "#src/backoffice/api/adminStationsClient.ts";
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { Muted } from "#src/ui/display/Text.tsx";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { type ChoiceProps, optionsFromNamed } from "#src/ui/fields/options.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { ADMIN_CATALOG_STATION_LABELS } from "../../rules/catalogStations.ts";

/**
 * Not a loaded station but a fixed choice, so it is there even when no stations are.
 */
const NOT_PREPARED = { id: "cashier", name: `${ADMIN_CATALOG_STATION_LABELS.cashier} (no se prepara)` };

/**
 * The options are left out because the field builds them itself; the other choice props pass
 * straight on to the chips.
 */
interface StationFieldProps extends Omit<ChoiceProps<string>, "options"> {
  branchId: string;
  api: AdminApiOptions;
}

/** Offers the stations of that branch alone, and always the choice of not preparing the product. */
export function StationField({ branchId, api, ...choice }: StationFieldProps) {
  // Without a branch there is nothing to ask for, so no request is made.
  const load = branchId ? () => listAdminStations({ branchId, ...api }) : null;
  const stations = useLoad(load, [branchId], { onFocus: false, resetOnChange: true }).data;
  return (
    <Stack gap={6}>
      <ChoiceChips
        {...choice}
        scroll
        label="Estacion"
        options={optionsFromNamed([...(stations ?? []), NOT_PREPARED])}
      />
      <Muted size={12}>{hintFor(stations)}</Muted>
    </Stack>
  );
}

/**
 * Tells an undefined list from an empty one. The undefined case has to be tested first, since
 * reading length on it would throw.
 */
function hintFor(stations: readonly unknown[] | undefined): string {
  if (!stations) return "No se pudieron cargar las estaciones de esta sucursal.";
  if (stations.length === 0) return "Esta sucursal no tiene estaciones. Créalas en Menu → Estaciones.";
  return "Dónde se prepara: define a qué pantalla del KDS y a qué impresora llega la comanda.";
}
