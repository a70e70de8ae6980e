/*
 * Holds the state and actions behind the expenses screen: the filter, the loaded list with its
 * suppliers, and the queue of expenses not yet uploaded. New expenses are written to the device
 * and uploaded by the queue, while edits go straight to the server. Both then report a change to
 * the load, and the queue reloads it after an upload.
 */
import { useEffect, useState } from "react";
import { useAdminLoad } from "#src/identity/screens/admin/useAdminLoad.ts";
import { type AdminScope, useAdminScreen } from "#src/identity/screens/admin/useAdminScreen.ts";
import { nowIso } from "#src/lib/dates.ts";
import { mergeEdit } from "#src/lib/mergeEdit.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useIsFocused } from "#src/ui/navigation/screenHooks.ts";
import {
  listAdminExpenseSuppliers,
  listAdminExpenses,
  updateAdminExpense,
} from "../../api/adminExpensesClient.ts";
import { enqueueAdminExpense } from "../../data/expenseOutbox.ts";
import type {
  AdminExpense,
  AdminExpenseStatus,
  AdminExpenseValues,
} from "../../rules/expenses/adminExpenseRecords.ts";
import { canManageExpenses } from "../../rules/expenses/adminExpenseRules.ts";
import {
  type AdminExpenseForm,
  expenseFormToValues,
  expenseToForm,
  isInventoryPurchase,
} from "../../rules/expenses/expenseForm.ts";
import { useExpenseQueue } from "./useExpenseQueue.ts";

const GATE = { allows: canManageExpenses, refusal: "Tu rol no permite administrar gastos." };

export type Expenses = ReturnType<typeof useExpenses>;

export function useExpenses() {
  const admin = useAdminScreen({ gate: GATE });
  const { api, workspace } = admin;
  const [status, setStatus] = useState<AdminExpenseStatus | "all">("posted");
  const [search, setSearch] = useState("");
  // Names the current filter for the load and for the flush effect below, so a new status or
  // search text triggers both.
  const key = `${status}|${search}`;

  // Serves the first load, where `page` is left out, and the button for further pages, so both use
  // the same filter and page size.
  const fetchPage = (page?: number) =>
    listAdminExpenses({ params: { status, search, page, pageSize: 25 }, ...api });

  // Both requests run side by side, and if either fails the whole load fails.
  async function fetchAll() {
    const [expenses, suppliers] = await Promise.all([fetchPage(), listAdminExpenseSuppliers(api)]);
    return { expenses, suppliers: suppliers.items };
  }

  const load = useAdminLoad(admin, fetchAll, { key });
  const queue = useExpenseQueue(admin, load.reload);

  const focused = useIsFocused();
  const { flush } = queue;
  // Coming to the screen, or changing workspace or filter while on it, is taken as a moment to try
  // the uploads again. If a pass is already under way, `flush` joins it.
  useEffect(() => {
    if (focused) void flush();
  }, [focused, workspace, key, flush]);

  /** A new expense always goes through the outbox, so it is safe before the network is even tried. */
  async function capture(scope: AdminScope, form: AdminExpenseForm): Promise<void> {
    const values = expenseFormToValues(form);
    await enqueueAdminExpense(await getLocalDatabase(), {
      ...values,
      organizationId: scope.workspace.organization.id,
      occurredAt: values.occurredAt ?? nowIso(),
      supplierNameText: form.supplierNameText.trim(),
      isInventoryPurchase: isInventoryPurchase(form),
      photoUri: form.photoUri,
    });
    // Neither this nor the reload is awaited: the expense is already stored, so the sheet can
    // close without waiting for the network.
    void queue.flushAfresh();
    void load.changed(`Gasto ${values.category} registrado.`);
  }

  async function update(expense: AdminExpense, form: AdminExpenseForm): Promise<void> {
    const values = expenseFormToValues(form);
    // The original goes through the same conversion as the edit, so differences that come only
    // from turning a record into form text do not count as changes. If just the category was
    // edited, only the category is sent.
    const shown = expenseFormToValues(expenseToForm(expense));
    // Somebody else may have corrected the rest meanwhile, or cancelled the expense.
    const changes = mergeEdit<Partial<AdminExpenseValues>>(shown, values, {});
    // An untouched form sends no request, yet it still gets the notice and the reload.
    if (Object.keys(changes).length > 0) await updateAdminExpense(expense.id, changes, api);
    void load.changed(`Gasto ${values.category} actualizado.`);
  }

  return { admin, load, queue, status, setStatus, search, setSearch, fetchPage, capture, update };
}
