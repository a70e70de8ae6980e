/*
 * Creates a zone or edits one, depending on whether `zone` is given. Validation and `save` are
 * handed to the form sheet together. An edit is applied to a newly fetched copy, then both paths
 * tell the shared `setup` what happened and close without waiting for it.
 */
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { optionsFromNamed } from "#src/ui/fields/options.ts";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import type { AdminRoom } from "../../api/adminTableReplies.ts";
import { createAdminRoom, getAdminRoom, updateAdminRoom } from "../../api/adminTablesClient.ts";
import {
  type AdminRoomForm,
  newRoomForm,
  roomFields,
  roomToForm,
  validateAdminRoomForm,
} from "../../rules/adminTableRules.ts";
import type { TableSetup } from "./useTableSetup.ts";

/**
 * The values are real booleans, so the chosen chip fits the form's `active` field without
 * conversion.
 */
const STATES = [
  { value: true, label: "Activa" },
  { value: false, label: "Inactiva" },
];

interface ZoneSheetProps {
  setup: TableSetup;
  /** Absent for a new one. */
  zone?: AdminRoom;
  onClose(): void;
}

export function ZoneSheet({ setup, zone, onClose }: ZoneSheetProps) {
  const { api } = setup.admin;
  // A new zone starts in the selected branch, with a position after the present ones: three
  // entries in `setup.zones` pass 4.
  const form = useForm<AdminRoomForm>(
    zone ? roomToForm(zone) : newRoomForm(setup.branchId, setup.zones.length + 1),
  );

  async function save(values: AdminRoomForm): Promise<void> {
    if (zone) {
      const edited = form.appliedTo(roomToForm(await getAdminRoom(zone, api)));
      // `active` is added here because a creation does not send it; the matching chips are
      // likewise shown only when editing. The branch is left out, as its chips are disabled for an
      // existing zone.
      const changes = { ...roomFields(edited), active: edited.active };
      const updated = await updateAdminRoom(zone.id, changes, api);
      void setup.load.changed(`Zona ${updated.name} actualizada.`);
    } else {
      const created = await createAdminRoom({ branchId: values.branchId, ...roomFields(values) }, api);
      // Name and branch come from the server's reply, so the message tells what was stored and not
      // what was typed.
      void setup.created(`Zona ${created.name}`, created.branchId);
    }
    onClose();
  }

  return (
    <FormSheet
      icon="tables"
      title={zone ? "Editar zona" : "Nueva zona"}
      subtitle={zone?.name ?? "Se guardará en la nube."}
      {...form.sheet({ validate: validateAdminRoomForm, save })}
      onClose={onClose}
    >
      <ChoiceChips
        label="Sucursal"
        options={optionsFromNamed(setup.branches)}
        disabled={zone !== undefined}
        {...form.choice("branchId")}
      />
      <TextField
        label="Nombre"
        placeholder="Salon, terraza, barra"
        maxLength={120}
        autoFocus={!zone}
        {...form.text("name")}
      />
      <TextField label="Orden" placeholder="1" inputMode="numeric" {...form.text("sortOrder")} />
      {zone && <ChoiceChips label="Estado" options={STATES} {...form.choice("active")} />}
    </FormSheet>
  );
}
