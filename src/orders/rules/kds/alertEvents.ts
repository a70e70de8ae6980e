/*
 * Turns the present state of tickets into alert events, and says how an event sounds and vibrates.
 * Detection fills in the settings, drops tickets of silenced stations, tests the rest against
 * `CONDITIONS`, and removes events that are switched off or whose key was seen. Nothing is
 * remembered here, so a caller that does not add the returned keys to its set gets the same events
 * again.
 */
import {
  DEFAULT_KDS_ALERT_SETTINGS,
  type KdsAlertSettingsInput,
  type KdsAlertType,
  type KdsStationGroup,
  normalizeKdsAlertSettings,
} from "./alertSettings.ts";
import type { KdsTicket } from "./kdsTickets.ts";
import { KDS_READY_VIBRATION_PATTERN } from "./readyAlerts.ts";

/** What an alert needs to name a ticket. */
export type AlertedTicket = Pick<KdsTicket, "id" | "tableNumber" | "preparationAreaName">;

export type WatchedTicket = AlertedTicket &
  Pick<KdsTicket, "station" | "status" | "timingState" | "expectedReadyAt" | "readyAt" | "recalledAt">;

/** The key carries the instant of the condition, so each occurrence alerts once. */
export type KdsAlertEvent = { key: string; type: KdsAlertType; ticket: AlertedTicket };

/**
 * `stamp` names the ticket field whose value ends the event's key, so a new value there makes a
 * new occurrence.
 */
type Condition = {
  type: KdsAlertType;
  stamp: "readyAt" | "expectedReadyAt" | "recalledAt";
  holds(ticket: WatchedTicket): boolean;
};

/**
 * One ticket can meet several conditions at once, and its events come out in this order.
 */
const CONDITIONS: readonly Condition[] = [
  {
    type: "ready",
    stamp: "readyAt",
    // A recalled ticket without a `readyAt` is not announced as ready. Once `readyAt` is set it
    // is, even if `recalledAt` remains.
    holds: ({ status, recalledAt, readyAt }) => status === "ready" && !(recalledAt && !readyAt),
  },
  {
    type: "overdue",
    stamp: "expectedReadyAt",
    // A ready ticket can still be overdue, since the dish has not been served.
    holds: ({ status, timingState }) => status !== "served" && timingState === "overdue",
  },
  {
    type: "recall",
    stamp: "recalledAt",
    holds: ({ status, recalledAt }) => status !== "served" && Boolean(recalledAt),
  },
  {
    type: "attention",
    stamp: "expectedReadyAt",
    holds: ({ status, timingState }) =>
      status !== "ready" && status !== "served" && timingState === "warning",
  },
];

/**
 * Ranks types for a batch's sound, independently of the order of `CONDITIONS`.
 */
const MOST_URGENT_FIRST: readonly KdsAlertType[] = ["overdue", "recall", "ready", "attention"];

const KDS_ALERT_VIBRATION_PATTERNS: Readonly<Record<KdsAlertType, readonly number[]>> = {
  ready: KDS_READY_VIBRATION_PATTERN,
  overdue: [0, 130, 70, 130, 70, 180],
  recall: [0, 90, 50, 90, 50, 90],
  attention: [0, 80, 60, 120],
};

/** The events that are switched on and not yet seen. Remembering them is the caller's part. */
export function detectKdsAlertEvents(
  seenKeys: ReadonlySet<string>,
  tickets: readonly WatchedTicket[],
  settings: KdsAlertSettingsInput = DEFAULT_KDS_ALERT_SETTINGS,
): KdsAlertEvent[] {
  const { enabled, stations, events } = normalizeKdsAlertSettings(settings);
  if (!enabled) return [];
  return tickets
    .filter((ticket) => stations[stationGroupOf(ticket.station)])
    .flatMap(eventsOf)
    .filter(({ type, key }) => events[type] && !seenKeys.has(key));
}

/**
 * An overdue ticket "t" expected at "due" gets the key "overdue:t:due"; if the expected time
 * moves, it can alert again. With a missing or blank stamp the ticket id stands in, and the key
 * stays the same.
 */
function eventsOf(ticket: WatchedTicket): KdsAlertEvent[] {
  return CONDITIONS.filter(({ holds }) => holds(ticket)).map(({ type, stamp }) => ({
    key: `${type}:${ticket.id}:${ticket[stamp]?.trim() || ticket.id}`,
    type,
    ticket,
  }));
}

/**
 * Any other station counts as kitchen, so the kitchen switch governs it too.
 */
function stationGroupOf(station: string): KdsStationGroup {
  return station === "bar" || station === "expo" ? station : "kitchen";
}

/** The event of the user's own action, which goes through no detection. */
export function directKdsAlertEvent(type: KdsAlertType, ticket: AlertedTicket): KdsAlertEvent {
  // "manual" keeps this key apart from detected ones. It holds no instant, so repeating the action
  // on a ticket gives the same key.
  return { key: `${type}:manual:${ticket.id}`, type, ticket };
}

/** A batch sounds once, as its most urgent event. */
export function leadingKdsAlertType(events: readonly KdsAlertEvent[]): KdsAlertType | undefined {
  // Undefined for an empty batch.
  return MOST_URGENT_FIRST.find((type) => events.some((event) => event.type === type));
}

export function getKdsAlertVibrationPattern(
  type: KdsAlertType,
  settings: KdsAlertSettingsInput = DEFAULT_KDS_ALERT_SETTINGS,
): readonly number[] | null {
  // The station switches play no part here, as no ticket is given.
  const { enabled, vibrationEnabled, events } = normalizeKdsAlertSettings(settings);
  return enabled && vibrationEnabled && events[type] ? KDS_ALERT_VIBRATION_PATTERNS[type] : null;
}

export function shouldPlayKdsAlertSound(
  type: KdsAlertType,
  settings: KdsAlertSettingsInput = DEFAULT_KDS_ALERT_SETTINGS,
): boolean {
  const { enabled, soundEnabled, events } = normalizeKdsAlertSettings(settings);
  return enabled && soundEnabled && events[type];
}
