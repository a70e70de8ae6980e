/*
 * Explains the expected cash of a shift that crossed business days, from the opening balance
 * through a subtotal for each day to the total. The days are read from the local database, while
 * the first and last rows come from the summary in the props.
 */
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { Card } from "#src/ui/display/Card.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { Divider } from "#src/ui/layout/Stack.tsx";
import { loadCashShiftDayBreakdown } from "../../../data/cash/shiftReads.ts";
import type { SummarizedCashShift } from "../../../rules/cash/cashRecords.ts";
import { MoneyRow } from "./MoneyRow.tsx";

/** What each business day added to the drawer of a shift that has been open for several. */
export function DayBreakdown({ shift: { id, summary } }: { shift: SummarizedCashShift }) {
  // The id stays the same while the shift goes on selling. The two summary figures are
  // dependencies so that a change in either reads the days again, and the subtotals keep up with
  // the total below them.
  const { data: days } = useLoad(
    async () => loadCashShiftDayBreakdown(await getLocalDatabase(), id),
    [id, summary.expectedCash, summary.grossSales],
  );
  return (
    <Card tone="neutral" gap={8}>
      <Text weight={700}>Este turno cruzó días de negocio — desglose:</Text>
      {days ? (
        <>
          <MoneyRow label="Saldo inicial" cents={summary.openingAmount} color="ink3" />
          {days.map((day) => (
            <MoneyRow key={day.businessDate} label={day.label} cents={day.subtotal} />
          ))}
          <Divider />
          <MoneyRow label="Efectivo esperado (todos los días)" cents={summary.expectedCash} strong />
        </>
      ) : (
        <Muted>Calculando desglose…</Muted>
      )}
    </Card>
  );
}
