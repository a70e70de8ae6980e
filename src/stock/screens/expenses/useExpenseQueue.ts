import { useRef, useState } from "react";
import type { Admin } from "#src/backoffice/screens/admin/useAdminScreen.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { listUnfinishedAdminExpenses, retryFailedAdminExpense } from "../../data/expenseOutbox.ts";
import { flushAdminExpenseQueue } from "../../data/expenseOutboxFlush.ts";
import type { ExpenseQueueEntry } from "../../rules/expenses/expenseQueueRules.ts";

export type ExpenseQueue = ReturnType<typeof useExpenseQueue>;

/** What is still on the device, and the passes that upload it: one at a time, and never failing. */
export function useExpenseQueue(admin: Admin, onUploaded: () => unknown) {
  const [entries, setEntries] = useState<ExpenseQueueEntry[]>([]);
  const flushing = useRef(false);
  const organizationId = admin.workspace?.organization.id;

  const flush = useStableCallback(async () => {
    if (!organizationId || flushing.current) return;
    flushing.current = true;
    try {
      const db = await getLocalDatabase();
      // Read beforehand too: on a dead network a pass takes long to give up.
      setEntries(await listUnfinishedAdminExpenses(db, organizationId));
      const { expensesUploaded } = await flushAdminExpenseQueue(db, { organizationId, ...admin.api });
      setEntries(await listUnfinishedAdminExpenses(db, organizationId));
      if (expensesUploaded > 0) onUploaded();
    } catch {
      // The entries stay where they are, for the next pass.
    } finally {
      flushing.current = false;
    }
  });

  const retry = (id: string) =>
    admin.runRowAction({
      id,
      failureTitle: "No se pudo actualizar",
      async run() {
        await retryFailedAdminExpense(await getLocalDatabase(), id);
        await flush();
      },
    });

  return { entries, flush, retry };
}
