/*
 * Chooses the notice for the outcome of one print job: the caller supplies the idle notice and the
 * success text, while a failure is worded by `explainPrintError`.
 */
import { type ActionNotice, dangerNotice, successNotice } from "#src/lib/actionNotice.ts";
import { explainPrintError } from "./printErrorText.ts";
import type { PrintJobOutcome } from "./printJobs.ts";

export function printOutcomeNotice(
  outcome: PrintJobOutcome,
  printed: string,
  idle: ActionNotice,
): ActionNotice {
  if (outcome.status === "idle") return idle;
  return outcome.status === "printed"
    ? successNotice(printed)
    : dangerNotice(explainPrintError(outcome.error));
}
