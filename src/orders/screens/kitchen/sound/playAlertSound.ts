/*
 * Plays a kitchen alert one or more times, falling back from the sound file to a generated WAV
 * tone and then to an oscillator. Each attempt starts only when the one before it has rejected. A
 * play ends by timer, not by an event from the player, so each source brings its own way to tell
 * its length. The repetitions run strictly in sequence within one call.
 */
import { wait } from "#src/lib/wait.ts";
import { getKdsAlertSoundAsset, normalizeKdsAlertSoundRepeat } from "../../../rules/kds/alertSounds.ts";
import { createKdsToneDataUri, KDS_ALERT_FALLBACK_TONE } from "./fallbackTone.ts";

const PAUSE_BETWEEN_PLAYS_MS = 220;
const LONGEST_CLIP_MS = 2500;
const CLIP_TAIL_MS = 60;
const TONE_TAIL_MS = 40;
const LENGTH_READINGS = 10;
const LENGTH_READING_GAP_MS = 40;
const SYNTHESIZED_GAIN = 0.12;

/** Resolves when the last repetition has ended. Separate calls may overlap. */
export async function playKdsAlertSound(
  soundId: string,
  {
    repeat,
    playOnce = () => playWithFallbacks(soundId),
  }: { repeat?: number; playOnce?: () => Promise<void> } = {},
): Promise<void> {
  const times = normalizeKdsAlertSoundRepeat(repeat);
  for (let played = 0; played < times; played++) {
    // Waits only between plays: two clips of 1060 ms end at 1060 + 220 + 1060 = 2340 ms.
    if (played > 0) await wait(PAUSE_BETWEEN_PLAYS_MS);
    await playOnce();
  }
}

/** For callers that neither wait for the sound nor have a better way to reach the kitchen when it fails. */
export function startKdsAlertSound(soundId: string, repeat?: number): void {
  playKdsAlertSound(soundId, { repeat }).catch(() => undefined);
}

function playWithFallbacks(soundId: string): Promise<void> {
  // 120 + 40 = 160 ms. The length is known beforehand, so the player need not be asked.
  const toneLength = async () => KDS_ALERT_FALLBACK_TONE.durationMs + TONE_TAIL_MS;
  return playFile(getKdsAlertSoundAsset(soundId), clipLength)
    .catch(() => playFile(createKdsToneDataUri(KDS_ALERT_FALLBACK_TONE), toneLength))
    .catch(synthesizeTone);
}

async function playFile(
  source: string,
  lengthOf: (player: HTMLAudioElement) => Promise<number>,
): Promise<void> {
  const player = new Audio(source);
  try {
    player.volume = 1;
    // Rejects when the browser cannot or may not play the source. The cleanup still runs, and the
    // rejection then leads to the next fallback.
    await player.play();
    await wait(await lengthOf(player));
  } finally {
    // A display that runs for weeks must give its decoders back.
    player.pause();
    // Dropping the source takes effect only with the load() that follows.
    player.removeAttribute("src");
    player.load();
  }
}

async function clipLength(player: HTMLAudioElement): Promise<number> {
  for (let reading = 0; reading < LENGTH_READINGS; reading++) {
    // The duration is NaN until the metadata has arrived, which fails this test and leads to
    // another reading. An endless stream passes it and is capped.
    if (player.duration > 0)
      return Math.min(LONGEST_CLIP_MS, Math.round(player.duration * 1000) + CLIP_TAIL_MS);
    await wait(LENGTH_READING_GAP_MS);
  }
  return LONGEST_CLIP_MS;
}

async function synthesizeTone(): Promise<void> {
  // Without Web Audio this resolves in silence, so the caller sees no failure.
  if (typeof AudioContext === "undefined") return;
  const context = new AudioContext();
  try {
    const oscillator = new OscillatorNode(context, {
      type: "sine",
      frequency: KDS_ALERT_FALLBACK_TONE.frequency,
    });
    oscillator.connect(new GainNode(context, { gain: SYNTHESIZED_GAIN })).connect(context.destination);
    oscillator.start();
    await wait(KDS_ALERT_FALLBACK_TONE.durationMs);
    oscillator.stop();
  } finally {
    await context.close();
  }
}
