/*
 * Defines a device's alert settings, completes partial or invalid input into a full set, and sums
 * a set up in a short label. Sound, repeat and font scale are each repaired by their own module,
 * while the switches and the polling interval are handled here. Normalizing a full, valid set
 * returns equal values, so callers may do it again.
 */
import {
  getKdsAlertSoundLabel,
  type KdsAlertSoundId,
  normalizeKdsAlertSoundName,
  normalizeKdsAlertSoundRepeat,
} from "./alertSounds.ts";
import { type KdsFontScaleName, normalizeKdsFontScaleName } from "./fontScale.ts";

export type KdsAlertType = "ready" | "overdue" | "recall" | "attention";

export type KdsStationGroup = "kitchen" | "bar" | "expo";

/** They belong to the device: the bar's tablet and the monitor at the pass each have their own. */
export type KdsAlertSettings = {
  /**
   * The master switch: when off, the others have no effect on alerts.
   */
  enabled: boolean;
  soundEnabled: boolean;
  vibrationEnabled: boolean;
  stations: Record<KdsStationGroup, boolean>;
  events: Record<KdsAlertType, boolean>;
  soundName: KdsAlertSoundId;
  soundRepeat: number;
  fontScale: KdsFontScaleName;
  pollingIntervalMs: number;
};

/**
 * Null is accepted like a missing switch, and both end up as on.
 */
type Switches<Name extends string> = Partial<Record<Name, boolean | null>>;

/** Settings that may be incomplete or out of range. */
export type KdsAlertSettingsInput = Switches<"enabled" | "soundEnabled" | "vibrationEnabled"> &
  Partial<Record<"soundName" | "soundRepeat" | "fontScale" | "pollingIntervalMs", unknown>> & {
    /**
     * One group may be given alone; the groups left out stay on.
     */
    stations?: Switches<KdsStationGroup>;
    events?: Switches<KdsAlertType>;
  };

const KDS_ALERT_POLLING_INTERVAL_MS = 5000;
const KDS_ALERT_MIN_POLLING_INTERVAL_MS = 3000;

/**
 * Computed while the module loads, so the two interval constants must stay above it: the function
 * reads them, and a `const` cannot be read before its line has run.
 */
export const DEFAULT_KDS_ALERT_SETTINGS = normalizeKdsAlertSettings();

export function normalizeKdsAlertSettings(input: KdsAlertSettingsInput = {}): KdsAlertSettings {
  const { stations, events } = input;
  // Zero and what is no number fall through to 5000. A negative number does not, and is raised to
  // 3000 by the `Math.max` below. A fraction is cut off, so 4500.9 gives 4500.
  const period = Math.trunc(Number(input.pollingIntervalMs)) || KDS_ALERT_POLLING_INTERVAL_MS;
  return {
    enabled: input.enabled ?? true,
    soundEnabled: input.soundEnabled ?? true,
    vibrationEnabled: input.vibrationEnabled ?? true,
    stations: {
      kitchen: stations?.kitchen ?? true,
      bar: stations?.bar ?? true,
      expo: stations?.expo ?? true,
    },
    events: {
      ready: events?.ready ?? true,
      overdue: events?.overdue ?? true,
      recall: events?.recall ?? true,
      attention: events?.attention ?? true,
    },
    soundName: normalizeKdsAlertSoundName(input.soundName),
    soundRepeat: normalizeKdsAlertSoundRepeat(input.soundRepeat),
    fontScale: normalizeKdsFontScaleName(input.fontScale),
    pollingIntervalMs: Math.max(KDS_ALERT_MIN_POLLING_INTERVAL_MS, period),
  };
}

/** "Sonido 3 x2 + vibra". */
export function getKdsAlertSettingsSummary(settings: KdsAlertSettings): string {
  const { enabled, soundEnabled, vibrationEnabled, soundName, soundRepeat } = settings;
  // The order matters: with the master switch off, sound and vibration may still be on and must
  // not be named.
  if (!enabled) return "Apagadas";
  if (!soundEnabled) return vibrationEnabled ? "Vibra" : "Silenciosas";
  // A single play is not mentioned.
  const times = soundRepeat > 1 ? ` x${soundRepeat}` : "";
  return `${getKdsAlertSoundLabel(soundName)}${times}${vibrationEnabled ? " + vibra" : ""}`;
}
