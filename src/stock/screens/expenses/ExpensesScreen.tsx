/*
 * Puts together the expenses screen: the filter, the list with its further pages, the banner for
 * expenses still on the device, and the sheet for adding or editing. Data and actions come from
 * one `useExpenses` call and are handed down, so the entries, the banner and the sheet work on the
 * same load and queue. The only state held here is which sheet is open.
 */
import { useState } from "react";
import { AdminScreen } from "#src/identity/screens/admin/AdminScreen.tsx";
import { NextPageButton } from "#src/identity/screens/admin/NextPageButton.tsx";
import type { AdminScope } from "#src/identity/screens/admin/useAdminScreen.ts";
import { Section } from "#src/ui/display/Section.tsx";
import type { AdminExpense } from "../../rules/expenses/adminExpenseRecords.ts";
import { EntryList } from "../Entry.tsx";
import { ListFilter } from "../ListFilter.tsx";
import { ExpenseEntry } from "./ExpenseEntry.tsx";
import { ExpenseSheet } from "./ExpenseSheet.tsx";
import { QueueBanner } from "./QueueBanner.tsx";
import { useExpenses } from "./useExpenses.ts";

const TEXTS = {
  loading: "Cargando gastos",
  empty: "Vincula esta tablet para capturar gastos.",
  error: "No se pudo cargar gastos",
};

/**
 * Includes "all", which is a filter value and not a status an expense can have.
 */
const STATUS_LABELS = { posted: "Registrados", draft: "Borradores", voided: "Cancelados", all: "Todos" };

export function ExpensesScreen() {
  const expenses = useExpenses();
  // Null means closed. The scope is stored at the moment of opening, so a new expense is queued
  // under the organization that was current then.
  const [sheet, setSheet] = useState<{ scope: AdminScope; expense?: AdminExpense } | null>(null);
  const { admin, load } = expenses;

  // Called without an expense it opens a blank sheet, which is why the add button wraps it in a
  // function that passes nothing on.
  function open(expense?: AdminExpense): void {
    const { access } = admin;
    // Without granted access there is no scope to hand to the sheet, so the request is ignored.
    if (access.status === "granted") setSheet({ scope: access, expense });
  }

  return (
    <AdminScreen
      admin={admin}
      load={load}
      title="Gastos"
      add={{ onPress: () => open() }}
      addWorksOffline
      texts={TEXTS}
      banner={<QueueBanner queue={expenses.queue} />}
      sheets={sheet && <ExpenseSheet expenses={expenses} {...sheet} onClose={() => setSheet(null)} />}
    >
      {({ expenses: { items, meta } }) => (
        <>
          <ListFilter
            filter={expenses}
            statusLabels={STATUS_LABELS}
            placeholder="Buscar categoría, proveedor o nota"
            onSearch={load.refresh}
          />
          <Section title="Gastos recientes">
            <EntryList empty="Sin gastos para este filtro.">
              {items.map((expense) => (
                <ExpenseEntry key={expense.id} expenses={expenses} expense={expense} onEdit={open} />
              ))}
            </EntryList>
            {meta.hasNextPage && (
              <NextPageButton
                load={load}
                list="expenses"
                fetchPage={expenses.fetchPage}
                failureTitle="No se pudo cargar más gastos"
              />
            )}
          </Section>
        </>
      )}
    </AdminScreen>
  );
}
