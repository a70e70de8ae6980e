/*
 * Creates a table in a zone or edits an existing one, depending on whether `table` is given. An
 * edit is applied to a newly fetched copy, and a creation goes through `saveNewTable` together
 * with a record that outlives a failed attempt. Closing after a success leaves the refresh of the
 * list running, while `cancel` reloads it only if a table was already made.
 */
import { useRef } from "react";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { optionsFromLabels, optionsFromNamed } from "#src/ui/fields/options.ts";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { Row } from "#src/ui/layout/Stack.tsx";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import type { AdminRoom, AdminTable } from "../../api/adminTableReplies.ts";
import { getAdminTable } from "../../api/adminTablesClient.ts";
import {
  ADMIN_TABLE_STATUS_LABELS,
  type AdminTableForm,
  tableToForm,
  validateAdminTableForm,
} from "../../rules/adminTableRules.ts";
import { saveEditedTable, saveNewTable, type TableCreation } from "./saveTable.ts";
import type { TableSetup } from "./useTableSetup.ts";

const SHAPES = optionsFromLabels({ rect: "Cuadrada", round: "Redonda" });

/**
 * The table takes both its room and its branch from the zone, so the two agree from the start.
 * Seats are the text "4", not a number, because the form edits them in a text field.
 */
const newTableForm = ({ id, branchId }: AdminRoom): AdminTableForm => ({
  branchId,
  roomId: id,
  number: "",
  seats: "4",
  status: "free",
  shape: "rect",
});

interface TableSheetProps {
  setup: TableSetup;
  /**
   * Read only for a new table; an edit takes its room from the table itself.
   */
  zone: AdminRoom;
  /** Absent for a new one. */
  table?: AdminTable;
  onClose(): void;
}

export function TableSheet({ setup, zone, table, onClose }: TableSheetProps) {
  const { api } = setup.admin;
  // One object is kept while the sheet is mounted, so a second attempt gets what the first one
  // recorded. It is a ref because nothing drawn depends on it. `tableCount` stays at the value it
  // had when the sheet opened, as later initial values are ignored.
  const creation = useRef<TableCreation>({ tableCount: setup.tables.length });
  const form = useForm<AdminTableForm>(table ? tableToForm(table) : newTableForm(zone));
  // The chips offer the active zones of the form's branch, so a table cannot be moved to another
  // branch or into an inactive zone.
  const zones = setup.rooms.filter(({ active, branchId }) => active && branchId === form.values.branchId);

  async function save(values: AdminTableForm): Promise<void> {
    if (table) {
      // The fresh copy serves twice: as the base the form is applied to, and as the state
      // `saveEditedTable` receives next to the edited values.
      const current = await getAdminTable(table, api);
      const updated = await saveEditedTable(form.appliedTo(tableToForm(current)), current, api);
      void setup.load.changed(`Mesa ${updated.number} actualizada.`);
    } else {
      const created = await saveNewTable(values, creation.current, api);
      void setup.created(`Mesa ${created.number}`, created.branchId);
    }
    // Reached only after a successful save; a throw above leaves the sheet and its `creation`
    // record in place for another try.
    onClose();
  }

  function cancel(): void {
    // A save that failed halfway has left a table that the list must show.
    if (creation.current.tableId) void setup.load.reload();
    onClose();
  }

  return (
    <FormSheet
      icon="tables"
      title={table ? "Editar mesa" : "Nueva mesa"}
      subtitle={table ? `Mesa ${table.number}` : "Se guardará en la nube."}
      {...form.sheet({ validate: validateAdminTableForm, save })}
      onClose={cancel}
    >
      <ChoiceChips
        label="Sucursal"
        options={optionsFromNamed(setup.branches)}
        disabled
        {...form.choice("branchId")}
      />
      <ChoiceChips
        label="Zona"
        options={optionsFromNamed(zones)}
        disabled={!table}
        {...form.choice("roomId")}
      />
      <Row equal align="start">
        <TextField
          label="Número"
          placeholder="01"
          maxLength={40}
          autoFocus={!table}
          {...form.text("number")}
        />
        <TextField label="Asientos" placeholder="4" inputMode="numeric" {...form.text("seats")} />
      </Row>
      <ChoiceChips label="Forma" options={SHAPES} {...form.choice("shape")} />
      <ChoiceChips
        label="Estado"
        options={optionsFromLabels(ADMIN_TABLE_STATUS_LABELS)}
        {...form.choice("status")}
      />
    </FormSheet>
  );
}
