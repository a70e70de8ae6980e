export const MINUTE_MS = 60_000;
export const HOUR_MS = 60 * MINUTE_MS;
export const DAY_MS = 24 * HOUR_MS;

/** January first. Spelled out because the platform's own abbreviations change between its versions. */
export const SHORT_MONTHS = "ene feb mar abr may jun jul ago sep oct nov dic".split(" ");

/** ISO-8601 text, milliseconds since the epoch, or a date. */
export type Instant = string | number | Date;

type MaybeInstant = Instant | null | undefined;

export function nowIso(): string {
  return new Date().toISOString();
}

/** Milliseconds since the epoch, or null when the value is missing or unreadable. */
export function parseInstant(value: MaybeInstant): number | null {
  if (value === null || value === undefined) return null;
  const time = new Date(value).getTime();
  return Number.isNaN(time) ? null : time;
}

/** The device's calendar date as `YYYY-MM-DD`, or "" for an unreadable instant. */
export function localDateKey(instant: MaybeInstant): string {
  const date = toLocalDate(instant ?? Number.NaN);
  if (Number.isNaN(date.getTime())) return "";
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

/** "2026-03-10 19:00" on the device's clock, as a spreadsheet reads it, or "" for an unreadable instant. */
export function localMinuteKey(instant: MaybeInstant): string {
  const time = parseInstant(instant);
  if (time === null) return "";
  const date = new Date(time);
  return `${localDateKey(date)} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

/** A `YYYY-MM-DD` date that the calendar has: `Date` alone would read 2026-02-30 as March 2. */
export function isCalendarDate(text: string): boolean {
  return /^\d{4}-\d{2}-\d{2}$/.test(text) && localDateKey(text) === text;
}

/** Local midnight, `dayOffset` calendar days away: a day is not always 24 hours long. */
export function startOfLocalDay(instant: Instant, dayOffset = 0): Date {
  const date = toLocalDate(instant);
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + dayOffset);
}

export interface LocalDayBounds {
  /** 00:00:00.000 local time. */
  startIso: string;
  /** 23:59:59.999 local time, for an inclusive comparison. */
  endIso: string;
  /** The next day's midnight, for an exclusive comparison. */
  nextStartIso: string;
}

/** The bounds of the local calendar day of a readable instant or of a `YYYY-MM-DD` date. */
export function localDayBounds(day: Instant): LocalDayBounds {
  const nextStart = startOfLocalDay(day, 1);
  return {
    startIso: startOfLocalDay(day).toISOString(),
    endIso: new Date(nextStart.getTime() - 1).toISOString(),
    nextStartIso: nextStart.toISOString(),
  };
}

/** A bare `YYYY-MM-DD` would be read as UTC midnight, which in Mexico is the evening before. */
function toLocalDate(instant: Instant): Date {
  const isBareDate = typeof instant === "string" && /^\d{4}-\d{2}-\d{2}$/.test(instant);
  return new Date(isBareDate ? `${instant}T12:00:00` : instant);
}

function twoDigits(value: number): string {
  return String(value).padStart(2, "0");
}

const NO_DATE = "Sin fecha";
const HOUR_AND_MINUTE = { hour: "2-digit", minute: "2-digit" } as const;

/** A formatter in es-MX and the device's time zone that answers an unreadable instant with a fallback. */
function formatter(options: Intl.DateTimeFormatOptions, defaultFallback: string) {
  let format: Intl.DateTimeFormat | undefined;
  return (instant: MaybeInstant, fallback = defaultFallback): string => {
    const time = parseInstant(instant);
    if (time === null) return fallback;
    format ??= new Intl.DateTimeFormat("es-MX", options);
    return format.format(time);
  };
}

/** "03:04 p.m." */
export const formatTime = formatter(HOUR_AND_MINUTE, "--:--");

/** "5/3/2026" */
export const formatDate = formatter({}, NO_DATE);

/** "05-mar", for back-office lists. */
export const formatDayMonth = formatter({ day: "2-digit", month: "short" }, NO_DATE);

/** "05 mar 2026" */
export const formatDayMonthYear = formatter({ day: "2-digit", month: "short", year: "numeric" }, NO_DATE);

/** "5 mar" */
export const formatShortDayMonth = formatter({ day: "numeric", month: "short" }, NO_DATE);

/** "05-mar, 03:04 p.m." */
export const formatDayMonthTime = formatter({ day: "2-digit", month: "short", ...HOUR_AND_MINUTE }, NO_DATE);

/** "5/3/2026 03:04 p.m." */
export function formatDateTime(instant: MaybeInstant, fallback = NO_DATE): string {
  return parseInstant(instant) === null ? fallback : `${formatDate(instant)} ${formatTime(instant)}`;
}

/** When something last happened: "05-mar, 03:04 p.m.", or "Nunca" if it has not. */
export function formatMoment(instant: MaybeInstant): string {
  return instant ? formatDayMonthTime(instant) : "Nunca";
}
