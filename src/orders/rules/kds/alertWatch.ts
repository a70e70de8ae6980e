import { detectKdsAlertEvents, type KdsAlertEvent, type WatchedTicket } from "./alertEvents.ts";
import type { KdsAlertSettings } from "./alertSettings.ts";

/** Tells, from one reload to the next, what is news to the kitchen. */
export function createKdsAlertWatch() {
  let seenKeys: Set<string> | null = null;
  return {
    /** What the next look finds was there before the cook was, and raises nothing. */
    restart(): void {
      seenKeys = null;
    },

    isPrimed: () => seenKeys !== null,

    /** A suppressed look leaves its events to the next one. */
    look(tickets: readonly WatchedTicket[], settings: KdsAlertSettings, suppressed = false): KdsAlertEvent[] {
      if (!seenKeys) {
        seenKeys = new Set(detectKdsAlertEvents(new Set(), tickets, settings).map(({ key }) => key));
        return [];
      }
      const events = suppressed ? [] : detectKdsAlertEvents(seenKeys, tickets, settings);
      for (const { key } of events) seenKeys.add(key);
      return events;
    },
  };
}
