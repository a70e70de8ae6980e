/*
 * Builds the notices that printing screens show after an action, including the one that sums up a
 * print job's outcome.
 */
import { explainPrintError } from "./jobs/printErrorText.ts";
import type { PrintJobOutcome } from "./jobs/printJobs.ts";

/** How the last action of a printing screen ended. */
export interface ActionNotice {
  tone: "success" | "danger" | "neutral";
  text: string;
}

export const successNotice = (text: string): ActionNotice => ({ tone: "success", text });
export const dangerNotice = (text: string): ActionNotice => ({ tone: "danger", text });

/**
 * With nothing printed or failed, the caller's own idle notice is returned; a failure is put into
 * words by explainPrintError.
 */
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
