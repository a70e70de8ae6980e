/*
 * Shows the report of one business day of the branch and lets the user close that day and export
 * it. The date comes from the loaded shifts unless one is typed, and it drives the report; the
 * report in turn decides the pill, the totals, the blockers and whether the button is enabled.
 * `cash.load` is the shared pulse: each new load asks for a sync and reads the report again, also
 * when the date has not changed.
 */
import { useCallback, useEffect, useState } from "react";
import { nowIso } from "#src/lib/dates.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { Divider } from "#src/ui/layout/Stack.tsx";
import { useFocusEffect } from "#src/ui/navigation/screenHooks.ts";
import { loadCashDayReport } from "../../../data/cash/cashDay.ts";
import { findDayJustWorked, sharesNight } from "../../../rules/cash/cashAdminView.ts";
import type { CashDayReport } from "../../../rules/cash/cashDayReport.ts";
import { sumCounts } from "../../../rules/cash/cashSummary.ts";
import { closeCashDayRequest } from "../cashRequests.ts";
import type { CashAdmin } from "../useCashAdmin.ts";
import { MoneyRow } from "./MoneyRow.tsx";

export function DayTab({ cash }: { cash: CashAdmin }) {
  const { businessDate, setBusinessDate, hasHalfNight } = useBusinessDate(cash);
  const day = { branchId: cash.branchId, businessDate };
  const { report, error } = useDayReport(day, cash.load.data);
  // Another device may just have opened or closed a register. Each look asks, for the next one and for the close.
  useEffect(() => requestSync("interval"), [cash.load.data]);
  // Rebuilt for whatever date is shown. Its busy key is the same for all dates, so the comparison
  // on the button holds even if the date changes while a close is running.
  const request = closeCashDayRequest(day);
  return (
    <Card accessibilityLabel="Cierre de día">
      <ListRow
        flush
        icon="clock"
        title="Cierre de día"
        subtitle={report ? `${report.branchName} - ${report.shiftCount} cortes` : "Calculando cortes"}
        right={report?.canClose ? <Pill tone="success">Listo</Pill> : <Pill tone="warning">Pendiente</Pill>}
      />
      <TextField
        label="Fecha"
        placeholder="YYYY-MM-DD"
        value={businessDate}
        error={error}
        right={<Button size="sm" variant="link" label="Revisar" onPress={cash.load.reload} />}
        onChangeText={(date) => {
          // A notice about the former date would otherwise stand beside the figures of the new
          // one.
          cash.clearNotice();
          setBusinessDate(date);
        }}
      />
      {report && <DayTotals {...report} />}
      {report && hasHalfNight && (
        <Notice tone="warning">
          Cada turno cuenta en la fecha en que abrió, también después de medianoche.
        </Notice>
      )}
      {report?.blockers.map((blocker) => (
        <Notice key={blocker} tone="danger">
          {blocker}
        </Notice>
      ))}
      <Button
        icon="receipt"
        label="Cerrar día y exportar CSV"
        disabled={!report?.canClose}
        busy={cash.busyKey === request.busyKey}
        onPress={() => cash.send(request)}
      />
    </Card>
  );
}

/**
 * The day just worked, unless another is typed. That one holds for a single look at the tab: whoever comes back at
 * night to close must not be offered the day that somebody reviewed in the morning.
 */
function useBusinessDate({ load, branchId }: CashAdmin) {
  const [typed, setTyped] = useState<string | null>(null);
  // Nothing happens on focus: the inner function is the cleanup, which drops the typed date when
  // the screen is left. `useCallback` keeps the effect the same between renders, so that a
  // keystroke does not trigger the cleanup and wipe the date.
  useFocusEffect(useCallback(() => () => setTyped(null), []));
  // Shifts of other branches must not decide which day this one just worked. Before the first load
  // the list is empty and the day is found from the clock and no shifts.
  const shifts = load.data?.shifts.filter((shift) => shift.branchId === branchId) ?? [];
  // Only null falls back to the day just worked. An emptied field is "" and stays empty, so the
  // user can clear it and type another date.
  const businessDate = typed ?? findDayJustWorked(shifts, nowIso());
  return { businessDate, setBusinessDate: setTyped, hasHalfNight: sharesNight(businessDate, shifts) };
}

/** Follows the date as it is typed, and each new load of the screen. A refused date leaves no report. */
function useDayReport(day: { branchId: string; businessDate: string }, screenData: unknown) {
  // `screenData` is not used by the query; it is a dependency only, to read the report again after
  // each load of the screen.
  const { state, data } = useLoad(
    async () => loadCashDayReport(await getLocalDatabase(), day),
    [day.branchId, day.businessDate, screenData],
  );
  // A report counts only for its own date. With "2026-03-10" loaded and the field cut to
  // "2026-03-1", it is dropped at once, so the button cannot send one date on the strength of
  // another's report.
  return {
    report: data?.businessDate === day.businessDate ? data : undefined,
    error: state.status === "error" ? state.error : undefined,
  };
}

function DayTotals({ totals, shifts }: Pick<CashDayReport, "totals" | "shifts">) {
  // The counted cash and the difference are not taken from `totals` but added up from the
  // summaries of the day's shifts.
  const { countedCash, difference } = sumCounts(shifts.map((shift) => shift.summary));
  return (
    <Card tone="neutral" gap={8}>
      <MoneyRow label="Venta bruta" cents={totals.grossSales} strong />
      <MoneyRow label="Efectivo esperado" cents={totals.expectedCash} />
      <MoneyRow label="Efectivo contado" cents={countedCash} />
      <MoneyRow
        label="Diferencia total"
        cents={difference}
        color={difference === 0 ? "success" : "warning"}
      />
      <Divider />
      <MoneyRow label="Terminal externa" cents={totals.externalCardTotal} color="ink3" />
      <MoneyRow label="Transferencia" cents={totals.transferTotal} color="ink3" />
      <MoneyRow label="Terminal integrada" cents={totals.integratedCardTotal} color="ink3" />
    </Card>
  );
}
