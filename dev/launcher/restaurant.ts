import { mkdir } from "node:fs/promises";
import { DEFAULT_ESC_POS_PORT } from "#src/printing/rules/printers/printerRules.ts";
import { seedDemoSalesWeek } from "../demo/salesWeek.ts";
import { issueDemoPairingCode, seedDemoRestaurant } from "../demo/seedDemo.ts";
import { drawTicket } from "../printer/drawTicket.ts";
import type { PrintedTicket } from "../printer/escPosReader.ts";
import { startVirtualPrinter } from "../printer/virtualPrinter.ts";
import { startStandInServer } from "../server/standInServer.ts";
import { buildForBrowser, serveSources } from "../shell/buildForBrowser.ts";
import { type Admission, openDesk } from "./desk.ts";
import { INSTALL_PATH, SERVER_STATE_FILE, STATE_FOLDER } from "./folders.ts";

const USUAL_SERVER_PORT = 4780;

/** Starts all that the devices share: the pages, the stand-in server with the demo, the virtual printer. */
export async function startRestaurant({ hot }: { hot: boolean }): Promise<Admission> {
  await mkdir(STATE_FOLDER, { recursive: true });
  const sourcesUrl = await preparePages(hot);

  const server = await startServer();
  const printer = await startPrinter();
  seedDemoRestaurant(server, { printerAddress: printer.address });
  seedDemoSalesWeek(server);

  const admit = () => ({ apiUrl: server.url, sourcesUrl, pairingCode: issueDemoPairingCode(server) });
  await openDesk(admit);
  return admit();
}

/** On the usual port when it is free, because the addresses of uploaded images name it. */
function startServer() {
  const start = (port?: number) =>
    startStandInServer({
      port,
      stateFile: SERVER_STATE_FILE,
      onMail: (mail) => console.log(`[server] mail to ${mail.to}: code ${mail.code}`),
    });
  return start(USUAL_SERVER_PORT).catch(() => start());
}

/** On the usual port when it is free: devices learn of another address only at their next sign-in. */
function startPrinter() {
  const onTicket = (ticket: PrintedTicket) => console.log(`[printer]\n${drawTicket(ticket)}`);
  return startVirtualPrinter({ port: DEFAULT_ESC_POS_PORT, onTicket }).catch(() =>
    startVirtualPrinter({ onTicket }),
  );
}

async function preparePages(hot: boolean): Promise<string | undefined> {
  if (hot) return serveSources(INSTALL_PATH);
  console.log("Building the pages…");
  await buildForBrowser(INSTALL_PATH);
  return undefined;
}
