/*
 * Builds two lists of health rows from counts that the caller has already gathered. A row joins a
 * fixed id and label with a number and a verdict, the tone and pill text that small judging
 * functions derive from the counts. The queue row is shared by both lists and takes its verdict
 * ready-made from the local sync status. Nothing is stored; the clock is read only when a stale
 * shift comes without its own `nowIso`.
 */
import { formatShiftOpenElapsed } from "#src/checkout/rules/cash/staleShift.ts";
import { HOUR_MS, nowIso, parseInstant } from "#src/lib/dates.ts";
import type { LocalSyncStatus } from "./localSyncStatus.ts";

/**
 * The rows here use just the two terminal counts; the print counts go into the support report.
 */
export type OperationalHealthCounts = {
  pendingPrintJobCount: number;
  failedPrintJobCount: number;
  printerCount: number;
  terminalCount: number;
  pendingIntegratedPaymentCount: number;
};

type Verdict = { tone: "success" | "warning" | "danger" | "neutral" | "accent"; pillLabel: string };

/** `route` leads to where the matter is handled. */
export type HealthCheckRow = Verdict & { id: string; label: string; value: number; route?: string };

type BackendHealth = { status: "available" | "skipped" | "error"; openConflictCount: number };
type TerminalCounts = Pick<OperationalHealthCounts, "terminalCount" | "pendingIntegratedPaymentCount">;

type VisibleHealth = TerminalCounts & {
  backend: BackendHealth;
  localDatabase: { schemaVersion: number; migrated: boolean };
  syncStatus: LocalSyncStatus;
};

/**
 * `nowIso` can be given to fix the moment of comparison; left out, it is the current time.
 */
type StaleShift = { openedAt: string; nowIso?: string; authorizedForToday: boolean };

type OperationalHealth = {
  staleShift?: StaleShift | null;
  openOrderCount: number;
  occupiedTableCount: number;
  paidOrderCountToday: number;
  syncStatus: LocalSyncStatus;
};

const SYNC_ROUTE = "/admin-sync";
const FLOOR_ROUTE = "/(tabs)/tables";

const verdict = (tone: Verdict["tone"], pillLabel: string): Verdict => ({ tone, pillLabel });
/**
 * One shared object is enough, since rows spread its members into themselves and do not change it.
 */
const OK = verdict("success", "OK");

export function buildVisibleHealthCheckRows(health: VisibleHealth): HealthCheckRow[] {
  const { backend, localDatabase, syncStatus } = health;
  // Waiting payments take the place of the terminal count: 1 terminal with 3 payments shows 3, and
  // 2 terminals with none shows 2.
  return [
    {
      id: "backend",
      label: "Servidor",
      value: backend.openConflictCount,
      ...judgeBackend(backend),
      route: SYNC_ROUTE,
    },
    {
      id: "local-database",
      label: "Base local",
      value: localDatabase.schemaVersion,
      ...(localDatabase.migrated ? verdict("success", "Migrada") : verdict("danger", "Error")),
      route: SYNC_ROUTE,
    },
    { id: "sync-queue", label: "Cola de sync", ...queueOf(syncStatus) },
    // Terminals are administered on the web, so their row leads nowhere.
    {
      id: "terminals",
      label: "Terminales",
      value: health.pendingIntegratedPaymentCount || health.terminalCount,
      ...judgeTerminals(health),
    },
  ];
}

export function buildOperationalHealthRows(health: OperationalHealth): HealthCheckRow[] {
  const { staleShift, openOrderCount, occupiedTableCount } = health;
  // The stale shift comes first when there is one; null or undefined adds no row at all.
  return [
    ...(staleShift ? [staleShiftRow(staleShift)] : []),
    {
      id: "open-orders",
      label: "Órdenes abiertas",
      value: openOrderCount,
      ...(openOrderCount > 0 ? verdict("warning", "Revisar") : OK),
      route: FLOOR_ROUTE,
    },
    {
      id: "occupied-tables",
      label: "Mesas ocupadas",
      value: occupiedTableCount,
      ...(occupiedTableCount > 0 ? verdict("accent", "En sala") : verdict("success", "Libre")),
      route: FLOOR_ROUTE,
    },
    {
      id: "paid-orders",
      label: "Pagos registrados hoy",
      value: health.paidOrderCountToday,
      ...verdict("neutral", "Hoy"),
    },
    { id: "sync", label: "Sincronización", ...queueOf(health.syncStatus) },
  ];
}

/**
 * The status is judged before the count, so conflicts turn the row to a warning only while the
 * server is available.
 */
function judgeBackend({ status, openConflictCount }: BackendHealth): Verdict {
  if (status === "error") return verdict("danger", "No disponible");
  if (status === "skipped") return verdict("neutral", "Sin sesión");
  return openConflictCount > 0 ? verdict("warning", `${openConflictCount} conflictos`) : OK;
}

/**
 * Payments waiting with no terminal to take them are a danger; having neither is merely neutral.
 */
function judgeTerminals({ terminalCount, pendingIntegratedPaymentCount: pending }: TerminalCounts): Verdict {
  if (terminalCount === 0) return verdict(pending > 0 ? "danger" : "neutral", "Sin terminal");
  return pending > 0 ? verdict("warning", `${pending} pendientes`) : OK;
}

function queueOf({ pendingTotal, tone, label }: LocalSyncStatus) {
  return { value: pendingTotal, ...verdict(tone, label), route: SYNC_ROUTE };
}

/**
 * Renaming the member to `now` keeps the imported `nowIso` function reachable for the default
 * value.
 */
function staleShiftRow({ openedAt, nowIso: now = nowIso(), authorizedForToday }: StaleShift): HealthCheckRow {
  const [from, to] = [parseInstant(openedAt), parseInstant(now)];
  // An unreadable instant gives 0 hours, and so does an opening time later than `now`. Part hours
  // are dropped: 26 h 59 min gives 26.
  return {
    id: "stale-shift",
    label: "Caja: turno de ayer abierto",
    value: from === null || to === null ? 0 : Math.max(0, Math.floor((to - from) / HOUR_MS)),
    ...(authorizedForToday
      ? verdict("warning", "Autorizado hoy")
      : verdict("danger", formatShiftOpenElapsed(openedAt, now))),
    route: "/admin-cash?tab=corte",
  };
}
