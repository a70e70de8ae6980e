/*
 * Shows one printer with its summary, its test and queue buttons, and the jobs that this device
 * holds for it. The jobs are cut out of the loaded state by printer id and feed the summary, the
 * reason card and the list alike. Actions go to the shared status object, whose busy value is a
 * single string that names the running action, so each button compares it with its own key.
 */
import { EmptyCard } from "#src/identity/screens/admin/EmptyCard.tsx";
import type { WorkspacePrinter } from "#src/store/rules/workspace.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Card, ListCard } from "#src/ui/display/Card.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { Grid } from "#src/ui/layout/Stack.tsx";
import type { PrinterAdminState } from "../../data/printerAdmin.ts";
import {
  getPrinterScopedJobs,
  isLeftUnprinted,
  printerStationText,
} from "../../rules/printers/printerAdminView.ts";
import { PrinterSummary } from "./PrinterSummary.tsx";
import { PrintJobRow } from "./PrintJobRow.tsx";
import type { PrinterStatus } from "./usePrinterStatus.ts";

interface PrinterDetailProps {
  /**
   * Besides the actions it holds the retry reason, which is why a row passes just its job id to
   * retry.
   */
  status: PrinterStatus;
  state: PrinterAdminState;
  printer: WorkspacePrinter;
}

export function PrinterDetail({ status, state, printer }: PrinterDetailProps) {
  // The loaded state has the jobs of all printers; from here on the screen works with this
  // printer's.
  const jobs = getPrinterScopedJobs(state.jobs, printer.id);

  // The busy keys are "test:" plus the printer id, "queue", and "retry:" plus the job id. They
  // have to match what the status object sets, or the button would show no progress. The queue
  // action is given no printer, so it isn't bound to the one on display. One reason field serves
  // all rows, and it is there as long as some job is left unprinted.
  return (
    <>
      <PrinterSummary
        printer={printer}
        station={printerStationText(printer, state.preparationAreas)}
        jobs={jobs}
      />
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
      {jobs.some(isLeftUnprinted) && (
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
      <Section title="Cola de este equipo para esta impresora">
        {jobs.length === 0 ? (
          <EmptyCard message="Sin trabajos de este equipo para esta impresora. Cada equipo tiene su propia cola." />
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
