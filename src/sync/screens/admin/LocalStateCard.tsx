/*
 * Draws the device's side of synchronization: a status pill, four figures, and the buttons to
 * retry and to export a diagnostic. It holds no state. The health fields and both callbacks come
 * in as props, and the figures go to FigureTiles as a plain caption-to-value record.
 */
import { formatMoment } from "#src/lib/dates.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Grid } from "#src/ui/layout/Stack.tsx";
import type { LocalSyncHealth } from "../../rules/status/supportDiagnostic.ts";
import { buildSyncIssueSummary } from "../../rules/status/syncIssues.ts";
import { FigureTiles } from "./FigureTiles.tsx";

interface LocalStateCardProps extends LocalSyncHealth {
  /**
   * Shared by both buttons, so while either action runs neither can be pressed.
   */
  busy: boolean;
  onRetry(): unknown;
  onExport(): unknown;
}

export function LocalStateCard({ syncStatus, issues, busy, onRetry, onExport }: LocalStateCardProps) {
  const { pendingTotal, failedEvents, lastSyncedAt, tone, label } = syncStatus;
  const { failedCount, maxAttempts } = buildSyncIssueSummary(issues);
  // The keys are the captions on screen, and their order here is the order of the tiles. Counts
  // stay numbers, since FigureTiles picks the larger drawing by type. The failures come from the
  // issue list, while the subtitle below takes its number from syncStatus.
  const figures = {
    Pendientes: pendingTotal,
    Fallidas: failedCount,
    "Intentos max.": maxAttempts,
    "Último sync": formatMoment(lastSyncedAt),
  };
  return (
    <ListCard accessibilityLabel="Estado local">
      <ListRow
        icon="device"
        title="Estado local"
        subtitle={`${pendingTotal} pendientes, ${failedEvents} fallidas`}
        right={<Pill tone={tone}>{label}</Pill>}
      >
        <FigureTiles figures={figures} />
        <Grid minWidth={280} gap={8}>
          <Button full icon="refresh" label="Reintentar sincronización" busy={busy} onPress={onRetry} />
          <Button
            full
            variant="secondary"
            icon="download"
            label="Exportar diagnóstico"
            busy={busy}
            onPress={onExport}
          />
        </Grid>
      </ListRow>
    </ListCard>
  );
}
