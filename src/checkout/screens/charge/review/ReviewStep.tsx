/*
 * Lays out the review of a loaded charge in two stacks of cards, with a sheet over them when one
 * is open. Everything is drawn from the one `charge` object, which most cards receive whole so
 * that they work on the same state. The kind of the open sheet decides which sheet component is
 * drawn, so there is at most one at a time. While the selection has a blocked reason, the bill is
 * reloaded on a timer.
 */
import { MXN } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { KeyValueRow } from "#src/ui/display/Figures.tsx";
import { useInterval } from "#src/ui/hooks/useInterval.ts";
import { InView } from "#src/ui/layout/InView.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { leaveBill } from "../billNavigation.ts";
import { deduction } from "../billTexts.ts";
import styles from "../Charge.module.css";
import type { LoadedCharge } from "../flow/useCharge.ts";
import { SummaryCard } from "../SummaryCard.tsx";
import { BillLines } from "./BillLines.tsx";
import { ControlledActionSheet } from "./ControlledActionSheet.tsx";
import { ControlledActionsCard } from "./ControlledActionsCard.tsx";
import { CustomerCard } from "./CustomerCard.tsx";
import { LineEditorCard } from "./LineEditorCard.tsx";
import { OrderDiscountCard } from "./OrderDiscountCard.tsx";
import { OrderDiscountSheet } from "./OrderDiscountSheet.tsx";
import { PaymentsCard } from "./PaymentsCard.tsx";
import { TotalsCard } from "./TotalsCard.tsx";

/**
 * Five seconds between reloads; the timer gets null instead once nothing blocks the selection.
 */
const REFRESH_MS = 5000;

export function ReviewStep({ charge }: { charge: LoadedCharge }) {
  const { state, selection } = charge;
  // The editor's kind and line id together key its InView below, so switching line or kind mounts
  // a fresh editor instead of carrying the former one's local state along.
  const { lineEditor } = state;
  const { order, totals } = charge.bill;
  // What the bill waits for is mostly done on another device.
  useInterval(() => charge.reload({ keepOptions: true }), selection.blockedReason ? REFRESH_MS : null);
  // A sheet makes way for the PIN prompt, and comes back with its entries.
  const sheet = charge.prompt.visible ? null : state.sheet;
  return (
    <div className={styles.columns}>
      <Stack gap={14}>
        <BalanceCard charge={charge} />
        <CustomerCard charge={charge} />
        <OrderDiscountCard charge={charge} />
      </Stack>
      <Stack gap={14}>
        <BillLines charge={charge} />
        {lineEditor && (
          <InView key={lineEditor.kind + lineEditor.lineId}>
            <LineEditorCard charge={charge} editor={lineEditor} />
          </InView>
        )}
        <Button
          full
          variant="ghost"
          icon="plus"
          className={styles.addProducts}
          label="Agregar mas productos"
          onPress={() => leaveBill(order)}
        />
        <TotalsCard totals={totals} />
        <PaymentsCard charge={charge} />
        <ControlledActionsCard charge={charge} />
      </Stack>
      {sheet?.kind === "orderDiscount" && <OrderDiscountSheet charge={charge} editor={sheet} />}
      {sheet?.kind === "controlled" && <ControlledActionSheet charge={charge} editor={sheet} />}
    </div>
  );
}

/**
 * The large amount is what the selection owes, while paid and discount belong to the whole bill,
 * so under a split the three figures need not add up.
 */
function BalanceCard({ charge: { bill, selection } }: { charge: LoadedCharge }) {
  const { paid, discount } = bill.totals;
  // One selected line is enough for the split caption; an empty selection stands for the pending
  // balance.
  const isSplit = selection.lineIds.length > 0;
  return (
    <SummaryCard caption={isSplit ? "Selección a cobrar" : "Saldo pendiente"} amount={selection.owed}>
      <KeyValueRow label="Pagado" value={MXN(paid)} />
      <KeyValueRow
        label="Descuento"
        value={discount > 0 ? deduction(discount) : MXN(0)}
        color={discount > 0 ? "success" : undefined}
      />
    </SummaryCard>
  );
}
