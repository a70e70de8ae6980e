import { MINUTE_MS, parseInstant } from "#src/lib/dates.ts";

/** The planned kitchen time of a ticket that has no expected-ready time. */
const DEFAULT_KDS_SLA_MINUTES = 15;

const WARNING_WINDOW_PERCENT = 35;
const MIN_WARNING_WINDOW_MINUTES = 2;
const AGE_WARNING_PERCENT = 70;
const LOCAL_DATE_AND_TIME = /^\d{4}-\d{2}-\d{2} \d{2}:\d{2}(:\d{2})?$/;

export interface KdsTiming {
  elapsedMinutes: number;
  /** Negative once late; null without a readable expected-ready time. */
  dueInMinutes: number | null;
  lateMinutes: number;
  state: "on_time" | "warning" | "overdue";
}

/** Drives the kitchen display's alerts. A ticket is overdue only once a whole minute late. */
export function calculateKdsTiming(ticket: {
  createdAt: string;
  expectedReadyAt?: string | null;
  now: string;
}): KdsTiming {
  const created = parseInstant(ticket.createdAt);
  const expected = parseInstant(ticket.expectedReadyAt);
  const now = parseInstant(ticket.now);
  const elapsedMinutes =
    created === null || now === null ? 0 : Math.max(0, Math.floor((now - created) / MINUTE_MS));
  if (expected === null || now === null) {
    return { elapsedMinutes, dueInMinutes: null, lateMinutes: 0, state: "on_time" };
  }

  const dueInMinutes = minutesUntil(expected, now);
  const plannedMinutes = minutesUntil(expected, created ?? expected);
  return {
    elapsedMinutes,
    dueInMinutes,
    lateMinutes: Math.max(0, -dueInMinutes),
    state: timingState(dueInMinutes, plannedMinutes),
  };
}

/** Rounded up, and 0 rather than -0 during the first minute past. */
function minutesUntil(target: number, from: number): number {
  return Math.ceil((target - from) / MINUTE_MS) || 0;
}

function timingState(dueInMinutes: number, plannedMinutes: number): KdsTiming["state"] {
  if (dueInMinutes < 0) return "overdue";
  const window = Math.max(
    MIN_WARNING_WINDOW_MINUTES,
    Math.ceil((WARNING_WINDOW_PERCENT * plannedMinutes) / 100),
  );
  return dueInMinutes <= window ? "warning" : "on_time";
}

export interface KdsTicketAge {
  elapsedLabel: string;
  urgency: "ok" | "warning" | "late";
}

/** The label and colour of a ticket's age. Its thresholds differ from those of the alerts. */
export function kdsTicketAge(ticket: {
  createdAtIso?: string | null;
  expectedReadyAtIso?: string | null;
  nowMs: number;
}): KdsTicketAge {
  const created = readTicketInstant(ticket.createdAtIso);
  if (created === null || !Number.isFinite(ticket.nowMs)) return { elapsedLabel: "—", urgency: "ok" };

  const expected = readTicketInstant(ticket.expectedReadyAtIso);
  const allowedMs = expected === null ? DEFAULT_KDS_SLA_MINUTES * MINUTE_MS : Math.max(0, expected - created);
  const ageMs = Math.max(0, ticket.nowMs - created);
  return {
    elapsedLabel: formatElapsedMinutes(Math.floor(ageMs / MINUTE_MS)),
    urgency: ageUrgency(ageMs, allowedMs),
  };
}

function readTicketInstant(text: string | null | undefined): number | null {
  const trimmed = text?.trim() ?? "";
  return parseInstant(LOCAL_DATE_AND_TIME.test(trimmed) ? trimmed.replace(" ", "T") : text);
}

function ageUrgency(ageMs: number, allowedMs: number): KdsTicketAge["urgency"] {
  if (ageMs > allowedMs) return "late";
  const plannedMs = Math.max(MINUTE_MS, allowedMs);
  return ageMs * 100 >= plannedMs * AGE_WARNING_PERCENT ? "warning" : "ok";
}

/** "59 min", "2:05 h", "2 d 1 h". */
export function formatElapsedMinutes(minutes: number): string {
  if (minutes < 60) return `${minutes} min`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return `${hours}:${String(minutes % 60).padStart(2, "0")} h`;
  return `${Math.floor(hours / 24)} d ${hours % 24} h`;
}
