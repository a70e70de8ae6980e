import { useState } from "react";
import { AdminScreen } from "#src/backoffice/screens/admin/AdminScreen.tsx";
import { NextPageButton } from "#src/backoffice/screens/admin/NextPageButton.tsx";
import type { AdminScope } from "#src/backoffice/screens/admin/useAdminScreen.ts";
import { SegmentedControl } from "#src/ui/controls/SegmentedControl.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { optionsFromLabels } from "#src/ui/fields/options.ts";
import type { AdminExpense } from "../../rules/expenses/adminExpenseRecords.ts";
import { EntryList } from "../Entry.tsx";
import { SearchBar } from "../SearchBar.tsx";
import { ExpenseEntry } from "./ExpenseEntry.tsx";
import { ExpenseSheet } from "./ExpenseSheet.tsx";
import { QueueBanner } from "./QueueBanner.tsx";
import { useExpenses } from "./useExpenses.ts";

const TEXTS = {
  loading: "Cargando gastos",
  empty: "Vincula esta tablet para capturar gastos.",
  error: "No se pudo cargar gastos",
};

const STATUSES = optionsFromLabels({
  posted: "Registrados",
  draft: "Borradores",
  voided: "Cancelados",
  all: "Todos",
});

export function ExpensesScreen() {
  const expenses = useExpenses();
  const [sheet, setSheet] = useState<{ scope: AdminScope; expense?: AdminExpense } | null>(null);
  const { admin, load } = expenses;

  function open(expense?: AdminExpense): void {
    if (admin.access.status === "granted") setSheet({ scope: admin.access, expense });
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
          <SegmentedControl
            accessibilityLabel="Estado"
            options={STATUSES}
            value={expenses.status}
            onChange={expenses.setStatus}
          />
          <SearchBar
            placeholder="Buscar categoría, proveedor o nota"
            value={expenses.search}
            onChangeText={expenses.setSearch}
            onSearch={load.refresh}
          />
          <Section title="Gastos recientes">
            <EntryList empty="Sin gastos para este filtro.">
              {items.map((expense) => (
                <ExpenseEntry key={expense.id} expenses={expenses} expense={expense} onEdit={open} />
              ))}
            </EntryList>
            {items.length < meta.total && (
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
