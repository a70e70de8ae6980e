/*
 * Checks the timing and the fallbacks of the alert sound on a fake clock, with a stub in place of
 * the browser's audio player. The helper records the source, start and end of each clip that
 * worked, so a test compares whole timelines in milliseconds. The last test looks at the bytes of
 * the generated tone instead.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createKdsToneDataUri, KDS_ALERT_FALLBACK_TONE } from "./fallbackTone.ts";
import { playKdsAlertSound } from "./playAlertSound.ts";

const TONE = createKdsToneDataUri(KDS_ALERT_FALLBACK_TONE);

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Plays on a speaker whose clips last `seconds`, and gives what sounded from when to when. */
async function listen(id: string, { repeat = 1, seconds = 1, broken = /^$/ }) {
  const heard: [source: string, from: number, to: number][] = [];
  // A plain function, because an arrow function cannot be called with new. The object it returns
  // becomes the player.
  vi.stubGlobal("Audio", function Audio(source: string) {
    const from = Date.now();
    const works = !broken.test(source);
    return {
      duration: seconds,
      play: () => (works ? Promise.resolve() : Promise.reject(new Error("Unsupported"))),
      // The player is paused after a failed start too, so broken clips must be kept out of the
      // record.
      pause: () => works && heard.push([source, from, Date.now()]),
      removeAttribute: vi.fn(),
      load: vi.fn(),
    };
  });
  // The clock has to run while the sound is awaited; awaiting the sound alone would hang on its
  // first timer.
  await Promise.all([playKdsAlertSound(id, { repeat }), vi.runAllTimersAsync()]);
  return heard;
}

test("repetitions follow one another with a pause", async () => {
  expect(await listen("alert-07", { repeat: 2 })).toEqual([
    ["/sounds/kds-alert-07.mp3", 0, 1060],
    ["/sounds/kds-alert-07.mp3", 1280, 2340],
  ]);
});

// 3.2 s would give 3260 ms and is capped at 2500. An unknown length costs ten readings of 40 ms
// before the same cap applies: 400 + 2500 = 2900.
test.each([
  [3.2, 2500],
  [Number.NaN, 2900],
])("a clip of %d s is cut at %i ms", async (seconds, end) => {
  expect(await listen("unknown", { seconds })).toEqual([["/sounds/kds-alert-01.mp3", 0, end]]);
});

test("a clip that cannot be played gives way to the generated tone, and that to silence", async () => {
  expect(await listen("alert-02", { broken: /mp3/ })).toEqual([[TONE, 0, 160]]);
  expect(await listen("alert-02", { broken: /./ })).toEqual([]);
});

test("the generated tone is a valid WAV file that fades in", () => {
  const base64 = TONE.replace("data:audio/wav;base64,", "");
  const file = Buffer.from(base64, "base64");
  expect(base64).toMatch(/^UklGRtAUAABXQVZFZm10IBAAAAABAAEAIlYAAESsAAACABAAZGF0YawUAAA/);
  // 2646 samples of 2 bytes behind a header of 44.
  expect(file).toHaveLength(5336);
  expect([0, 1, 2, 3, 4, 5, 6, 7].map((index) => file.readInt16LE(44 + 2 * index))).toEqual([
    0, 13, 49, 105, 173, 243, 307, 352,
  ]);
});
