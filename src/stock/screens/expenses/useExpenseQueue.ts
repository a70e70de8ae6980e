import { useRef, useState } from "react";
import type { Admin } from "#src/identity/screens/admin/useAdminScreen.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import {
  discardAdminExpense,
  listUnfinishedAdminExpenses,
  retryFailedAdminExpense,
} from "../../data/expenseOutbox.ts";
import { flushAdminExpenseQueue } from "../../data/expenseOutboxFlush.ts";
import type { ExpenseQueueEntry } from "../../rules/expenses/expenseQueueRules.ts";

export type ExpenseQueue = ReturnType<typeof useExpenseQueue>;

/** What is still on the device, and the passes that upload it: one at a time, and never failing. */
export function useExpenseQueue(admin: Admin, onUploaded: () => unknown) {
  const [entries, setEntries] = useState<ExpenseQueueEntry[]>([]);
  const pass = useRef<Promise<void> | null>(null);
  const organizationId = admin.workspace?.organization.id;

  async function readEntries(): Promise<void> {
    if (organizationId)
      setEntries(await listUnfinishedAdminExpenses(await getLocalDatabase(), organizationId));
  }

  async function runPass(): Promise<void> {
    if (!organizationId) return;
    // Read beforehand too: on a dead network a pass takes long to give up.
    await readEntries();
    const db = await getLocalDatabase();
    const flushed = await flushAdminExpenseQueue(db, { organizationId, ...admin.api });
    await readEntries();
    if (flushed.expensesUploaded === 0) return;
    onUploaded();
    // Their photos go up in a pass of their own.
    if (!flushed.offline) await runPass();
  }

  /** Starts a pass, or joins the one under way. */
  const flush = useStableCallback(() => {
    pass.current ??= runPass()
      .catch(leaveForNextPass)
      .finally(() => {
        pass.current = null;
      });
    return pass.current;
  });

  /** For an entry that has just become due, of which a pass under way knows nothing. */
  async function flushAfresh(): Promise<void> {
    if (pass.current) await Promise.all([readEntries().catch(leaveForNextPass), pass.current]);
    await flush();
  }

  const retry = (id: string) =>
    admin.runRowAction({
      id,
      failureTitle: "No se pudo actualizar",
      async run() {
        await retryFailedAdminExpense(await getLocalDatabase(), id);
        await flushAfresh();
      },
    });

  async function discard(id: string): Promise<void> {
    await discardAdminExpense(await getLocalDatabase(), id);
    await readEntries();
  }

  return { entries, flush, flushAfresh, retry, discard };
}

function leaveForNextPass(): void {}
