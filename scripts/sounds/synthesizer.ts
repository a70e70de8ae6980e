export const SAMPLE_RATE = 44_100;

/** A timbre: its partials as [multiple of the pitch, strength], and how fast it dies away (0 holds). */
export type Voice = { partials: readonly (readonly [number, number])[]; decay: number };

/** Times are in seconds. With `toHz` the pitch slides there over the note. */
export type Note = { at: number; length: number; hz: number; toHz?: number };

export type Sound = { voice: Voice; notes: readonly Note[] };

const ATTACK_SECONDS = 0.004;
const RELEASE_SECONDS = 0.02;
const PEAK = 0.85 * 32_767;

/** Mono samples, all sounds at the same peak so that none is lost under the extractor hood. */
export function synthesize({ voice, notes }: Sound): Int16Array {
  const seconds = Math.max(...notes.map((note) => note.at + note.length));
  const mix = new Float64Array(Math.ceil(seconds * SAMPLE_RATE)).map((_, index) =>
    notes.reduce((sum, note) => sum + sampleOf(voice, note, index / SAMPLE_RATE - note.at), 0),
  );
  const loudest = mix.reduce((peak, value) => Math.max(peak, Math.abs(value)), 0);
  return Int16Array.from(mix, (value) => Math.round((value / loudest) * PEAK));
}

function sampleOf({ partials, decay }: Voice, { length, hz, toHz = hz }: Note, time: number): number {
  if (time < 0 || time > length) return 0;
  const phase = 2 * Math.PI * time * (hz + ((toHz - hz) * time) / (2 * length));
  const edges = Math.min(1, time / ATTACK_SECONDS, (length - time) / RELEASE_SECONDS);
  const wave = partials.reduce((sum, [multiple, strength]) => sum + strength * Math.sin(multiple * phase), 0);
  return wave * edges * Math.exp(-decay * time);
}
