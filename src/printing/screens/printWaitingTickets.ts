import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { processPendingPrintJobs } from "../data/printJobAgent.ts";
import { hasStalePrintJobs } from "../data/printQueue.ts";
import { explainPrintError } from "../rules/jobs/printErrorText.ts";
import { findPrintTrouble } from "../rules/jobs/printJobs.ts";

const TOO_LATE =
  "Hay tickets que esperaron más de media hora y ya no se imprimieron. Un gerente puede reintentarlos en Impresoras.";

/**
 * Prints what a power cut has left waiting, since no timer comes back for it, and tells whoever has just signed in when
 * it fails. Never rejects.
 */
export async function printWaitingTickets(): Promise<void> {
  const trouble = await getLocalDatabase()
    .then(printAll)
    .catch(() => null);
  if (trouble) await showAlert("Tickets pendientes de este equipo", trouble);
}

async function printAll(db: LocalDatabase): Promise<string | null> {
  const tooLate = await hasStalePrintJobs(db);
  const run = await processPendingPrintJobs(db, { limit: Number.POSITIVE_INFINITY });
  const failure = findPrintTrouble(run);
  if (failure) return explainPrintError(failure.error);
  return tooLate ? TOO_LATE : null;
}
