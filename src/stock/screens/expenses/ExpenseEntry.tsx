/*
 * Shows one expense as a list entry, with a button to edit it and one that changes its status.
 * What the second button says, asks and sends comes from `statusActionOf`, and the admin's row
 * action carries it out under the expense's id. That same id tells the entry whether it is busy,
 * which holds back both buttons.
 */
import { formatDayMonth } from "#src/lib/dates.ts";
import { formatCurrency } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Mono, Muted } from "#src/ui/display/Text.tsx";
import { Row, Spacer } from "#src/ui/layout/Stack.tsx";
import {
  ADMIN_EXPENSE_PAYMENT_METHOD_LABELS,
  ADMIN_EXPENSE_STATUS_LABELS,
  type AdminExpense,
  knownPaymentMethod,
} from "../../rules/expenses/adminExpenseRecords.ts";
import { branchLabel } from "../../rules/stockTexts.ts";
import { Entry } from "../Entry.tsx";
import { statusActionOf } from "./expenseStatusActions.ts";
import type { Expenses } from "./useExpenses.ts";

/**
 * Keyed by status, so a status added to the records needs a tone here as well; `as const` keeps
 * the tones as literals and not plain strings.
 */
const STATUS_TONES = { posted: "success", draft: "warning", voided: "neutral" } as const;

interface ExpenseEntryProps {
  expenses: Expenses;
  expense: AdminExpense;
  onEdit(expense: AdminExpense): unknown;
}

export function ExpenseEntry({ expenses: { admin, load, queue }, expense, onEdit }: ExpenseEntryProps) {
  const { id, status, taxCents, notes } = expense;
  // Derived from the current status on each render, so once the list has reloaded with a posted
  // expense as voided, the same button offers to restore it.
  const { button, confirm, failureTitle, send, notice } = statusActionOf(expense);
  const busy = admin.isBusy(id);
  const changeStatus = () =>
    admin.runRowAction({
      id,
      confirm,
      failureTitle,
      // The order matters: the server is asked first, and if that fails neither the local discard
      // nor the success notice is reached.
      async run() {
        await send(admin.api);
        // A draft has now been deleted, and its photo may still be waiting.
        if (status === "draft") await queue.discard(id);
        // Comes last, so that the notice appears only after the server's change and any local
        // clean-up are done.
        await load.changed(notice);
      },
    });

  const right = (
    <>
      <Mono size={16} weight={700} color="ink1">
        {formatCurrency(expense.amountCents)}
      </Mono>
      <Pill tone={STATUS_TONES[status]}>{ADMIN_EXPENSE_STATUS_LABELS[status]}</Pill>
    </>
  );
  return (
    <Entry
      icon="receipt"
      title={expense.category}
      subtitle={`${expense.supplierName || "Sin proveedor"} · ${branchLabel(admin.branches, expense.branchId)}`}
      right={right}
    >
      <Row wrap gap={6}>
        <Pill>{ADMIN_EXPENSE_PAYMENT_METHOD_LABELS[knownPaymentMethod(expense.paymentMethod)]}</Pill>
        <Pill>{`Fecha ${formatDayMonth(expense.occurredAt)}`}</Pill>
        {taxCents > 0 && <Pill>{`Imp. ${formatCurrency(taxCents)}`}</Pill>}
      </Row>
      {notes && <Muted lines={2}>{notes}</Muted>}
      <Row>
        <Button
          variant="secondary"
          size="sm"
          icon="edit"
          label="Editar"
          disabled={busy}
          onPress={() => onEdit(expense)}
        />
        <Spacer />
        <Button {...button} size="sm" busy={busy} onPress={changeStatus} />
      </Row>
    </Entry>
  );
}
