/*
 * Decides whether an open cash shift belongs to an earlier business day and must be cut or
 * authorized before more payments go in. Opening, authorization and present instants are each
 * turned into a business date with the same cutoff hour, and the dates are compared, not the
 * elapsed hours. So a shift can turn stale after a few hours if the cutoff passes.
 */
import { nowIso as currentInstant, MINUTE_MS, parseInstant } from "#src/lib/dates.ts";
import { businessDateForInstant } from "#src/store/rules/businessDay.ts";

interface StaleShiftAuthorization {
  staleAuthorizedAtIso?: string | null;
  nowIso: string;
  cutoffHour?: number | null;
}

export function isShiftFromPreviousBusinessDay(
  openedAtIso: string,
  nowIso: string,
  cutoffHour?: number | null,
): boolean {
  const openedOn = businessDateForInstant(openedAtIso, cutoffHour);
  // Business dates are year-month-day text, so comparing strings follows the calendar. An
  // unreadable opening is ruled out first, since "" would sort before today's date and pass for an
  // old shift.
  return openedOn !== "" && openedOn < businessDateForInstant(nowIso, cutoffHour);
}

/** A manager's permission to keep using an old shift lasts until the business day turns again. */
export function isStaleShiftAuthorizedForToday(input: StaleShiftAuthorization): boolean {
  const authorizedOn = businessDateForInstant(input.staleAuthorizedAtIso, input.cutoffHour);
  return authorizedOn !== "" && authorizedOn === businessDateForInstant(input.nowIso, input.cutoffHour);
}

export function shouldGateStaleShift(
  input: StaleShiftAuthorization & { openedAtIso: string },
): "gate" | "none" {
  const isStale = isShiftFromPreviousBusinessDay(input.openedAtIso, input.nowIso, input.cutoffHour);
  return isStale && !isStaleShiftAuthorizedForToday(input) ? "gate" : "none";
}

/** "hace 5 min", "hace 30 h", "hace 3 días", or "" when an instant is unreadable. */
export function formatShiftOpenElapsed(openedAtIso: string, nowIso: string): string {
  const openedAt = parseInstant(openedAtIso);
  const now = parseInstant(nowIso);
  if (openedAt === null || now === null) return "";
  const minutes = Math.floor((now - openedAt) / MINUTE_MS);
  // The minimum of 1 also covers a present instant that lies before the opening.
  if (minutes < 60) return `hace ${Math.max(1, minutes)} min`;
  const hours = Math.floor(minutes / 60);
  return hours < 48 ? `hace ${hours} h` : `hace ${Math.floor(hours / 24)} días`;
}

/** Refuses a payment that would land in an earlier day's cash count. */
export class StaleCashShiftError extends Error {
  override readonly name = "StaleCashShiftError";
  readonly openedAt: string;

  /**
   * The import is renamed to currentInstant because this parameter would otherwise hide it in its
   * own default.
   */
  constructor(openedAt: string, nowIso = currentInstant()) {
    super(
      `El turno de caja abierto es de un día anterior (abierto ${formatShiftOpenElapsed(openedAt, nowIso)}). ` +
        "Haz el corte o autoriza continuar antes de registrar cobros.",
    );
    this.openedAt = openedAt;
  }
}
