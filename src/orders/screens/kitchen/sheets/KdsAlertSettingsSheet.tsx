/*
 * Lets the kitchen set its alerts, sounds, letter size, stations and events by pressing chips. The
 * sheet keeps no copy of the settings: each chip shows the value from props, and a press sends a
 * change through onChange, whose result comes back as new props. Sounds are played through
 * onPreviewSound, which stores nothing.
 */
import type { ReactNode } from "react";
import { getTolmarDesktop } from "#src/store/desktop/bridge.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import { getKdsAlertSettingsSummary, type KdsAlertSettings } from "../../../rules/kds/alertSettings.ts";
import {
  getKdsAlertSoundLabel,
  KDS_ALERT_SOUND_IDS,
  KDS_ALERT_SOUND_REPEAT_OPTIONS,
  type KdsAlertSoundId,
} from "../../../rules/kds/alertSounds.ts";
import { KDS_FONT_SCALE_LABELS, KDS_FONT_SCALE_NAMES } from "../../../rules/kds/fontScale.ts";
import styles from "./KdsSheets.module.css";

/**
 * Visibility belongs to the parent; visible and onClose go straight through to AdaptiveSheet.
 */
interface KdsAlertSettingsSheetProps {
  visible: boolean;
  settings: KdsAlertSettings;
  /**
   * Takes a function of the current settings and not a finished object, so a change is laid over
   * whatever the owner holds by then.
   */
  onChange(change: (current: KdsAlertSettings) => KdsAlertSettings): unknown;
  onPreviewSound(soundId: KdsAlertSoundId, repeat?: number): unknown;
  onClose(): unknown;
}

/**
 * The constant types keep each key a literal, so settings[key] is known to be a boolean and a
 * misspelt key fails to compile.
 */
const GENERAL = [
  { key: "enabled", label: "Alertas", tone: "accent" },
  { key: "soundEnabled", label: "Sonido", tone: "success" },
  { key: "vibrationEnabled", label: "Vibra", tone: "warning" },
] as const;

/**
 * These keys index settings.stations, one level deeper than the general ones.
 */
const STATIONS = [
  { key: "kitchen", label: "Cocina" },
  { key: "bar", label: "Barra" },
  { key: "expo", label: "Expo" },
] as const;

/**
 * These keys index settings.events, and the tone colours the chip while its event is on.
 */
const EVENTS = [
  { key: "ready", label: "Listo", tone: "success" },
  { key: "overdue", label: "Tarde", tone: "danger" },
  { key: "recall", label: "Recall", tone: "warning" },
  { key: "attention", label: "Atencion", tone: "warning" },
] as const;

/** Every press takes effect at once; there is nothing to save or to cancel. */
export function KdsAlertSettingsSheet({
  settings,
  onChange,
  onPreviewSound,
  ...sheet
}: KdsAlertSettingsSheetProps) {
  const { stations, events, soundName, soundRepeat } = settings;
  // Merges one level deep. Changing stations or events therefore needs the whole inner object: for
  // "bar" the chip sends the other stations along with bar turned round, or they would be lost.
  const set = (changes: Partial<KdsAlertSettings>) => onChange((current) => ({ ...current, ...changes }));
  // The desktop app has no vibration chip. Hiding it leaves the stored vibrationEnabled untouched.
  const canVibrate = getTolmarDesktop() === null;

  function chooseSound(id: KdsAlertSoundId): void {
    // The new name isn't in soundName until the next render, so the preview below is given the id
    // itself. It passes no repeat, while "Probar" plays the chosen sound with the chosen number of
    // repeats.
    set({ soundName: id });
    onPreviewSound(id);
  }

  // Where a chip's fields are spread, the key is taken out first, because React wants it passed on
  // its own and not within spread props.
  return (
    <AdaptiveSheet
      {...sheet}
      scroll
      maxWidth={600}
      title="Alertas KDS"
      subtitle={getKdsAlertSettingsSummary(settings)}
      closeLabel="Cerrar alertas KDS"
    >
      <KdsSettingsSection title="General">
        {GENERAL.filter(({ key }) => canVibrate || key !== "vibrationEnabled").map(({ key, ...chip }) => (
          <KdsToggleChip
            key={key}
            {...chip}
            active={settings[key]}
            onPress={() => set({ [key]: !settings[key] })}
          />
        ))}
      </KdsSettingsSection>
      <KdsSettingsSection title="Sonido">
        {KDS_ALERT_SOUND_IDS.map((id) => (
          <KdsToggleChip
            key={id}
            tone="accent"
            label={getKdsAlertSoundLabel(id)}
            active={id === soundName}
            onPress={() => chooseSound(id)}
          />
        ))}
      </KdsSettingsSection>
      <KdsSettingsSection title="Repetir">
        {KDS_ALERT_SOUND_REPEAT_OPTIONS.map((times) => (
          <KdsToggleChip
            key={times}
            label={String(times)}
            active={times === soundRepeat}
            onPress={() => set({ soundRepeat: times })}
          />
        ))}
        <Button
          variant="secondary"
          size="sm"
          icon="bell"
          label="Probar"
          onPress={() => onPreviewSound(soundName, soundRepeat)}
        />
      </KdsSettingsSection>
      <KdsSettingsSection title="Tamaño de letra">
        {KDS_FONT_SCALE_NAMES.map((name) => (
          <KdsToggleChip
            key={name}
            tone="accent"
            label={KDS_FONT_SCALE_LABELS[name]}
            active={name === settings.fontScale}
            onPress={() => set({ fontScale: name })}
          />
        ))}
      </KdsSettingsSection>
      <KdsSettingsSection title="Estaciones">
        {STATIONS.map(({ key, label }) => (
          <KdsToggleChip
            key={key}
            label={label}
            active={stations[key]}
            onPress={() => set({ stations: { ...stations, [key]: !stations[key] } })}
          />
        ))}
      </KdsSettingsSection>
      <KdsSettingsSection title="Eventos">
        {EVENTS.map(({ key, ...chip }) => (
          <KdsToggleChip
            key={key}
            {...chip}
            active={events[key]}
            onPress={() => set({ events: { ...events, [key]: !events[key] } })}
          />
        ))}
      </KdsSettingsSection>
    </AdaptiveSheet>
  );
}

/**
 * Wraps its chips onto further lines, so a group can grow without widening the sheet.
 */
function KdsSettingsSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Section title={title}>
      <Row wrap>{children}</Row>
    </Section>
  );
}

/**
 * Without a tone the chip is neutral, as for the repeats and the stations.
 */
interface KdsToggleChipProps {
  label: string;
  active: boolean;
  tone?: "accent" | "success" | "warning" | "danger" | "neutral";
  onPress(): unknown;
}

function KdsToggleChip({ label, active, tone = "neutral", onPress }: KdsToggleChipProps) {
  // Tones share their names with the theme's CSS variables, so "danger" becomes var(--danger).
  // "neutral" is the exception and takes the ink colour.
  const fill = tone === "neutral" ? "var(--ink1)" : `var(--${tone})`;
  // An inactive chip gets no inline background and keeps the one of its class. aria-pressed tells
  // the state to those who can't see the colour.
  return (
    <Pressable
      className={styles.chip}
      style={active ? { background: fill } : undefined}
      aria-pressed={active}
      onPress={onPress}
    >
      {label}
    </Pressable>
  );
}
