/*
 * Holds the alert clips as data: a few timbres, and for each sound id the notes that one of them
 * plays. The helpers `run` and `slides` turn short lists of pitches or start times into notes,
 * which the synthesizer mixes and scales. Notes may overlap, in which case their waves add up.
 */
import type { KdsAlertSoundId } from "#src/orders/rules/kds/alertSounds.ts";
import type { Note, Sound, Voice } from "./synthesizer.ts";

/**
 * At 2093 Hz the top partial lies at 5.4 × 2093 ≈ 11,302 Hz. A pitch times its highest multiple
 * must stay below 22,050 Hz, half the sample rate, or it would sound as a false lower tone. With
 * decay 4 a note is down to about 14% after half a second.
 */
const BELL: Voice = {
  partials: [
    [1, 1],
    [2.01, 0.45],
    [2.76, 0.3],
    [5.4, 0.12],
  ],
  decay: 4,
};
const CHIME: Voice = {
  partials: [
    [1, 1],
    [2, 0.3],
    [3, 0.12],
  ],
  decay: 4.5,
};
const MARIMBA: Voice = {
  partials: [
    [1, 1],
    [4, 0.3],
    [9.2, 0.06],
  ],
  decay: 11,
};
const COWBELL: Voice = {
  partials: [
    [1, 1],
    [1.48, 0.9],
    [3, 0.35],
    [4.44, 0.3],
  ],
  decay: 14,
};
const GONG: Voice = {
  partials: [
    [1, 1],
    [1.52, 0.7],
    [2.03, 0.6],
    [2.66, 0.5],
    [4.1, 0.25],
  ],
  decay: 2.4,
};
/**
 * With decay 0 the level holds until the short fade at the note's end.
 */
const WHISTLE: Voice = {
  partials: [
    [1, 1],
    [2, 0.08],
  ],
  decay: 0,
};
const BUZZER: Voice = {
  partials: [
    [1, 1],
    [3, 0.33],
    [5, 0.2],
    [7, 0.14],
  ],
  decay: 0,
};
const HORN: Voice = {
  partials: [
    [1, 1],
    [2, 0.6],
    [3, 0.45],
    [4, 0.3],
    [5, 0.18],
  ],
  decay: 1,
};

/** Notes that start `every` so many seconds; a pitch of 0 is a rest. */
function run(pitches: readonly number[], every: number, length: number): Note[] {
  // A rest adds no note but keeps its place, because the index counts it: 562, 0, 562 at every
  // 0.12 start at 0 and 0.24 s. With `every` at 0 all notes would start together.
  return pitches.flatMap((hz, index) => (hz > 0 ? [{ at: index * every, length, hz }] : []));
}

/**
 * The pitch moves evenly, so a slide from 900 to 1900 Hz passes 1400 Hz halfway through.
 */
function slides(starts: readonly number[], hz: number, toHz: number, length: number): Note[] {
  return starts.map((at) => ({ at, length, hz, toHz }));
}

/** Each differs in both timbre and rhythm from its neighbours, and ends well before the player's 2.5 s cut. */
export const ALERT_SCORES: Record<KdsAlertSoundId, Sound> = {
  "alert-01": { voice: BELL, notes: run([1568], 0, 1.2) },
  "alert-02": { voice: CHIME, notes: run([988, 784], 0.38, 0.95) },
  "alert-03": { voice: MARIMBA, notes: run([523, 659, 784, 1047], 0.11, 0.45) },
  "alert-04": { voice: BUZZER, notes: run([1175, 1175, 1175], 0.18, 0.11) },
  "alert-05": { voice: BELL, notes: run([2093, 2093], 0.17, 0.9) },
  "alert-06": { voice: WHISTLE, notes: slides([0, 0.3], 900, 1900, 0.22) },
  "alert-07": { voice: COWBELL, notes: run([562, 0, 562, 562, 0, 562], 0.12, 0.3) },
  "alert-08": {
    voice: HORN,
    notes: [...run([392, 523, 659], 0.14, 0.13), { at: 0.42, length: 0.5, hz: 784 }],
  },
  "alert-09": { voice: GONG, notes: run([294], 0, 1.9) },
  "alert-10": { voice: BUZZER, notes: run([960, 720, 960, 720], 0.24, 0.24) },
  "alert-11": { voice: CHIME, notes: run([1760, 1568, 1319, 1175, 880], 0.09, 0.6) },
  "alert-12": {
    voice: WHISTLE,
    notes: run([1400, 1750, 1400, 1750, 1400, 1750, 0, 0, 0, 1400, 1750, 1400, 1750, 1400, 1750], 0.06, 0.06),
  },
  "alert-13": { voice: HORN, notes: slides([0, 0.4, 0.8], 880, 440, 0.32) },
};
