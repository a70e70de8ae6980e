/*
 * Shows the money of one register's shift or, when there is none, a card whose button calls
 * `onOpen`. The amounts pass through `shownSales` first and then go in cents to one `MoneyRow` per
 * line.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { Divider } from "#src/ui/layout/Stack.tsx";
import type { SummarizedCashShift } from "../../../rules/cash/cashRecords.ts";
import { shownSales } from "../../../rules/cash/cashSummary.ts";
import { MoneyRow } from "./MoneyRow.tsx";

export function ShiftTab({ shift, onOpen }: { shift: SummarizedCashShift | null; onOpen(): void }) {
  if (!shift) {
    return (
      <TitledCard
        title="Sin turno abierto"
        hint="Abre un turno para empezar a registrar cobros y movimientos de efectivo en esta caja."
      >
        <Button label="Abrir caja" onPress={onOpen} />
      </TitledCard>
    );
  }
  // The rows read this result and not `shift.summary`, so a new row should do the same or it may
  // disagree with its neighbours. The null case has already returned above, so `shift` is present
  // here.
  const summary = shownSales(shift.summary);
  return (
    <TitledCard title="Turno en curso">
      <MoneyRow label="Saldo inicial" cents={summary.openingAmount} />
      <MoneyRow label="Ventas efectivo" cents={summary.cashSales} />
      <MoneyRow label="Ingresos" cents={summary.cashIn} />
      <MoneyRow label="Retiros" cents={summary.cashOut} />
      <Divider />
      <MoneyRow label="Efectivo esperado" cents={summary.expectedCash} strong />
      <MoneyRow label="Terminal externa" cents={summary.externalCardTotal} color="ink3" />
      <MoneyRow label="Transferencia" cents={summary.transferTotal} color="ink3" />
    </TitledCard>
  );
}
