/*
 * Shows a printer's name, station, connection and address, with three counts of its jobs. It has
 * no state and no actions; the counts are taken anew from the given jobs on each render, so they
 * follow the list that the parent shows below.
 */
import type { WorkspacePrinter } from "#src/store/rules/workspace.ts";
import { Card } from "#src/ui/display/Card.tsx";
import { MetricTile } from "#src/ui/display/Figures.tsx";
import { IconTile } from "#src/ui/display/IconTile.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import { Grid, Row, Stack } from "#src/ui/layout/Stack.tsx";
import type { PrinterAdminState } from "../../data/printerAdmin.ts";
import { isLeftUnprinted } from "../../rules/printers/printerAdminView.ts";

/**
 * Has an entry for each connection that a printer may have, since it is indexed without a
 * fallback. The const assertion keeps the tones as literals, which Pill's tone prop needs.
 */
const CONNECTION_PILLS = {
  lan: { label: "LAN/WiFi", tone: "success" },
  windows: { label: "Windows", tone: "success" },
  bluetooth: { label: "Bluetooth", tone: "neutral" },
} as const;

interface PrinterSummaryProps {
  printer: WorkspacePrinter;
  station: string;
  /**
   * Expected to be this printer's jobs already, as nothing here filters by printer.
   */
  jobs: PrinterAdminState["jobs"];
}

export function PrinterSummary({ printer, station, jobs }: PrinterSummaryProps) {
  // A job between attempts still counts as waiting. One pending, one retrying and three printed
  // jobs give 2 waiting out of 5, so the tiles need not add up to the total.
  const waiting = jobs.filter((job) => job.status === "pending" || job.status === "retrying").length;
  // Uses the same rule that puts the retry button on a job's row, so the count agrees with the
  // jobs that offer one.
  const failed = jobs.filter(isLeftUnprinted).length;
  const connection = CONNECTION_PILLS[printer.connection];

  return (
    <Card>
      <Row gap={12}>
        <IconTile name="print" size={44} />
        <Stack gap={1} grow>
          <Text size={17} weight={700}>
            {printer.name}
          </Text>
          <Muted>{station}</Muted>
        </Stack>
        <Pill tone={connection.tone}>{connection.label}</Pill>
      </Row>
      <Mono color="ink2" selectable>
        {printer.address}
      </Mono>
      <Grid columns={3}>
        <MetricTile label="Pendientes" value={waiting} />
        <MetricTile label="Errores" value={failed} color={failed > 0 ? "danger" : undefined} />
        <MetricTile label="Trabajos" value={jobs.length} />
      </Grid>
    </Card>
  );
}
