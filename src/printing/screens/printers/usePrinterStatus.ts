/*
 * Loads printers, branches and recent jobs from the local database and offers the actions on them:
 * printing a test page, processing the next job and putting a failed job back in the queue.
 * Branch, open printer and visible list are derived on every render from the loaded data and a few
 * ids in state. Actions run under a shared busy marker, report through one notice and reload the
 * data once they have changed something.
 */
import { useState } from "react";
import { resolveLocalAuthorization } from "#src/identity/data/localAuthorization.ts";
import { getDefaultBranchId } from "#src/identity/rules/reachableBranches.ts";
import { useSensitiveAction } from "#src/identity/screens/authorization/useSensitiveAction.ts";
import { type ActionNotice, failureNotice, successNotice } from "#src/lib/actionNotice.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import type { WorkspacePrinter } from "#src/store/rules/workspace.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { useVisitNotice } from "#src/ui/navigation/screenHooks.ts";
import { loadPrinterAdminState } from "../../data/printerAdmin.ts";
import { processNextPrintJob, processPrintJob } from "../../data/printJobAgent.ts";
import { requeuePrintJob } from "../../data/printQueue.ts";
import { queuePrinterTestPage } from "../../data/testPrints.ts";
import type { PrintJobOutcome } from "../../rules/jobs/printJobs.ts";
import { printOutcomeNotice } from "../../rules/jobs/printOutcomeNotice.ts";
import { getPrinterScopedJobs, isLeftUnprinted } from "../../rules/printers/printerAdminView.ts";

/**
 * Tests and retries carry the id of their printer or job, which lets one button be told from its
 * neighbours while it is busy.
 */
export type BusyMarker = "registration" | "queue" | `test:${string}` | `retry:${string}`;
export type PrinterStatus = ReturnType<typeof usePrinterStatus>;

const NOTHING_WAITING: ActionNotice = { tone: "neutral", text: "No hay trabajos pendientes de este equipo." };
const ONLY_FAILED: ActionNotice = {
  tone: "warning",
  text: "No hay trabajos pendientes, pero quedan errores en este equipo. Presiona Reintentar en cada uno.",
};

const RETRY_PROMPT = {
  title: "Autorizar reintento",
  description: "Ingresa el PIN de gerente, administrador o propietario para reintentar la impresión.",
};

/** The device's printers and recent jobs, and what can be done to them. It needs no connection. */
export function usePrinterStatus() {
  const load = useLoad(async () => loadPrinterAdminState(await getLocalDatabase()), [], {
    fallbackError: "No se pudieron cargar impresoras.",
  });
  const [chosenBranchId, setChosenBranchId] = useState("");
  // Only the id is kept. The printer itself is looked up among those of the current branch, so
  // after a reload it is up to date, and it is undefined if it is no longer there.
  const [printerId, setPrinterId] = useState<string | null>(null);
  const [notice, setNotice] = useVisitNotice<ActionNotice | null>(null);
  const [busy, setBusy] = useState<BusyMarker | null>(null);
  const [retryReason, setRetryReason] = useState("");
  const authorization = useSensitiveAction();

  const branches = load.data?.branches ?? [];
  const branchIds = branches.map(({ id }) => id);
  // Until a branch is chosen on this screen, the session's branch is proposed. The loaded ids go
  // along so that the default is picked with regard to the branches that exist here.
  const branchId = getDefaultBranchId(branchIds, chosenBranchId || getCurrentLocalSession()?.branchId);
  const printers = load.data?.printers.filter((printer) => printer.branchId === branchId) ?? [];

  function hasFailedJobs({ id }: WorkspacePrinter): boolean {
    return getPrinterScopedJobs(load.data?.jobs ?? [], id).some(isLeftUnprinted);
  }

  /** Null goes back to the list. The notice was about what is being left. */
  function openPrinter(id: string | null): void {
    setPrinterId(id);
    setNotice(null);
  }

  // Also clears the notice through openPrinter, so a caller with something to announce must set
  // its notice afterwards.
  function selectBranch(id: string): void {
    setChosenBranchId(id);
    openPrinter(null);
  }

  /** A printer that doesn't answer must not hold up the other buttons, so a second action takes the marker. */
  async function whileBusy(marker: BusyMarker, task: () => Promise<void>): Promise<void> {
    setBusy(marker);
    try {
      await task();
    } finally {
      // Clears the marker only if it is still this task's own. If "queue" starts while "test:a" is
      // running, the end of the test leaves "queue" in place, and the end of the queue task then
      // clears it.
      setBusy((current) => (current === marker ? null : current));
    }
  }

  // Shared by test pages and the queue. A failure becomes a notice and is not thrown further, and
  // the reload runs either way because a failed attempt may have changed the job too.
  function print(marker: BusyMarker, printed: string, run: (db: LocalDatabase) => Promise<PrintJobOutcome>) {
    return whileBusy(marker, async () => {
      try {
        // Chosen before printing, from the jobs loaded so far: with failed jobs on this branch's
        // printers, an empty queue gets a hint to retry them instead of a plain "nothing pending".
        const idle = printers.some(hasFailedJobs) ? ONLY_FAILED : NOTHING_WAITING;
        setNotice(printOutcomeNotice(await run(await getLocalDatabase()), printed, idle));
      } catch (error) {
        setNotice(failureNotice(error, "No se pudo imprimir."));
      }
      await load.reload();
    });
  }

  async function requeue(jobId: string, authorizationPin?: string): Promise<void> {
    const db = await getLocalDatabase();
    // Resolved before the job is touched, so a refused PIN changes nothing. The user it yields is
    // recorded as the one who authorized the retry.
    const { userId } = await resolveLocalAuthorization(db, { action: "print.job.requeue", authorizationPin });
    await requeuePrintJob(db, jobId, { authorizedByUserId: userId, reason: retryReason.trim() });
    // Cleared only after the job is back in the queue, so a failed attempt keeps the typed reason.
    setRetryReason("");
    await load.reload();
    // Requeuing prints nothing by itself; the job waits for processNext, as the notice says.
    setNotice(successNotice("Trabajo listo para reintentar. Ahora presiona Procesar siguiente."));
  }

  async function retry(jobId: string): Promise<void> {
    setNotice(null);
    try {
      // requeue lets its errors through, so attempt sees them before the catch below does. The
      // busy marker sits inside the attempt and covers the requeue with its reload, not what the
      // attempt does around it.
      await authorization.attempt(RETRY_PROMPT, (pin) =>
        whileBusy(`retry:${jobId}`, () => requeue(jobId, pin)),
      );
    } catch (error) {
      setNotice(failureNotice(error, "No se pudo reintentar la impresión."));
    }
  }

  return {
    load,
    branchId,
    selectBranch,
    printers,
    printer: printers.find(({ id }) => id === printerId),
    openPrinter,
    notice,
    setNotice,
    busy,
    whileBusy,
    retryReason,
    setRetryReason,
    retry,
    retryPrompt: authorization.prompt,
    test: (id: string) =>
      print(`test:${id}`, "Prueba impresa.", async (db) =>
        processPrintJob(db, await queuePrinterTestPage(db, id)),
      ),
    // Takes whichever job is next, whereas test queues a page and processes exactly that job.
    processNext: () => print("queue", "Trabajo impreso.", processNextPrintJob),
  };
}
