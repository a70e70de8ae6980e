/*
 * Gives a test a camera that shows a QR code of its choosing. A worker-wide fixture owns one video
 * file in a temporary folder, the launch options point the browser at its path, and `showQr`
 * overwrites it in place while the browser keeps running.
 */
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import encodeQR from "qr";
import { test } from "./test.ts";

const WIDTH = 640;
const HEIGHT = 480;
const MODULE_PIXELS = 8;

type Camera = { videoFile: string; showQr(text: string): Promise<void> };

/** A journey in a browser whose camera is a video file, read anew each time the camera is switched on. */
export const testWithCamera = test.extend<object, { camera: Camera }>({
  camera: [
    async ({ browserName }, use) => {
      const folder = await mkdtemp(join(tmpdir(), `tolmar-${browserName}-camera-`));
      const videoFile = join(folder, "camera.y4m");
      const showQr = (text: string) => writeFile(videoFile, stillVideoOf(encodeQR(text, "raw")));
      // The browser is launched with this path, so a valid video has to exist before the fixture
      // is handed over.
      await showQr("0");
      await use({ videoFile, showQr });
      await rm(folder, { recursive: true, force: true });
    },
    { scope: "worker" },
  ],
  async launchOptions({ launchOptions, camera }, use) {
    const args = [
      "--use-fake-ui-for-media-stream",
      "--use-fake-device-for-media-stream",
      `--use-file-for-fake-video-capture=${camera.videoFile}`,
    ];
    await use({ ...launchOptions, args });
  },
});

/** One uncompressed frame, which the browser repeats: the modules in black, centred on white. */
function stillVideoOf(modules: boolean[][]): Buffer {
  const side = modules.length * MODULE_PIXELS;
  const brightness = Uint8Array.from({ length: WIDTH * HEIGHT }, (_, pixel) => {
    // With 25 modules the side is 200 pixels and the left margin 220: x = 219 gives column -1,
    // which finds no module and stays white, and x = 220 gives column 0. More than 60 modules
    // would be cropped at top and bottom.
    const column = Math.floor(((pixel % WIDTH) - (WIDTH - side) / 2) / MODULE_PIXELS);
    const row = Math.floor((Math.floor(pixel / WIDTH) - (HEIGHT - side) / 2) / MODULE_PIXELS);
    return modules[row]?.[column] ? 16 : 235;
  });
  const noColour = Buffer.alloc((WIDTH * HEIGHT) / 2, 128);
  const header = `YUV4MPEG2 W${WIDTH} H${HEIGHT} F10:1 Ip A1:1 C420jpeg\nFRAME\n`;
  return Buffer.concat([Buffer.from(header), brightness, noColour]);
}
