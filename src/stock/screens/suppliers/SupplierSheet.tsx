/*
 * Creates a supplier or edits an existing one in the same form sheet. Having a `supplier` decides
 * the starting values, the titles and which request is sent. Saving a new one sends the form's
 * values, while an edit first reads the record again and applies the form to it. After either, the
 * sheet closes and the directory reloads with a notice.
 */
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { optionsFromLabels, optionsFromNamed } from "#src/ui/fields/options.ts";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { Row } from "#src/ui/layout/Stack.tsx";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import {
  createAdminSupplier,
  getAdminSupplierDetail,
  updateAdminSupplier,
} from "../../api/adminSuppliersClient.ts";
import { ALL_BRANCHES_LABEL, branchLabel } from "../../rules/stockTexts.ts";
import {
  ADMIN_SUPPLIER_STATUS_LABELS,
  type AdminSupplier,
} from "../../rules/suppliers/adminSupplierRecords.ts";
import {
  type AdminSupplierForm,
  newSupplierForm,
  SUPPLIER_LIMITS,
  supplierFormToInput,
  supplierToForm,
  validateAdminSupplierForm,
} from "../../rules/suppliers/supplierForm.ts";
import type { Suppliers } from "./useSuppliers.ts";

const STATUSES = optionsFromLabels(ADMIN_SUPPLIER_STATUS_LABELS);

interface SupplierSheetProps {
  directory: Suppliers;
  /**
   * Left out for a new supplier.
   */
  supplier?: AdminSupplier;
  onClose(): void;
}

export function SupplierSheet({ directory, supplier, onClose }: SupplierSheetProps) {
  const { api, branches, session } = directory.admin;
  // A new supplier starts at the branch of the session, or at "" without one, which is also the
  // value of the option for all branches.
  const form = useForm(supplier ? supplierToForm(supplier) : newSupplierForm(session?.branchId ?? ""));
  const { branchId } = form.values;
  // Joins a text field with its length limit under one name. The type admits just the names in
  // `SUPPLIER_LIMITS`, so a field without a limit cannot be passed by mistake.
  const limited = (name: keyof typeof SUPPLIER_LIMITS) => ({
    ...form.text(name),
    maxLength: SUPPLIER_LIMITS[name],
  });
  // Whoever cannot choose leaves a supplier where it is, even when signed in at another branch.
  const branchOptions = directory.choosesBranch
    ? [{ value: "", label: ALL_BRANCHES_LABEL }, ...optionsFromNamed(branches)]
    : [{ value: branchId, label: branchLabel(branches, branchId) }];

  // The form is applied to a copy read just now, not to the record the sheet was opened with,
  // which may be out of date. If that read fails, no update is sent.
  async function update(supplierId: string): Promise<AdminSupplier> {
    const current = supplierToForm((await getAdminSupplierDetail(supplierId, api)).supplier);
    return updateAdminSupplier(supplierId, supplierFormToInput(form.appliedTo(current)), api);
  }

  async function save(values: AdminSupplierForm): Promise<void> {
    // Both requests answer with the supplier, and the notice uses the name from that answer and
    // not the typed one.
    const { name } = await (supplier
      ? update(supplier.id)
      : createAdminSupplier(supplierFormToInput(values), api));
    // Reached after the server has accepted, so a failure keeps the sheet open. The reload is not
    // awaited, because the sheet is finished by then.
    onClose();
    void directory.changed(`Proveedor ${name} ${supplier ? "actualizado" : "creado"}.`);
  }

  // The subtitle comes from the record passed in, so it keeps the old name while a new one is
  // being typed. `form.sheet` receives the validation and the save together and supplies the
  // remaining sheet props.
  return (
    <FormSheet
      icon="building"
      title={supplier ? "Editar proveedor" : "Nuevo proveedor"}
      subtitle={supplier?.name ?? "Directorio online."}
      maxWidth={560}
      {...form.sheet({ validate: validateAdminSupplierForm, save })}
      onClose={onClose}
    >
      <TextField label="Nombre" autoFocus placeholder="Abarrotes del Norte" {...limited("name")} />
      <ChoiceChips label="Sucursal base" options={branchOptions} {...form.choice("branchId")} />
      <Row equal align="start" gap={10}>
        <TextField label="Contacto" placeholder="Nombre" {...limited("contactName")} />
        <ChoiceChips label="Estado" options={STATUSES} {...form.choice("status")} />
      </Row>
      <Row equal align="start" gap={10}>
        <TextField label="Teléfono" inputMode="tel" placeholder="5512345678" {...limited("phone")} />
        <TextField
          label="Correo"
          inputMode="email"
          autoCapitalize="none"
          placeholder="ventas@example.com"
          {...limited("email")}
        />
      </Row>
      <TextField
        label="Notas"
        multiline
        placeholder="Condiciones, días de entrega o referencia"
        {...limited("notes")}
      />
    </FormSheet>
  );
}
