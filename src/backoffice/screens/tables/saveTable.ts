import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import type { AdminTable } from "../../api/adminTableReplies.ts";
import { createAdminTable, updateAdminTable, updateAdminTableLayout } from "../../api/adminTablesClient.ts";
import { type AdminTableForm, getNextTableLayout, typedInteger } from "../../rules/adminTableRules.ts";

/** How far a new table got. It outlives a failed save, so that the next one doesn't create another. */
export interface TableCreation {
  /** How many tables the branch had, which decides where the new one is placed. */
  readonly tableCount: number;
  tableId?: string;
}

export async function saveNewTable(
  form: AdminTableForm,
  creation: TableCreation,
  api: AdminApiOptions,
): Promise<AdminTable> {
  const { branchId, status, shape } = form;
  const layout = { ...getNextTableLayout(creation.tableCount), shape };
  if (creation.tableId) {
    await updateAdminTable(creation.tableId, { ...fieldsOf(form), status }, api);
    return updateAdminTableLayout(creation.tableId, layout, api);
  }
  const { id } = await createAdminTable({ branchId, ...fieldsOf(form) }, api);
  creation.tableId = id;
  const placed = await updateAdminTableLayout(id, layout, api);
  return status === "free" ? placed : updateAdminTable(id, { status }, api);
}

export async function saveEditedTable(
  form: AdminTableForm,
  { id, layout }: AdminTable,
  api: AdminApiOptions,
): Promise<AdminTable> {
  const updated = await updateAdminTable(id, { ...fieldsOf(form), status: form.status }, api);
  if (form.shape === layout.shape) return updated;
  return updateAdminTableLayout(id, { ...layout, shape: form.shape }, api);
}

function fieldsOf({ roomId, number, seats }: AdminTableForm) {
  return { roomId, number: number.trim(), seats: typedInteger(seats) };
}
