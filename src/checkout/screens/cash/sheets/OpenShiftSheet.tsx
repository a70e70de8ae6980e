/*
 * Opens a shift on one register with a starting balance. The typed amount is a draft held in
 * `cash`, `submit` validates it together with the register id, and the request goes out only if
 * both pass.
 */
import { useEffect, useState } from "react";
import type { FormErrors } from "#src/lib/formValidation.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { validateOpenShiftForm } from "../../../rules/cash/cashForms.ts";
import { CashField } from "../CashField.tsx";
import { openCashShiftRequest } from "../cashRequests.ts";
import type { CashAdmin } from "../useCashAdmin.ts";
import { RequestSheet } from "./RequestSheet.tsx";

export function OpenShiftSheet({ cash, registerId }: { cash: CashAdmin; registerId: string }) {
  const { opening } = cash.drafts;
  const [errors, setErrors] = useState<FormErrors<"cashRegisterId" | "openingAmount">>({});
  // The register can be missing from the current list, so the row below has fallback texts.
  const register = cash.registers.find(({ id }) => id === registerId);
  // The draft is kept under the register's id outside this component, so closing the sheet does
  // not discard the amount, and each register has its own.
  const form = { cashRegisterId: registerId, ...opening.of(registerId) };

  // Another device may just have opened this register.
  useEffect(() => requestSync("interval"), []);

  function type(openingAmount: string): void {
    opening.change(registerId, { openingAmount });
    setErrors({});
  }

  async function submit(): Promise<void> {
    const validation = validateOpenShiftForm(form);
    // Set even when validation passes, which removes the errors of an earlier attempt.
    setErrors(validation.errors);
    if (!validation.valid) return;
    // The draft is cleared only in the callback given to `send`, together with closing the sheet,
    // and not before the request.
    await cash.send(openCashShiftRequest(form), () => {
      opening.clear(registerId);
      cash.closeSheet();
    });
  }

  return (
    <RequestSheet cash={cash} title="Abrir caja" submitLabel="Abrir caja" onSubmit={submit}>
      <ListCard>
        <ListRow
          icon="cash"
          title={register?.name ?? "Caja"}
          subtitle={register?.branchName ?? "Sucursal seleccionada"}
        />
      </ListCard>
      <Notice tone="danger">{errors.cashRegisterId}</Notice>
      <CashField
        autoFocus
        label="Saldo inicial"
        value={form.openingAmount}
        error={errors.openingAmount}
        onChangeText={type}
      />
    </RequestSheet>
  );
}
