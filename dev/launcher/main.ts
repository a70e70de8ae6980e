// `npm start` and `npm run dev`: the demo restaurant and one of its devices, in the browser shell.
import { rm } from "node:fs/promises";
import { parseArgs } from "node:util";
import { startHostProcess } from "../shell/hostProcess.ts";
import { banner } from "./banner.ts";
import { askRunningDesk } from "./desk.ts";
import { deviceFolder, INSTALL_PATH, STATE_FOLDER } from "./folders.ts";
import { openWindow } from "./openWindow.ts";
import { startRestaurant } from "./restaurant.ts";

const { device, reset, hot } = parseArgs({
  options: {
    device: { type: "string", default: "caja" },
    reset: { type: "boolean", default: false },
    hot: { type: "boolean", default: false },
  },
}).values;

if (!/^[\w-]+$/.test(device)) fail("A device's name may hold only letters, digits, _ and -.");

const running = await askRunningDesk();
if (reset && running) fail("Tolmar is running: stop it before starting afresh.");
if (reset) await rm(STATE_FOLDER, { recursive: true, force: true });

const admission = running ?? (await startRestaurant({ hot }));
const folder = deviceFolder(device);
const host = await startHostProcess({
  installPath: INSTALL_PATH,
  deviceFolder: folder,
  hostname: device,
  apiUrl: admission.apiUrl,
  sourcesUrl: admission.sourcesUrl,
});
if (!host)
  fail(`The device "${device}" did not start. If it is running already, name another with --device.`);

console.log(banner(device, host.openUrl, admission));
openWindow(host.openUrl, folder);

for (const signal of ["SIGINT", "SIGTERM"]) process.on(signal, () => host.quit());
await host.exited;
process.exit(0);

function fail(message: string): never {
  console.error(message);
  process.exit(1);
}
