// Writes the kitchen display's alert clips. They are committed, so this runs only when a score changes.
import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { Mp3Encoder } from "@breezystack/lamejs";
import { getKdsAlertSoundAsset } from "#src/orders/rules/kds/alertSounds.ts";
import { PROJECT_ROOT } from "./project.ts";
import { ALERT_SCORES } from "./sounds/alertScores.ts";
import { SAMPLE_RATE, synthesize } from "./sounds/synthesizer.ts";

const CHANNELS = 1;
const KILOBITS_PER_SECOND = 64;

// A new encoder for each clip, since an encoder carries audio over from one call to the next.
for (const [id, sound] of Object.entries(ALERT_SCORES)) {
  const encoder = new Mp3Encoder(CHANNELS, SAMPLE_RATE, KILOBITS_PER_SECOND);
  // The order counts: flush returns the samples still waiting for a full MP3 frame, and without it
  // the clip would lose its end.
  const frames = [encoder.encodeBuffer(synthesize(sound)), encoder.flush()];
  const file = join(PROJECT_ROOT, "public", getKdsAlertSoundAsset(id));
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, Buffer.concat(frames.map((bytes) => Buffer.from(bytes))));
}
