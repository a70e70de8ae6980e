// `npm start` and `npm run dev`: the demo restaurant and one of its devices, in the browser shell.
import { startHostProcess } from "../shell/hostProcess.ts";
import { banner } from "./banner.ts";
import { askRunningDesk } from "./desk.ts";
import { deviceFolder, INSTALL_PATH } from "./folders.ts";
import { openWindow } from "./openWindow.ts";
import { startRestaurant } from "./restaurant.ts";

/**
 * The --hot flag may stand before or after the device name, since it is dropped before the words
 * are counted.
 */
const [device = "caja", ...others] = process.argv.slice(2).filter((word) => word !== "--hot");
// The name becomes a folder name, so slashes and dots are refused.
if (others.length > 0 || !/^\w[\w-]*$/.test(device))
  fail(
    'Use "npm start", or "npm start cocina" for another device. To start afresh, delete the folder .tolmar.',
  );

const hot = process.argv.includes("--hot");
/**
 * The desk is asked first, so a launcher that joins a running restaurant starts none, and its own
 * --hot has no effect.
 */
const admission = (await askRunningDesk()) ?? (await startRestaurant({ hot }));
const folder = deviceFolder(device);
const host = await startHostProcess({
  installPath: INSTALL_PATH,
  deviceFolder: folder,
  hostname: device,
  apiUrl: admission.apiUrl,
  sourcesUrl: admission.sourcesUrl,
});
if (!host)
  fail(
    `The device "${device}" did not start. If it is running already, name another, such as: npm start barra`,
  );

console.log(banner(device, host.openUrl, admission));
openWindow(host.openUrl, folder);

for (const signal of ["SIGINT", "SIGTERM"]) process.on(signal, () => host.quit());
await host.exited;
// Needed because the servers started in this process would otherwise keep it alive; exiting also
// closes the window.
process.exit(0);

function fail(message: string): never {
  console.error(message);
  process.exit(1);
}
