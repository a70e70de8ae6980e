/**
 * Sums up the outbox counts as one total and one verdict, which the health rows and the support
 * report then show.
 */
export type LocalSyncCounts = {
  pendingEvents: number;
  failedEvents: number;
  syncingEvents: number;
  pendingSourceRows: number;
  lastSyncedAt: string | null;
};

type SyncVerdict = { label: string; tone: "danger" | "neutral" | "warning" | "success" };

/** `pendingTotal` counts a collected change twice, as row and as event. */
export type LocalSyncStatus = LocalSyncCounts & SyncVerdict & { pendingTotal: number };

/** `isStalled`: runs are being skipped or failing. */
export function summarizeLocalSyncStatus(counts: LocalSyncCounts, isStalled = false): LocalSyncStatus {
  const pendingTotal = counts.pendingEvents + counts.pendingSourceRows;
  return { ...counts, pendingTotal, ...judge(counts, pendingTotal, isStalled) };
}

/**
 * The first match wins, so the order ranks urgency: one failed event outweighs others still being
 * sent. A stall is named only when nothing waits; with `pendingTotal` at 1 the label stays
 * "Pendiente".
 */
function judge(counts: LocalSyncCounts, pendingTotal: number, isStalled: boolean): SyncVerdict {
  if (counts.failedEvents > 0) return { label: "Requiere reintento", tone: "danger" };
  if (counts.syncingEvents > 0) return { label: "Sincronizando", tone: "neutral" };
  if (pendingTotal > 0) return { label: "Pendiente", tone: "warning" };
  if (isStalled) return { label: "Sin sincronizar", tone: "warning" };
  return { label: "Sincronizado", tone: "success" };
}
