/*
 * Shows one print job as a row: what it is, where it belongs, when it was made, how often it was
 * tried and how it stands. The row keeps no state of its own; the parent says whether a retry is
 * running and handles the press. The retry button appears for jobs that isLeftUnprinted picks out,
 * and a stored error is put into readable words under the row.
 */
import { formatTime } from "#src/lib/dates.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Mono, Text } from "#src/ui/display/Text.tsx";
import type { Tone } from "#src/ui/theme/tokens.ts";
import { explainPrintError } from "../../rules/jobs/printErrorText.ts";
import {
  PRINT_JOB_STATUS_LABELS,
  PRINT_JOB_TYPE_LABELS,
  type PrintJobRecord,
} from "../../rules/jobs/printJobs.ts";
import { isLeftUnprinted, type ListedPrintJob } from "../../rules/printers/printerAdminView.ts";

/**
 * Partial, because statuses other than these two have no tone here and leave the Pill to its
 * default.
 */
const STATUS_TONES: Partial<Record<PrintJobRecord["status"], Tone>> = {
  printed: "success",
  error: "warning",
};

/** As its slip is headed. A manager may want to leave it unprinted, but not the ticket that it is about. */
function noticeOf({ payload }: PrintJobRecord): string | null {
  // Checked first, so a payload with both marks is headed as a cancellation.
  if (payload.cancellation) return "CANCELADO";
  return payload.correction ? "CAMBIO" : null;
}

interface PrintJobRowProps {
  job: ListedPrintJob;
  /**
   * Concerns this job's own retry, so that the other rows don't look busy with it.
   */
  retrying: boolean;
  onRetry(): unknown;
}

export function PrintJobRow({ job, retrying, onRetry }: PrintJobRowProps) {
  const type = PRINT_JOB_TYPE_LABELS[job.type];
  // The title joins the parts that exist: a job with neither mark gives just its type and place,
  // with no empty separator between them. The accessibility label stays the bare type.
  return (
    <ListRow
      accessibilityLabel={type}
      title={[type, noticeOf(job), job.place].filter(Boolean).join(" · ")}
      subtitle={
        <Mono>
          {formatTime(job.createdAt)} · Intentos {job.attempts}
        </Mono>
      }
      right={<Pill tone={STATUS_TONES[job.status]}>{PRINT_JOB_STATUS_LABELS[job.status]}</Pill>}
      actions={
        isLeftUnprinted(job) && (
          <Button variant="secondary" size="sm" label="Reintentar" busy={retrying} onPress={onRetry} />
        )
      }
    >
      {job.lastError && (
        <Text size={12.5} color="danger" selectable>
          {explainPrintError(job.lastError)}
        </Text>
      )}
    </ListRow>
  );
}
