/*
 * Saves one change after another to the same database and reads each back, starting from an empty
 * table that must give the defaults.
 */
import { expect, test } from "vitest";
import { createTestDatabase } from "#dev/testing/testDatabase.ts";
import { DEFAULT_KDS_ALERT_SETTINGS } from "../../rules/kds/alertSettings.ts";
import { loadKdsAlertSettings, saveKdsAlertSettings } from "./kdsAlertSettingsStore.ts";

test("each setting comes back as it was saved, and leaves the others at their defaults", async () => {
  const db = await createTestDatabase();
  const defaults = DEFAULT_KDS_ALERT_SETTINGS;
  expect(await loadKdsAlertSettings(db)).toEqual(defaults);

  // Gives one copy of the object for each key, with that key false: three switches make three
  // changes.
  const eachOff = (switches: object) => Object.keys(switches).map((name) => ({ ...switches, [name]: false }));
  const changes = [
    ...eachOff({ enabled: true, soundEnabled: true, vibrationEnabled: true }),
    ...eachOff(defaults.stations).map((stations) => ({ stations })),
    ...eachOff(defaults.events).map((events) => ({ events })),
    { soundName: "alert-13", soundRepeat: 4, fontScale: "xl", pollingIntervalMs: 10_000 },
  ];
  for (const change of changes) {
    await saveKdsAlertSettings(db, change);
    // The expected value is built from the defaults, not from the previous change, so a save must
    // also undo what the one before it set.
    expect(await loadKdsAlertSettings(db)).toEqual({ ...defaults, ...change });
  }
});
