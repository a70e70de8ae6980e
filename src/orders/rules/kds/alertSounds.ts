/**
 * Lists the alert clips and turns stored values into a valid clip, repeat count, label or file
 * address. The id type and the address table are both derived from this list, so a clip added here
 * reaches them too. Its file must exist under the matching name.
 */
export const KDS_ALERT_SOUND_IDS = [
  "alert-01",
  "alert-02",
  "alert-03",
  "alert-04",
  "alert-05",
  "alert-06",
  "alert-07",
  "alert-08",
  "alert-09",
  "alert-10",
  "alert-11",
  "alert-12",
  "alert-13",
] as const;

export type KdsAlertSoundId = (typeof KDS_ALERT_SOUND_IDS)[number];

export const KDS_ALERT_SOUND_REPEAT_OPTIONS = [1, 2, 3, 4] as const;

const DEFAULT_KDS_ALERT_SOUND: KdsAlertSoundId = "alert-01";
const DEFAULT_KDS_ALERT_SOUND_REPEAT = 1;

/**
 * Must match an id exactly; otherwise the first clip is used.
 */
export function normalizeKdsAlertSoundName(value: unknown): KdsAlertSoundId {
  return KDS_ALERT_SOUND_IDS.find((id) => id === value) ?? DEFAULT_KDS_ALERT_SOUND;
}

export function normalizeKdsAlertSoundRepeat(value: unknown): number {
  // Text such as "3" is accepted, and 2.9 is cut to 2. A count outside the options becomes 1
  // rather than the nearest one.
  const times = Math.trunc(Number(value));
  return KDS_ALERT_SOUND_REPEAT_OPTIONS.find((option) => option === times) ?? DEFAULT_KDS_ALERT_SOUND_REPEAT;
}

export function getKdsAlertSoundLabel(id: KdsAlertSoundId): string {
  // Reads the last two characters, so "alert-03" gives "Sonido 3". An id must therefore end in two
  // digits.
  return `Sonido ${Number(id.slice(-2))}`;
}

/** Each clip's address among the static files. */
const KDS_ALERT_SOUND_ASSETS = Object.fromEntries(
  KDS_ALERT_SOUND_IDS.map((id) => [id, `/sounds/kds-${id}.mp3`]),
) as Record<KdsAlertSoundId, string>;

export function getKdsAlertSoundAsset(id: string): string {
  return KDS_ALERT_SOUND_ASSETS[normalizeKdsAlertSoundName(id)];
}
