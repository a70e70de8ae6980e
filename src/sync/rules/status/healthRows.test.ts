/*
 * Checks the health rows as value, tone and pill in one string, so a case reads like the row on
 * screen. Both builders get the same real sync summary, not a handmade one, so a change in its
 * labels or totals shows up here too.
 */
import { expect, test } from "vitest";
import {
  buildOperationalHealthRows,
  buildVisibleHealthCheckRows,
  type HealthCheckRow,
} from "./healthRows.ts";
import { summarizeLocalSyncStatus } from "./localSyncStatus.ts";

/**
 * One event and two source rows make a `pendingTotal` of 3, hence "3 warning Pendiente" in both
 * tests.
 */
const syncStatus = summarizeLocalSyncStatus({
  pendingEvents: 1,
  pendingSourceRows: 2,
  failedEvents: 0,
  syncingEvents: 0,
  lastSyncedAt: null,
});
const shown = ({ value, tone, pillLabel }: HealthCheckRow) => `${value} ${tone} ${pillLabel}`;

// The last two columns are the server and terminal rows. With one terminal and three waiting
// payments the row shows 3, not 1.
test.each([
  ["available", 0, 2, 0, "0 success OK", "2 success OK"],
  ["available", 4, 1, 3, "4 warning 4 conflictos", "3 warning 3 pendientes"],
  ["skipped", 0, 0, 0, "0 neutral Sin sesión", "0 neutral Sin terminal"],
  ["error", 0, 0, 3, "0 danger No disponible", "3 danger Sin terminal"],
] as const)(
  "server %s with %i conflicts, %i terminals and %i waiting payments",
  (status, openConflictCount, terminalCount, pendingIntegratedPaymentCount, server, terminals) => {
    const rows = buildVisibleHealthCheckRows({
      backend: { status, openConflictCount },
      localDatabase: { schemaVersion: 47, migrated: true },
      syncStatus,
      terminalCount,
      pendingIntegratedPaymentCount,
    });
    expect(rows.map(shown)).toEqual([server, "47 success Migrada", "3 warning Pendiente", terminals]);
  },
);

test("a shift left open leads the operational rows, in whole hours", () => {
  const counts = { openOrderCount: 2, occupiedTableCount: 0, paidOrderCountToday: 7, syncStatus };
  // From 08:00 to 10:59 the next day is 26 hours and 59 minutes, which must round down to 26.
  const staleShift = {
    openedAt: "2026-03-01T08:00:00Z",
    nowIso: "2026-03-02T10:59:00Z",
    authorizedForToday: true,
  };
  const others = ["2 warning Revisar", "0 success Libre", "7 neutral Hoy", "3 warning Pendiente"];

  expect(buildOperationalHealthRows(counts).map(shown)).toEqual(others);
  expect(buildOperationalHealthRows({ ...counts, staleShift }).map(shown)).toEqual([
    "26 warning Autorizado hoy",
    ...others,
  ]);
});
