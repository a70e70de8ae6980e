/*
 * Shows the sheet in which an expense is created or edited; the presence of `expense` decides
 * which. One form object holds all the values and is shared with the branch, supplier and
 * inventory blocks, while the camera hands its photo back into it. Saving passes the validated
 * values to `update` or `capture` of the expenses hook and then closes the sheet.
 */
import { useState } from "react";
import type { AdminScope } from "#src/identity/screens/admin/useAdminScreen.ts";
import { resolveWorkspaceBranchId } from "#src/store/rules/workspace.ts";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { optionsFromLabels } from "#src/ui/fields/options.ts";
import { AmountField, TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { Grid, Row } from "#src/ui/layout/Stack.tsx";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import {
  ADMIN_EXPENSE_PAYMENT_METHOD_LABELS,
  ADMIN_EXPENSE_STATUS_LABELS,
  type AdminExpense,
  type AdminExpenseStatus,
} from "../../rules/expenses/adminExpenseRecords.ts";
import {
  type AdminExpenseForm,
  EXPENSE_LIMITS,
  expenseToForm,
  newExpenseForm,
  validateAdminExpenseForm,
} from "../../rules/expenses/expenseForm.ts";
import { BranchAndSupplier } from "./BranchAndSupplier.tsx";
import { InventoryPurchaseBlock } from "./InventoryPurchaseBlock.tsx";
import { ReceiptCamera } from "./ReceiptCamera.tsx";
import type { Expenses } from "./useExpenses.ts";

const PAYMENT_METHODS = optionsFromLabels(ADMIN_EXPENSE_PAYMENT_METHOD_LABELS);
/**
 * The parameter type limits the values to real statuses, and the label is taken from the shared
 * table, so the form and the list entries word a status alike.
 */
const statusOption = (value: AdminExpenseStatus) => ({ value, label: ADMIN_EXPENSE_STATUS_LABELS[value] });
const NEW_STATUSES = [statusOption("posted"), statusOption("draft")];
/**
 * Cancelling is a choice only for an expense that already exists; a new one starts as posted or
 * draft.
 */
const ALL_STATUSES = [...NEW_STATUSES, statusOption("voided")];

interface ExpenseSheetProps {
  expenses: Expenses;
  scope: AdminScope;
  /**
   * Left out for a new expense. It also decides the titles, the statuses on offer and whether the
   * inventory purchase can still be changed.
   */
  expense?: AdminExpense;
  onClose(): void;
}

export function ExpenseSheet({ expenses, scope, expense, onClose }: ExpenseSheetProps) {
  // An existing expense fills the form with its own values. A new one starts from the branch
  // resolved for the workspace, or from an empty branch if none can be resolved.
  const form = useForm(() =>
    expense ? expenseToForm(expense) : newExpenseForm(resolveWorkspaceBranchId(scope.workspace) ?? ""),
  );
  // Kept apart from the form because the camera is drawn beside the form sheet, not in place of
  // it. The form stays mounted meanwhile, so what was typed is still there when the photo arrives.
  const [cameraOpen, setCameraOpen] = useState(false);

  async function save(values: AdminExpenseForm): Promise<void> {
    // Closing waits for this, so a rejected save leaves the sheet open with its values. For a new
    // expense the wait covers only the write to the outbox, since `capture` does not wait for the
    // upload; an edit waits for the server.
    await (expense ? expenses.update(expense, values) : expenses.capture(scope, values));
    onClose();
  }

  return (
    <>
      <FormSheet
        icon="receipt"
        title={expense ? "Editar gasto" : "Nuevo gasto"}
        subtitle={expense?.category ?? "Captura rápida online."}
        maxWidth={620}
        {...form.sheet({ validate: validateAdminExpenseForm, save })}
        onClose={onClose}
      >
        <TextField
          label="Categoría"
          autoFocus
          placeholder="Renta, luz, insumos"
          maxLength={EXPENSE_LIMITS.category}
          {...form.text("category")}
        />
        <Row equal align="start" gap={10}>
          <AmountField label="Monto" {...form.text("amount")} />
          <AmountField label="Impuestos" {...form.text("tax")} />
        </Row>
        <ChoiceChips
          label="Método de pago"
          options={PAYMENT_METHODS}
          // The drawer's count knows only its own movements.
          hint={!expense && "Si el dinero sale de la caja, regístralo también en Caja → Sacar $."}
          {...form.choice("paymentMethod")}
        />
        <BranchAndSupplier form={form} scope={scope} suppliers={expenses.load.data?.suppliers ?? []} />
        <Grid columns="1fr 2fr" align="start">
          <TextField label="Fecha" placeholder="YYYY-MM-DD" {...form.text("occurredAt")} />
          <ChoiceChips
            label="Estado"
            options={expense ? ALL_STATUSES : NEW_STATUSES}
            {...form.choice("status")}
          />
        </Grid>
        <InventoryPurchaseBlock
          form={form}
          editing={expense !== undefined}
          onTakePhoto={() => setCameraOpen(true)}
        />
        <TextField
          label="Notas"
          multiline
          placeholder="Referencia, folio o contexto"
          maxLength={EXPENSE_LIMITS.notes}
          {...form.text("notes")}
        />
      </FormSheet>
      {cameraOpen && (
        <ReceiptCamera onPhoto={(uri) => form.set("photoUri", uri)} onClose={() => setCameraOpen(false)} />
      )}
    </>
  );
}
