import { useState } from "react";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { saveKdsAlertSettings } from "../../data/kitchen/kdsAlertSettingsStore.ts";
import {
  getKdsAlertVibrationPattern,
  type KdsAlertEvent,
  leadingKdsAlertType,
  shouldPlayKdsAlertSound,
} from "../../rules/kds/alertEvents.ts";
import { buildKdsAlertNotice } from "../../rules/kds/alertNotice.ts";
import {
  DEFAULT_KDS_ALERT_SETTINGS,
  type KdsAlertSettings,
  normalizeKdsAlertSettings,
} from "../../rules/kds/alertSettings.ts";
import { startKdsAlertSound } from "./sound/playAlertSound.ts";

export type KdsNotice = { message: string; tone: "success" | "warning" | "danger" };

export type KitchenAlerts = ReturnType<typeof useKitchenAlerts>;

const NOTICE_TONES = {
  ready: "success",
  overdue: "danger",
  recall: "warning",
  attention: "warning",
} as const;

/** The device's alert settings, and the sound, vibration and notice that they allow. */
export function useKitchenAlerts() {
  const [settings, setSettings] = useState(DEFAULT_KDS_ALERT_SETTINGS);
  const [notice, setNotice] = useState<KdsNotice | null>(null);

  /** One sound and one vibration, however many the events. */
  const raise = useStableCallback((events: readonly KdsAlertEvent[], using: KdsAlertSettings = settings) => {
    const type = leadingKdsAlertType(events);
    if (!type) return;
    const pattern = getKdsAlertVibrationPattern(type, using);
    if (pattern) navigator.vibrate?.([...pattern]);
    if (shouldPlayKdsAlertSound(type, using)) startKdsAlertSound(using.soundName, using.soundRepeat);
    const message = buildKdsAlertNotice(events);
    if (message) setNotice({ message, tone: NOTICE_TONES[type] });
  });

  function adoptStored(stored: KdsAlertSettings): void {
    if (JSON.stringify(stored) !== JSON.stringify(settings)) setSettings(stored);
  }

  async function changeSettings(change: (current: KdsAlertSettings) => KdsAlertSettings): Promise<void> {
    const changed = normalizeKdsAlertSettings(change(settings));
    setSettings(changed);
    try {
      await saveKdsAlertSettings(await getLocalDatabase(), changed);
    } catch {
      setNotice({ message: "No se pudo guardar la configuración de alertas.", tone: "warning" });
    }
  }

  return { settings, adoptStored, changeSettings, raise, notice, setNotice };
}
