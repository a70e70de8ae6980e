/*
 * Gives each severity its theme tone; the Record type demands an entry for every one.
 */
import type { Tone } from "#src/ui/theme/tokens.ts";
import type { ManagerSeverity } from "../../rules/manager/managerAlerts.ts";

export const SEVERITY_TONES: Record<ManagerSeverity, Tone> = {
  info: "neutral",
  warning: "warning",
  danger: "danger",
};
