/*
 * Lists the shifts of one register with their sales, hand-made movements, expected cash and result
 * of the count. Until the register's own history is read, the rows come from the newest shifts
 * that the parent already holds, filtered to this register; the query's result then replaces them.
 */
import { formatDateTime } from "#src/lib/dates.ts";
import { MXN } from "#src/lib/money.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { Card, ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Mono, Muted } from "#src/ui/display/Text.tsx";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { loadCashShiftsWithSummary } from "../../../data/cash/shiftReads.ts";
import { getCashRegisterScopedShifts } from "../../../rules/cash/cashAdminView.ts";
import type { SummarizedCashShift } from "../../../rules/cash/cashRecords.ts";
import { countedText, shownSales } from "../../../rules/cash/cashSummary.ts";
import { OpenStatePill } from "../OpenStatePill.tsx";

interface HistoryTabProps {
  registerId: string;
  /** The newest of all registers, of which this one's are shown until its own history is read. */
  newest: SummarizedCashShift[];
}

export function HistoryTab({ registerId, newest }: HistoryTabProps) {
  // `newest` is a dependency though the query ignores it: a new list from the parent means that
  // the screen was loaded again, so a shift just closed shows up here too.
  const history = useLoad(
    async () => loadCashShiftsWithSummary(await getLocalDatabase(), { cashRegisterId: registerId }),
    [registerId, newest],
  );
  // `??` falls back only while there is no data. A history that was read and is empty is kept, and
  // leads to the empty message.
  const shifts = history.data ?? getCashRegisterScopedShifts(newest, registerId);
  return (
    <Section title="Historial de cortes">
      {shifts.length === 0 ? (
        <Card>
          <Muted>Aun no hay cortes registrados para esta caja.</Muted>
        </Card>
      ) : (
        <ListCard>
          {shifts.map((shift) => (
            <ShiftRow key={shift.id} shift={shift} />
          ))}
        </ListCard>
      )}
    </Section>
  );
}

function ShiftRow({ shift }: { shift: SummarizedCashShift }) {
  const { countedCash, difference } = shift;
  const summary = shownSales(shift.summary);
  // A closed shift has three outcomes: a difference of 0 is neutral, -5000 is a warning that shows
  // the amount, and null is a warning as well, because null is not 0, with the text for an
  // uncounted shift.
  const outcome =
    shift.status === "open" ? (
      <OpenStatePill open />
    ) : (
      <Pill tone={difference === 0 ? "neutral" : "warning"}>
        {difference === null ? countedText(null) : `Dif. ${MXN(difference)}`}
      </Pill>
    );
  // Movements by hand are listed only above 0. The counted cash is tested against null instead, so
  // that a drawer counted as 0 still shows its figure.
  return (
    <ListRow title={shift.cashRegisterName} subtitle={formatDateTime(shift.openedAt)} right={outcome}>
      <Stack gap={4}>
        <Row wrap gap={16}>
          <Mono size={12.5}>Venta {MXN(summary.grossSales)}</Mono>
          {summary.cashIn > 0 && <Mono size={12.5}>Ingresos {MXN(summary.cashIn)}</Mono>}
          {summary.cashOut > 0 && <Mono size={12.5}>Retiros {MXN(summary.cashOut)}</Mono>}
          <Mono size={12.5}>Esperado {MXN(summary.expectedCash)}</Mono>
          {countedCash !== null && <Mono size={12.5}>Contado {MXN(countedCash)}</Mono>}
        </Row>
        {shift.note && <Muted>{shift.note}</Muted>}
      </Stack>
    </ListRow>
  );
}
