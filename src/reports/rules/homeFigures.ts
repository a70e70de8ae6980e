/*
 * Turns dates, sales, sync state and an unclosed shift into the short Spanish texts that the home
 * screen shows, with a tone or flag for how to draw them.
 */
import type { StaleOpenShiftInfo } from "#src/checkout/rules/cash/cashRecords.ts";
import { SHORT_MONTHS } from "#src/lib/dates.ts";
import { roundHalfUp } from "#src/lib/numbers.ts";
import type { LocalSyncStatus } from "#src/sync/rules/status/localSyncStatus.ts";

/**
 * Indexed by getDay(), where 0 is Sunday, so the list must start with "Domingo".
 */
const WEEKDAYS = ["Domingo", "Lunes", "Martes", "Miércoles", "Jueves", "Viernes", "Sábado"];

/** "Miércoles 4 jun" */
export function homeDateLabel(date: Date): string {
  return `${WEEKDAYS[date.getDay()]} ${date.getDate()} ${SHORT_MONTHS[date.getMonth()]}`;
}

/** Null when nothing was sold the day before. A fall too small to show is still a fall. */
export function changeSinceYesterday(grossSales: number, previousGross: number) {
  if (previousGross <= 0) return null;
  const change = (100 * (grossSales - previousGross)) / previousGross;
  const percent = `${roundHalfUp(change)}%`;
  // The unrounded change picks the tone: 996 against 1000 is -0.4, which prints "0%" without a
  // plus and stays "danger".
  return change >= 0
    ? ({ label: `+${percent}`, tone: "success" } as const)
    : ({ label: percent, tone: "danger" } as const);
}

/**
 * A missing workspace wins over the sync state, but the dot still tells whether anything is
 * waiting.
 */
export function syncBadge(status: LocalSyncStatus, hasWorkspace: boolean) {
  const dot = status.pendingTotal === 0;
  if (!hasWorkspace) return { label: "Alta pendiente", tone: "warning", dot } as const;
  return { label: dot ? status.label : `${status.pendingTotal} por sincronizar`, tone: status.tone, dot };
}

export function dayCloseStatus(staleShift: StaleOpenShiftInfo | null) {
  if (!staleShift) return { label: "Ver corte de hoy", needsAttention: false };
  return staleShift.authorizedForToday
    ? { label: "Turno de ayer autorizado", needsAttention: false }
    : { label: "Turno de ayer sin cerrar", needsAttention: true };
}
