import { EmptyCard } from "#src/backoffice/screens/admin/EmptyCard.tsx";
import type { WorkspacePrinter } from "#src/store/rules/workspace.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Card, ListCard } from "#src/ui/display/Card.tsx";
import { MetricTile } from "#src/ui/display/Figures.tsx";
import { IconTile } from "#src/ui/display/IconTile.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { Grid, Row, Stack } from "#src/ui/layout/Stack.tsx";
import type { PrinterAdminState } from "../../data/printerAdmin.ts";
import { getPrinterScopedJobs, printerStationText } from "../../rules/printers/printerAdminView.ts";
import { PrintJobRow } from "./PrintJobRow.tsx";
import type { PrinterStatus } from "./usePrinterStatus.ts";

const CONNECTION_PILLS = {
  lan: { label: "LAN/WiFi", tone: "success" },
  windows: { label: "Windows", tone: "success" },
  bluetooth: { label: "Bluetooth", tone: "neutral" },
} as const;

interface PrinterDetailProps {
  status: PrinterStatus;
  state: PrinterAdminState;
  printer: WorkspacePrinter;
}

export function PrinterDetail({ status, state, printer }: PrinterDetailProps) {
  const jobs = getPrinterScopedJobs(state.jobs, printer.id);
  const waiting = jobs.filter((job) => job.status === "pending" || job.status === "retrying").length;
  const failed = jobs.filter((job) => job.status === "error").length;
  const connection = CONNECTION_PILLS[printer.connection];

  return (
    <>
      <Card>
        <Row gap={12}>
          <IconTile name="print" size={44} />
          <Stack gap={1} grow>
            <Text size={17} weight={700}>
              {printer.name}
            </Text>
            <Muted>{printerStationText(printer, state.preparationAreas)}</Muted>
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
      <Grid columns="2fr 3fr" gap={10}>
        <Button
          full
          icon="print"
          label="Prueba"
          busy={status.busy === `test:${printer.id}`}
          onPress={() => status.test(printer.id)}
        />
        <Button
          full
          variant="secondary"
          icon="send"
          label="Procesar siguiente"
          busy={status.busy === "queue"}
          onPress={status.processNext}
        />
      </Grid>
      {failed > 0 && (
        <Card>
          <Muted>
            Captura el motivo del reintento. Si hace falta autorización, se solicitará al continuar.
          </Muted>
          <TextField
            label="Motivo de reintento"
            placeholder="Ej. papel atorado"
            value={status.retryReason}
            onChangeText={status.setRetryReason}
          />
        </Card>
      )}
      <Section title="Cola de esta impresora">
        {jobs.length === 0 ? (
          <EmptyCard message="Sin trabajos de impresión para esta impresora." />
        ) : (
          <ListCard>
            {jobs.map((job) => (
              <PrintJobRow
                key={job.id}
                job={job}
                retrying={status.busy === `retry:${job.id}`}
                onRetry={() => status.retry(job.id)}
              />
            ))}
          </ListCard>
        )}
      </Section>
    </>
  );
}
