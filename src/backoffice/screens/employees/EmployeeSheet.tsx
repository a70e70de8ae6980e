/*
 * Creates or edits an employee in one form sheet, depending on whether an employee is passed in.
 * The chosen branches decide which kitchen stations are loaded, and a change of branches also
 * removes the stations that no longer fit. Creating hands the temporary PIN to the parent for
 * display; updating first reads the employee again and applies the form to that. In both cases the
 * sheet closes only after the request succeeds.
 */
import { branchNameOf } from "#src/identity/rules/reachableBranches.ts";
import type { Admin } from "#src/identity/screens/admin/useAdminScreen.ts";
import { ChoiceChips, MultiChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { optionsFromLabels, optionsFromNamed } from "#src/ui/fields/options.ts";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import { createAdminEmployee, getAdminEmployee, updateAdminEmployee } from "../../api/adminEmployeesApi.ts";
import { listAdminStations } from "../../api/adminStationsClient.ts";
import {
  ADMIN_EMPLOYEE_ROLE_LABELS,
  type AdminEmployee,
  type AdminEmployeeForm,
  EMPLOYEE_STATUS_LABELS,
  toEmployeeInput,
  validateAdminEmployeeForm,
  worksAtStations,
} from "../../rules/adminEmployeeRules.ts";
import type { AdminStation } from "../../rules/stations.ts";
import type { Reveal } from "./RevealSheet.tsx";

interface EmployeeSheetProps {
  admin: Admin;
  /** Absent for a new one. */
  employee?: AdminEmployee;
  /**
   * The secret comes only with a new employee, and carries the temporary PIN to show once this
   * sheet is gone.
   */
  onSaved(notice: string, secret?: Reveal): void;
  onClose(): void;
}

export function EmployeeSheet({ admin, employee, onSaved, onClose }: EmployeeSheetProps) {
  const form = useForm<AdminEmployeeForm>(employee ?? newEmployeeForm(admin));
  const stations = useStations(admin, form.values.branchIds);

  /** A station of a branch that he leaves would hide every ticket from him. */
  function chooseBranches(branchIds: string[]): void {
    // With station s1 in branch b1 and s2 in b2, choosing only b1 gives left = [s2], and a
    // selection of [s1, s2] becomes [s1]. While the stations aren't loaded, left is empty and the
    // selection stays whole.
    const left = stations?.filter(({ branchId }) => !branchIds.includes(branchId)).map(({ id }) => id) ?? [];
    const preparationAreaIds = form.values.preparationAreaIds.filter((id) => !left.includes(id));
    // Both fields change in one patch, so the form never holds the new branches with the old
    // stations.
    form.patch({ branchIds, preparationAreaIds });
  }

  async function create(values: AdminEmployeeForm): Promise<void> {
    const input = toEmployeeInput(values);
    // The PIN is taken from this reply and passed straight on, as the sheet keeps no copy of it.
    const created = await createAdminEmployee(input, admin.api);
    onSaved(`Empleado ${input.displayName} creado.`, {
      title: "PIN temporal",
      name: created.employee.displayName,
      value: created.temporaryPin,
      body: "Compártelo con el empleado. Se pedirá cambio de PIN en el primer acceso.",
    });
  }

  async function update(employeeId: string): Promise<void> {
    // The form is applied to the employee as the server has it now, so that the update isn't built
    // on the listed copy.
    const edited = form.appliedTo(await getAdminEmployee(employeeId, admin.api));
    const input = toEmployeeInput(edited);
    // The status is added here because only an existing employee has that field in the form;
    // creation sends the input without it.
    await updateAdminEmployee(employeeId, { ...input, status: edited.status }, admin.api);
    onSaved(`Empleado ${input.displayName} actualizado.`);
  }

  async function save(values: AdminEmployeeForm): Promise<void> {
    await (employee ? update(employee.id) : create(values));
    // Not reached when the request throws, so a failed save doesn't close the sheet.
    onClose();
  }

  // For the branches, onChange comes after the spread so that chooseBranches replaces the form's
  // own handler. The station field shows only for roles that work at stations.
  return (
    <FormSheet
      icon="user"
      title={employee ? "Editar empleado" : "Alta rápida"}
      subtitle={employee?.displayName ?? "Se generará un PIN temporal."}
      {...form.sheet({ validate: validateAdminEmployeeForm, save })}
      onClose={onClose}
    >
      <TextField
        label="Nombre"
        placeholder="Nombre del empleado"
        autoFocus={!employee}
        {...form.text("displayName")}
      />
      <ChoiceChips
        label="Rol"
        options={optionsFromLabels(ADMIN_EMPLOYEE_ROLE_LABELS)}
        {...form.choice("role")}
      />
      <MultiChoiceChips
        label="Sucursales"
        options={optionsFromNamed(admin.branches)}
        {...form.choice("branchIds")}
        onChange={chooseBranches}
      />
      {worksAtStations(form.values.role) && (
        <MultiChoiceChips
          label="Estaciones del KDS"
          hint="Sin seleccion ve todas las estaciones."
          options={optionsFromNamed(
            stationChoices(stations ?? [], admin, form.values, employee?.preparationAreaIds ?? []),
          )}
          emptyLabel={stations ? "Esta sucursal no tiene estaciones configuradas." : "Cargando estaciones..."}
          {...form.choice("preparationAreaIds")}
        />
      )}
      {employee && (
        <ChoiceChips
          label="Estado"
          options={optionsFromLabels(EMPLOYEE_STATUS_LABELS)}
          {...form.choice("status")}
        />
      )}
    </FormSheet>
  );
}

/**
 * A new employee starts as an active server in the admin's own branch, or with no branch if the
 * admin has none.
 */
function newEmployeeForm({ ownBranchId }: Admin): AdminEmployeeForm {
  const branchIds = ownBranchId ? [ownBranchId] : [];
  return { displayName: "", role: "server", branchIds, preparationAreaIds: [], status: "active" };
}

/** Of the chosen branches. Undefined while they load, after a failure and without a branch. */
function useStations({ api }: Admin, branchIds: string[]): AdminStation[] | undefined {
  const list = () =>
    Promise.all(
      branchIds.map((branchId, position) => {
        // Inactive stations are fetched too, because stationChoices must be able to name one that
        // the employee is still tied to.
        const stations = listAdminStations({ branchId, includeInactive: true, ...api });
        // The choices are the first branch's, and a manager may be refused those of a branch that isn't his.
        return position === 0 ? stations : stations.catch(() => []);
      }),
    );
  const options = { resetOnChange: true, onFocus: false };
  // The order of the ids is part of the key: "b1,b2" and "b2,b1" load separately, which matters
  // because the first branch is treated differently from the rest.
  return useLoad(branchIds.length > 0 ? list : null, [branchIds.join()], options).data?.flat();
}

/** The first branch's active ones, and any other that the cook is tied to, or it could never be taken from him. */
function stationChoices(
  stations: readonly AdminStation[],
  { branches }: Admin,
  { branchIds }: AdminEmployeeForm,
  tiedIds: readonly string[],
) {
  // Returning an empty array drops a station from the result, so this filters and maps in one
  // pass.
  return stations.flatMap(({ id, name, active, branchId }) => {
    if (active && branchId === branchIds[0]) return { id, name };
    const remark = active ? branchNameOf(branches, branchId) : "inactiva";
    // The ties are those the employee had when the sheet opened, not the current selection, so a
    // station just deselected can still be chosen again. A tied inactive station "Parrilla" is
    // listed as "Parrilla (inactiva)"; a tied active one of another branch carries that branch's
    // name.
    return tiedIds.includes(id) ? { id, name: `${name} (${remark})` } : [];
  });
}
