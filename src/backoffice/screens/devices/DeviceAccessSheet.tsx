/*
 * Edits one device's name, branch, assigned user and status in a form sheet. Saving reads the
 * device again, applies the form to that reading, asks for confirmation if the resulting status
 * isn't active, and then sends the change. The sheet closes and the notice goes out only after the
 * update succeeds.
 */
import type { Admin } from "#src/identity/screens/admin/useAdminScreen.ts";
import { isAdminRole } from "#src/store/rules/roles.ts";
import type { WorkspaceBranch } from "#src/store/rules/workspace.ts";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { optionsFromNamed } from "#src/ui/fields/options.ts";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { askConfirmation } from "#src/ui/overlays/dialogs.ts";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import { type AdminDeviceSummary, updateAdminDeviceAccess } from "../../api/adminDevicesApi.ts";
import {
  ADMIN_DEVICE_STATUS_LABELS,
  ADMIN_MANAGED_DEVICE_STATUSES,
  type AdminDeviceAccessForm,
  type AdminManagedDeviceStatus,
  DEVICE_NAME_MAX_LENGTH,
  deviceToForm,
  KEEP_ASSIGNMENT,
  toDeviceAccessChange,
  validateAdminDeviceAccessForm,
} from "../../rules/adminDeviceRules.ts";
import type { AdminEmployee } from "../../rules/adminEmployeeRules.ts";

const STATUS_OPTIONS = ADMIN_MANAGED_DEVICE_STATUSES.map((value) => ({
  value,
  label: ADMIN_DEVICE_STATUS_LABELS[value],
}));

interface DeviceAccessSheetProps {
  admin: Admin;
  device: AdminDeviceSummary;
  branches: WorkspaceBranch[];
  employees: AdminEmployee[];
  /**
   * Called at save time, so that the change is built on the device's current values and not on the
   * listed copy.
   */
  read(deviceId: string): Promise<AdminDeviceSummary>;
  onSaved(notice: string): unknown;
  onClose(): void;
}

/** No screen gives a device its access back. */
function askToBlock(name: string, status: AdminManagedDeviceStatus): Promise<boolean> {
  // Resolves to the user's answer; save sends nothing when it is false.
  return askConfirmation({
    title: `Marcar como ${ADMIN_DEVICE_STATUS_LABELS[status].toLowerCase()}`,
    message: `Nadie podrá trabajar en "${name}", y desde aquí no podrás reactivarlo.`,
    confirmLabel: "Bloquear",
    cancelLabel: "Volver",
    destructive: true,
  });
}

export function DeviceAccessSheet({
  admin,
  device,
  branches,
  employees,
  read,
  onSaved,
  onClose,
}: DeviceAccessSheetProps) {
  const form = useForm<AdminDeviceAccessForm>(deviceToForm(device));
  // The empty id stands for no branch, and only an admin role is offered it.
  const noBranch = isAdminRole(admin.session?.role) ? [{ id: "", name: "Sin sucursal" }] : [];
  // Leaving the assignment alone and clearing it are separate choices: KEEP_ASSIGNMENT is the
  // first, the empty string the second. Employees who aren't active are left out.
  const assignees = [
    { value: KEEP_ASSIGNMENT, label: "No cambiar" },
    { value: "", label: "Sin usuario" },
    ...employees
      .filter(({ status }) => status === "active")
      .map(({ id, displayName }) => ({ value: id, label: displayName })),
  ];

  async function save(): Promise<void> {
    // The device prop may be old by now. Another person's change to it would be overwritten if the
    // update were built on that copy.
    const change = toDeviceAccessChange(form.appliedTo(deviceToForm(await read(device.id))));
    // The test looks at the status about to be sent, after the fresh reading. Declining returns
    // before the update and before onClose, so nothing is sent.
    if (change.status !== "active" && !(await askToBlock(device.deviceName, change.status))) return;
    // The notice takes the name from the reply, so it shows what was stored. If the update throws,
    // neither onClose nor onSaved runs.
    const { name } = await updateAdminDeviceAccess(device.id, change, admin.api);
    onClose();
    onSaved(`Dispositivo ${name} actualizado.`);
  }

  return (
    <FormSheet
      icon="edit"
      title="Editar dispositivo"
      subtitle={device.deviceName}
      {...form.sheet({ validate: validateAdminDeviceAccessForm, save })}
      onClose={onClose}
    >
      <TextField
        label="Nombre"
        placeholder="Tablet Caja Principal"
        maxLength={DEVICE_NAME_MAX_LENGTH}
        {...form.text("name")}
      />
      <ChoiceChips
        label="Sucursal"
        options={optionsFromNamed([...noBranch, ...branches])}
        {...form.choice("branchId")}
      />
      <ChoiceChips label="Usuario asignado" options={assignees} {...form.choice("assignedUserId")} />
      <ChoiceChips label="Estado" options={STATUS_OPTIONS} {...form.choice("status")} />
    </FormSheet>
  );
}
