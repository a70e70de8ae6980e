/*
 * Edits a register's name, for an existing register or a new one. `submit` validates the form and
 * then sends the request, with closing the sheet as its callback.
 */
import { Notice } from "#src/ui/display/Notice.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { validateCashRegisterForm } from "../../../rules/cash/cashForms.ts";
import type { CashAdminRegister } from "../../../rules/cash/cashRecords.ts";
import { configureCashRegisterRequest } from "../cashRequests.ts";
import type { CashAdmin } from "../useCashAdmin.ts";
import { RequestSheet } from "./RequestSheet.tsx";

/** Renames `register`, or adds one to the selected branch. */
export function RegisterSheet({ cash, register }: { cash: CashAdmin; register?: CashAdminRegister }) {
  // The branch is the selected one and has no field here, so its error is shown in a notice under
  // the name.
  const form = useForm({ branchId: cash.branchId, name: register?.name ?? "" });
  const submit = () =>
    form.submit({
      validate: validateCashRegisterForm,
      // An undefined id is what tells adding from renaming. Returning the promise of `send` lets
      // the form wait for it.
      save: (values) => cash.send(configureCashRegisterRequest(register?.id, values), cash.closeSheet),
    });

  return (
    <RequestSheet
      cash={cash}
      title={register ? "Editar caja" : "Nueva caja"}
      submitLabel={register ? "Guardar cambios" : "Agregar caja"}
      onSubmit={submit}
    >
      <TextField
        autoFocus
        label="Nombre"
        placeholder="Caja principal, barra, terraza"
        {...form.text("name")}
      />
      <Notice tone="danger">{form.errors.branchId}</Notice>
    </RequestSheet>
  );
}
