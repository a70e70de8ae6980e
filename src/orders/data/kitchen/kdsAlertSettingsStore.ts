/*
 * Keeps the kitchen display's alert settings in a single row under a fixed id. Saving and loading
 * both pass through the same normalisation, so callers get complete settings whatever the input or
 * the row holds. A new setting needs its column in both functions, or it is lost between them.
 */
import { nowIso } from "#src/lib/dates.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow } from "#src/store/database/sql.ts";
import {
  DEFAULT_KDS_ALERT_SETTINGS,
  type KdsAlertSettings,
  type KdsAlertSettingsInput,
  normalizeKdsAlertSettings,
} from "../../rules/kds/alertSettings.ts";

/** The device's one row, which is never synchronised. */
const ROW_ID = "default";

export async function loadKdsAlertSettings(db: SqlHandle): Promise<KdsAlertSettings> {
  const row = await db.getFirstAsync<Record<string, unknown>>(
    "SELECT * FROM kds_alert_settings WHERE id = ?",
    ROW_ID,
  );
  // Until the first save there is no row, and the defaults object itself is returned, not a copy.
  if (!row) return DEFAULT_KDS_ALERT_SETTINGS;
  // SQLite has no boolean type and keeps switches as 0 or 1. Anything but the number 1, a null
  // included, reads as off.
  const isOn = (column: string) => row[column] === 1;
  return normalizeKdsAlertSettings({
    enabled: isOn("enabled"),
    soundEnabled: isOn("sound_enabled"),
    vibrationEnabled: isOn("vibration_enabled"),
    stations: { kitchen: isOn("station_kitchen"), bar: isOn("station_bar"), expo: isOn("station_expo") },
    events: {
      ready: isOn("alert_ready"),
      overdue: isOn("alert_overdue"),
      recall: isOn("alert_recall"),
      attention: isOn("alert_attention"),
    },
    soundName: row.sound_name,
    soundRepeat: row.sound_repeat,
    fontScale: row.font_scale,
    pollingIntervalMs: row.polling_interval_ms,
  });
}

/**
 * Replaces all the settings at once: one that the input leaves out returns to its default, not to
 * its stored value. To change one and keep the others, pass them along.
 */
export async function saveKdsAlertSettings(
  db: SqlHandle,
  input: KdsAlertSettingsInput,
  updatedAt = nowIso(),
): Promise<KdsAlertSettings> {
  const settings = normalizeKdsAlertSettings(input);
  const row = {
    id: ROW_ID,
    enabled: settings.enabled,
    sound_enabled: settings.soundEnabled,
    vibration_enabled: settings.vibrationEnabled,
    station_kitchen: settings.stations.kitchen,
    station_bar: settings.stations.bar,
    station_expo: settings.stations.expo,
    alert_ready: settings.events.ready,
    alert_overdue: settings.events.overdue,
    alert_recall: settings.events.recall,
    alert_attention: settings.events.attention,
    sound_name: settings.soundName,
    sound_repeat: settings.soundRepeat,
    font_scale: settings.fontScale,
    polling_interval_ms: settings.pollingIntervalMs,
    updated_at: updatedAt,
  };
  // The id is the same each time, so "replace" overwrites the earlier row where a plain insert
  // would clash with it.
  await insertRow(db, "kds_alert_settings", row, "replace");
  return settings;
}
