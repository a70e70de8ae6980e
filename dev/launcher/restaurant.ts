import { mkdir } from "node:fs/promises";
import { issueDemoPairingCode, seedDemoRestaurant } from "../demo/seedDemo.ts";
import { startStandInServer } from "../server/standInServer.ts";
import { buildForBrowser, serveSources } from "../shell/buildForBrowser.ts";
import { type Admission, openDesk } from "./desk.ts";
import { INSTALL_PATH, SERVER_STATE_FILE, STATE_FOLDER } from "./folders.ts";

/** Starts all that the devices share: the pages, the stand-in server with the demo, the virtual printer. */
export async function startRestaurant({ hot }: { hot: boolean }): Promise<Admission> {
  await mkdir(STATE_FOLDER, { recursive: true });
  const sourcesUrl = await preparePages(hot);

  const server = await startStandInServer({
    stateFile: SERVER_STATE_FILE,
    onMail: (mail) => console.log(`[server] mail to ${mail.to}: code ${mail.code}`),
  });
  seedDemoRestaurant(server);

  const admit = () => ({ apiUrl: server.url, sourcesUrl, pairingCode: issueDemoPairingCode(server) });
  await openDesk(admit);
  return admit();
}

async function preparePages(hot: boolean): Promise<string | undefined> {
  if (hot) return serveSources(INSTALL_PATH);
  console.log("Building the pages…");
  await buildForBrowser(INSTALL_PATH);
  return undefined;
}
