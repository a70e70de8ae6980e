/*
 * Lets an admin create a station or edit one, depending on whether `station` is given. The form
 * starts from that station, or from the admin's own branch for a new one. Saving an edit goes
 * through `update`, which applies the form to a newly fetched copy, while a creation sends the
 * typed values directly. If the server call fails, `save` stops there, so the sheet stays open and
 * `onSaved` is not called.
 */
import type { Admin } from "#src/identity/screens/admin/useAdminScreen.ts";
import { Notice } from "#src/ui/display/Notice.tsx";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { optionsFromLabels, optionsFromNamed } from "#src/ui/fields/options.ts";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import { createAdminStation, getAdminStation, updateAdminStation } from "../../api/adminStationsClient.ts";
import {
  type AdminStation,
  BAR_PRINTS_APART,
  isValidStationName,
  kindChangeWarning,
  newStationForm,
  STATION_KIND_LABELS,
  stationToForm,
} from "../../rules/stations.ts";

interface StationSheetProps {
  admin: Admin;
  /** Absent for a new one. */
  station?: AdminStation;
  onSaved(): unknown;
  onClose(): void;
}

export function StationSheet({ admin, station, onSaved, onClose }: StationSheetProps) {
  const { branches, api } = admin;
  const form = useForm(station ? stationToForm(station) : newStationForm(admin.ownBranchId));
  const { branchId, name, kind } = form.values;

  async function update(stored: AdminStation): Promise<void> {
    // The station is fetched again at save time, so the form is applied to what the server holds
    // now and not to the copy the list had when the sheet opened.
    const edited = form.appliedTo(stationToForm(await getAdminStation(stored, api)));
    // The branch is not part of an update, in line with the branch chips, which appear only for a
    // new station.
    await updateAdminStation(stored.id, { name: edited.name.trim(), station: edited.kind }, api);
  }

  async function save(): Promise<void> {
    // The submit button is already disabled for such a name; this keeps the rule for any other way
    // into `save`, before a request is made.
    if (!isValidStationName(name)) throw new Error("Escribe un nombre de al menos 2 letras.");
    if (station) await update(station);
    else await createAdminStation({ branchId, name: name.trim(), station: kind }, api);
    // `onSaved` is not awaited, so a slow reload of the list does not hold the sheet open.
    onClose();
    onSaved();
  }

  return (
    <FormSheet
      title={station ? "Editar estación" : "Nueva estación"}
      subtitle="Un lugar donde se prepara: Parrilla, Postres, Barra de vinos."
      submitLabel={station ? "Guardar" : "Crear estación"}
      savingLabel="Guardando…"
      submitDisabled={!isValidStationName(name)}
      {...form.sheet({ save })}
      onClose={onClose}
    >
      <TextField
        label="Nombre"
        placeholder="Parrilla"
        hint="Es el que ve la cocina en la comanda."
        maxLength={60}
        autoFocus
        {...form.text("name")}
      />
      {!station && branches.length > 1 && (
        <ChoiceChips label="Sucursal" options={optionsFromNamed(branches)} {...form.choice("branchId")} />
      )}
      <ChoiceChips
        label="Tipo"
        hint={BAR_PRINTS_APART}
        options={optionsFromLabels(STATION_KIND_LABELS)}
        {...form.choice("kind")}
      />
      <Notice tone="warning">{station && kindChangeWarning(station, kind)}</Notice>
    </FormSheet>
  );
}
