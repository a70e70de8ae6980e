/*
 * Checks what keeps a cash day from closing, what only warns, and the exact text of the export.
 * The shifts get their summaries from the real calculateCashShiftSummary, so a change in how it
 * treats refunds or the count shows up here too. Expected times assume a local clock six hours
 * behind UTC.
 */
import { expect, test } from "vitest";
import {
  buildCashDayReportCsv,
  type CashDayReportInput,
  type CashDayShift,
  summarizeCashDayReport,
} from "./cashDayReport.ts";
import { calculateCashShiftSummary } from "./cashSummary.ts";

function shift(id: string, countedCash: number | null): CashDayShift {
  // Net cash is 1200 - 200 = 1000. With 200, 30 and 4 from the other methods that makes 1234, one
  // digit per method, so a swapped or forgotten column is easy to spot. Expected cash is 5000 +
  // 1000 = 6000.
  const movements = [
    { type: "sale", method: "cash", amount: 1200 },
    { type: "refund", method: "cash", amount: 200 },
    { type: "sale", method: "external_card", amount: 200 },
    { type: "sale", method: "transfer", amount: 30 },
    { type: "sale", method: "integrated_card", amount: 4 },
  ] as const;
  return {
    id,
    cashRegisterName: "Barra",
    status: countedCash === null ? "open" : "closed",
    openedAt: "2026-03-11T01:00:00Z",
    closedAt: countedCash === null ? null : "2026-03-11T07:30:00Z",
    summary: calculateCashShiftSummary({ openingAmount: 5000, movements, countedCash }),
  };
}

function day(parts: Partial<CashDayReportInput>) {
  const branch = { branchId: "centro", branchName: "Centro, planta alta", businessDate: "2026-03-10" };
  // The parts are spread last, so a test replaces just the lists it is about.
  return summarizeCashDayReport({ ...branch, shifts: [], openOrders: [], ...parts });
}

const order = { id: "order", label: "Mesa 4", total: 100 };

test("open shifts and open bills each keep the day from closing", () => {
  expect(day({ shifts: [shift("a", 6000), shift("b", null)], openOrders: [order, order] })).toMatchObject({
    canClose: false,
    blockers: ["Hay 1 caja abierta.", "Hay 2 cuentas abiertas o pendientes de cobro."],
  });
  expect(day({ shifts: [shift("a", null), shift("b", null)] }).blockers).toEqual(["Hay 2 cajas abiertas."]);
  expect(day({ openOrders: [order] }).blockers).toEqual(["Hay 1 cuenta abierta o pendiente de cobro."]);
});

test("paid bills that were never served only warn", () => {
  expect(day({})).toMatchObject({ canClose: true, warnings: [] });
  // The first call leaves unservedOrders out altogether, which must count as zero.
  expect(day({ unservedOrders: [order] })).toMatchObject({
    canClose: true,
    warnings: [
      "Hay 1 cuenta cobrada con productos que nunca se marcaron servidos. Su inventario se descuenta al sincronizar, pero el stock de esta tablet estuvo alto durante el servicio.",
    ],
  });
});

test("the export dates shifts by the local clock, has cash net of refunds, and leaves an uncounted shift's count empty", () => {
  const csv = buildCashDayReportCsv(day({ shifts: [shift("a", 5500), shift("b", null)] }));
  // In the summary row, expected cash is 2 x 6000, but counted cash and difference come from shift
  // a alone: 5500 and -500. The branch name holds a comma, so it must be quoted.
  expect(csv.split("\n")).toEqual([
    "tipo,sucursal,fecha,venta_bruta,efectivo,terminal_externa,transferencia,terminal_integrada,efectivo_esperado,efectivo_contado,diferencia",
    'RESUMEN,"Centro, planta alta",2026-03-10,2468,2000,400,60,8,12000,5500,-500',
    "a,Barra,2026-03-10 19:00,1234,1000,200,30,4,6000,5500,-500,closed,2026-03-11 01:30",
    "b,Barra,2026-03-10 19:00,1234,1000,200,30,4,6000,,,open,",
  ]);
});
