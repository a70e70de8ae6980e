/*
 * Builds a short sine tone in memory as a data URI, so that playing it needs no sound file. The
 * sample count fixes the buffer's size, the header is written first and the samples go in behind
 * it. Both take the rate and sample width from the same constants, which keeps them in step.
 */
import { bytesToBase64 } from "#src/lib/base64.ts";

export const KDS_ALERT_FALLBACK_TONE = { frequency: 880, durationMs: 120, delayMs: 0 };

const SAMPLE_RATE = 22_050;
const BYTES_PER_SAMPLE = 2;
const HEADER_BYTES = 44;
const PCM = 1;
const AMPLITUDE = 0.25;
const FADE_IN_SAMPLES = 160;
const FADE_OUT_SAMPLES = 180;

/** A sine tone as a mono 16-bit WAV file. It fades in and out so that it doesn't click. */
export function createKdsToneDataUri({
  frequency,
  durationMs,
}: {
  frequency: number;
  durationMs: number;
}): string {
  // 120 ms give floor(22050 × 0.12) = 2646 samples. A duration of zero still gives one.
  const count = Math.max(1, Math.floor((SAMPLE_RATE * durationMs) / 1000));
  const file = createWavFile(count * BYTES_PER_SAMPLE);
  for (let index = 0; index < count; index++) {
    // Climbs from 0 over the first 160 samples and falls to 1/180 at the last. In a tone shorter
    // than 340 samples the two fades overlap and multiply.
    const envelope = Math.min(1, index / FADE_IN_SAMPLES) * Math.min(1, (count - index) / FADE_OUT_SAMPLES);
    const value = AMPLITUDE * Math.sin((2 * Math.PI * frequency * index) / SAMPLE_RATE) * envelope;
    file.setInt16(HEADER_BYTES + index * BYTES_PER_SAMPLE, Math.round(32_767 * value), true);
  }
  return `data:audio/wav;base64,${bytesToBase64(new Uint8Array(file.buffer))}`;
}

function createWavFile(dataBytes: number): DataView {
  const bytes = new Uint8Array(HEADER_BYTES + dataBytes);
  const file = new DataView(bytes.buffer);
  const setText = (offset: number, text: string) => bytes.set(new TextEncoder().encode(text), offset);
  setText(0, "RIFF");
  // Counts only what follows this field: a file of 5336 bytes states 5328.
  file.setUint32(4, bytes.length - 8, true);
  setText(8, "WAVEfmt ");
  file.setUint32(16, 16, true); // Length of the format block.
  file.setUint16(20, PCM, true);
  file.setUint16(22, 1, true); // Channels.
  file.setUint32(24, SAMPLE_RATE, true);
  file.setUint32(28, SAMPLE_RATE * BYTES_PER_SAMPLE, true);
  file.setUint16(32, BYTES_PER_SAMPLE, true);
  file.setUint16(34, 8 * BYTES_PER_SAMPLE, true);
  setText(36, "data");
  file.setUint32(40, dataBytes, true);
  return file;
}
