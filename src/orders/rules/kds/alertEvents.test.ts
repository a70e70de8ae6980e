/*
 * Runs the alert path from ticket to notice: which conditions raise an event, what the switches
 * silence, what a watch remembers between looks, and how a batch is worded and ranked. Events are
 * mostly compared by key or ticket id, which shows both the condition and the instant it was
 * raised for.
 */
import { expect, test } from "vitest";
import {
  detectKdsAlertEvents,
  directKdsAlertEvent,
  getKdsAlertVibrationPattern,
  leadingKdsAlertType,
  shouldPlayKdsAlertSound,
  type WatchedTicket,
} from "./alertEvents.ts";
import { buildKdsAlertNotice } from "./alertNotice.ts";
import { DEFAULT_KDS_ALERT_SETTINGS, type KdsAlertSettingsInput } from "./alertSettings.ts";
import { createKdsAlertWatch } from "./alertWatch.ts";

/**
 * On time and not yet ready, so the plain ticket raises nothing. The stamps are words, not
 * instants, because they are just copied into the key.
 */
const ticket = (fields: Partial<WatchedTicket> = {}): WatchedTicket => ({
  id: "t",
  tableNumber: "4",
  preparationAreaName: "Cocina",
  station: "kitchen",
  status: "new",
  timingState: "on_time",
  expectedReadyAt: "due",
  readyAt: null,
  recalledAt: null,
  ...fields,
});

/**
 * The seen set is empty, so whatever holds now is reported.
 */
const keysOf = (tickets: WatchedTicket[], settings?: KdsAlertSettingsInput) =>
  detectKdsAlertEvents(new Set(), tickets, settings).map(({ key }) => key);

// The third row has no `readyAt`, so its key falls back to the ticket id. The fifth is recalled
// without a new `readyAt`, which silences "ready" and leaves the recall.
test.each<[Partial<WatchedTicket>, string[]]>([
  [{}, []],
  [{ timingState: "warning" }, ["attention:t:due"]],
  [{ status: "ready", timingState: "warning" }, ["ready:t:t"]],
  [{ status: "ready", readyAt: "done", timingState: "overdue" }, ["ready:t:done", "overdue:t:due"]],
  [{ status: "ready", recalledAt: "back" }, ["recall:t:back"]],
  [{ status: "served", recalledAt: "back", timingState: "overdue" }, []],
])("a ticket with %o raises %o", (fields, keys) => {
  expect(keysOf([ticket(fields)])).toEqual(keys);
});

test("the switches silence stations, kinds of event, or everything", () => {
  // "grill" is no group of its own and falls under the kitchen, so switching off kitchen and expo
  // leaves just the bar.
  const late = ["bar", "expo", "grill"].map((station) =>
    ticket({ id: station, station, timingState: "overdue" }),
  );
  expect(keysOf(late, { stations: { kitchen: false, expo: false } })).toEqual(["overdue:bar:due"]);
  expect(keysOf(late, { events: { overdue: false } })).toEqual([]);
  expect(keysOf(late, { enabled: false })).toEqual([]);

  // Sound and vibration are separate switches: turning one off leaves the other working.
  expect(shouldPlayKdsAlertSound("ready", { vibrationEnabled: false })).toBe(true);
  expect(getKdsAlertVibrationPattern("ready", { soundEnabled: false })).toEqual([0, 70, 50, 90]);
  for (const settings of [
    { enabled: false },
    { events: { ready: false } },
    { soundEnabled: false, vibrationEnabled: false },
  ]) {
    expect(shouldPlayKdsAlertSound("ready", settings)).toBe(false);
    expect(getKdsAlertVibrationPattern("ready", settings)).toBeNull();
  }
});

test("the watch reports once what happens after its first look, and a suppressed look loses nothing", () => {
  const watch = createKdsAlertWatch();
  const look = (lateIds: string[], suppressed = false) => {
    const tickets = lateIds.map((id) => ticket({ id, timingState: "overdue" }));
    return watch.look(tickets, DEFAULT_KDS_ALERT_SETTINGS, suppressed).map((event) => event.ticket.id);
  };

  expect(look(["a"])).toEqual([]);
  // "b" is new here, but the suppressed look does not remember it, so the next look still reports
  // it.
  expect(look(["a", "b"], true)).toEqual([]);
  expect(look(["a", "b"])).toEqual(["b"]);
  expect(look(["a", "b"])).toEqual([]);
  watch.restart();
  // After a restart the first look only records what it finds, so even "c", never seen before,
  // stays silent.
  expect(look(["a", "b", "c"])).toEqual([]);
});

test("a batch gives one notice, and sounds as its most urgent event", () => {
  const ready = (tableNumber: string | null, preparationAreaName: string | null) =>
    directKdsAlertEvent("ready", ticket({ tableNumber, preparationAreaName }));
  const overdue = directKdsAlertEvent("overdue", ticket());
  // Four tickets are ready but three are named. The blank area is left out, and the missing table
  // number reads "PV".
  const batch = [
    ready("1", "Cocina"),
    ready(" 2 ", " "),
    ready(null, "Barra"),
    ready("9", null),
    overdue,
    overdue,
  ];
  const milder = [directKdsAlertEvent("attention", ticket()), directKdsAlertEvent("recall", ticket())];

  expect(buildKdsAlertNotice([])).toBeNull();
  expect(buildKdsAlertNotice([ready(null, null)])).toBe("PV lista.");
  expect(buildKdsAlertNotice(batch)).toBe(
    "4 comandas listas: Mesa 1 en Cocina, Mesa 2, PV en Barra.... 2 comandas atrasadas.",
  );
  // Recall comes before attention although the batch lists them the other way round.
  expect(buildKdsAlertNotice(milder)).toBe("1 recall pendiente. 1 comanda requiere atencion.");
  expect([batch, milder].map(leadingKdsAlertType)).toEqual(["overdue", "recall"]);
});
