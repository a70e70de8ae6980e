/*
 * Lets the user count a drawer and close its shift without seeing the expected cash beforehand. A
 * hook ties the form to a draft kept in `cash.drafts` under the shift's id, and builds the close
 * request from that draft and the shift's current summary. Typing changes the draft; submitting
 * validates it, sends the request through `cash.send` and hands over the clearing of the draft as
 * a callback. A shift from an earlier business day also gets the rollover choice and a breakdown
 * by day.
 */
import { useEffect, useState } from "react";
import { nowIso } from "#src/lib/dates.ts";
import { isBlank } from "#src/lib/formValidation.ts";
import { MXN } from "#src/lib/money.ts";
import { countOverpaidBills } from "#src/orders/data/lists/overpaidBills.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { CheckboxRow } from "#src/ui/controls/Switch.tsx";
import { MetricTile } from "#src/ui/display/Figures.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { Grid } from "#src/ui/layout/Stack.tsx";
import { parseCashAmount, validateCloseShiftForm } from "../../../rules/cash/cashForms.ts";
import type { SummarizedCashShift } from "../../../rules/cash/cashRecords.ts";
import { isShiftFromPreviousBusinessDay } from "../../../rules/cash/staleShift.ts";
import { describeOverpaidBills } from "../../../rules/charge/chargeNotices.ts";
import { CashField } from "../CashField.tsx";
import { closeCashShiftRequest } from "../cashRequests.ts";
import type { CashAdmin } from "../useCashAdmin.ts";
import { DayBreakdown } from "./DayBreakdown.tsx";

export function CloseShiftTab({ cash, shift }: { cash: CashAdmin; shift: SummarizedCashShift }) {
  const { draft, countError, stale, closing, change, submit } = useCloseShiftForm(cash, shift);
  // Blank is not zero: a typed "0" is a count of an empty drawer, so it enables the button and
  // reveals the figures.
  const counted = !isBlank(draft.countedCash);
  return (
    <TitledCard
      title="Cerrar corte"
      hint="Cuenta el efectivo físico de la caja y captúralo. El sistema calcula el sobrante o faltante."
    >
      <OverpaidNotice shift={shift} />
      <CashField
        label="Efectivo contado"
        placeholder="Cuenta sin ver el esperado"
        value={draft.countedCash}
        error={countError}
        onChangeText={(countedCash) => change({ countedCash })}
      />
      <CountResult
        expected={shift.summary.expectedCash}
        counted={counted ? parseCashAmount(draft.countedCash) : null}
      />
      <TextField
        label="Nota"
        placeholder="Opcional"
        value={draft.note}
        onChangeText={(note) => change({ note })}
      />
      {stale && (
        <CheckboxRow
          label="Abrir el turno de hoy con el efectivo contado"
          description="Al cerrar este corte, se abre un turno nuevo en esta caja con el contado como saldo inicial."
          value={draft.rollover}
          onChange={(rollover) => change({ rollover })}
        />
      )}
      <Button
        label={stale && draft.rollover ? "Cerrar y traspasar" : "Cerrar corte"}
        disabled={!counted}
        busy={closing}
        onPress={submit}
      />
      {stale && <DayBreakdown shift={shift} />}
    </TitledCard>
  );
}

function useCloseShiftForm(cash: CashAdmin, shift: SummarizedCashShift) {
  const drafts = cash.drafts.closing;
  // The draft lives in `cash`, outside this component, so a half-typed count outlasts a visit to
  // another tab. Only the error below is local and goes when the tab unmounts.
  const draft = drafts.of(shift.id);
  const [countError, setCountError] = useState<string>();

  // What other tills took in the last seconds is in the drawer too, and another manager may just have closed it.
  useEffect(() => requestSync("interval"), []);

  // Asked again on sending: the business day may turn while the cash is being counted.
  const isStale = () => isShiftFromPreviousBusinessDay(shift.openedAt, nowIso());
  // A function and not a value, so that `submit` reads the clock again. The gated `rollover`
  // stands after the spread to override the draft's: a ticked box is sent as false when the shift
  // belongs to the current business day.
  const request = () =>
    closeCashShiftRequest({
      ...draft,
      shiftId: shift.id,
      shownExpectedCash: shift.summary.expectedCash,
      rollover: draft.rollover && isStale(),
    });

  // An edit of any field, the note included, removes the count error until the next submit.
  function change(changes: Partial<typeof draft>): void {
    drafts.change(shift.id, changes);
    setCountError(undefined);
  }

  async function submit(): Promise<void> {
    const { valid, errors } = validateCloseShiftForm(draft);
    setCountError(errors.countedCash);
    // An invalid draft sends nothing and stays as typed. The request is built at this point, with
    // the expected cash of the latest render.
    if (valid) await cash.send(request(), () => drafts.clear(shift.id));
  }

  // This request is thrown away after its key is read; the key needs only the shift id, so the
  // draft's content does not matter.
  const closing = cash.busyKey === request().busyKey;
  return { draft, countError, stale: isStale(), closing, change, submit };
}

/**
 * The count can agree and the drawer still hold a customer's money, or lack what was given back unrecorded. It is
 * asked again with the shift's figures: another till's payment changes both.
 */
function OverpaidNotice({ shift }: { shift: SummarizedCashShift }) {
  // The query is given the branch and the opening time, not the register, because a bill is not
  // tied here to the till being counted.
  const { branchId, openedAt: since } = shift;
  const { data } = useLoad(
    async () => countOverpaidBills(await getLocalDatabase(), { branchId, since }),
    [shift],
  );
  return <Notice tone="warning">{data && describeOverpaidBills(data)}</Notice>;
}

/** Its place is kept until the cash is counted, so that nothing moves, and nobody counts towards a known sum. */
function CountResult({ expected, counted }: { expected: number; counted: number | null }) {
  const shown = (cents: number) => (counted === null ? "—" : MXN(cents));
  // In cents: 75000 counted against 80000 expected gives -5000, a "Faltante". Before the count
  // this works out as minus the expected cash, but it is never shown, since `shown` gives a dash
  // and the label stays neutral while `counted` is null.
  const difference = (counted ?? 0) - expected;
  return (
    <Grid columns={3} gap={8} role="group" aria-label="Resultado del conteo">
      <MetricTile label="Efectivo esperado" value={shown(expected)} />
      <MetricTile label="Efectivo contado" value={shown(counted ?? 0)} />
      <MetricTile
        {...(counted === null ? { label: "Diferencia" } : verdictOf(difference))}
        value={shown(difference)}
      />
    </Grid>
  );
}

/**
 * There is no tolerance: one cent over is already a surplus and one cent under a shortage.
 */
function verdictOf(difference: number) {
  if (difference === 0) return { label: "Cuadra", color: "success" };
  return difference > 0 ? { label: "Sobrante", color: "warning" } : { label: "Faltante", color: "danger" };
}
