/*
 * Connects the page-facing channels to the host's features. Registration builds the table of
 * operations from the host's services and gives each one a handler on its channel. A call then
 * passes the sender check, runs its operation with the page's arguments, and has its result or
 * error wrapped by `answer`.
 */
import type { BridgeChannel } from "#src/bridge/channels.ts";
import { db, type Host, isAppUrl, liveWindow, requireWindow, secure } from "../app/host.ts";
import { resolveInfoChannel, sanitizeHostname } from "../buildIdentity.ts";
import { createHtmlToPdf } from "../files/htmlToPdf.ts";
import { saveFile } from "../files/saveFile.ts";
import { listBluetoothPrinters, printBluetooth } from "../printing/bluetooth.ts";
import { listPrinters, printRaw } from "../printing/windowsQueue.ts";
import type { BridgeSender } from "../shell/desktopShell.ts";
import { answer } from "./envelope.ts";
import { type BridgeServices, createOperations } from "./operations.ts";

export function registerIpc(host: Host): void {
  for (const [channel, operation] of Object.entries(createOperations(hostServices(host)))) {
    host.shell.pages.handle(channel as BridgeChannel, (sender, args) =>
      answer(() => {
        // Thrown inside `answer`, so a refusal reaches the page the same way as an operation's own
        // error, and before the arguments are touched.
        if (!isTrustedSender(host, sender))
          throw new Error("Origen no autorizado para el puente de escritorio.");
        return operation(...args);
      }),
    );
  }
}

/** Only the top frame of the main window, while it shows one of the application's own pages. */
function isTrustedSender(host: Host, { window, isMainFrame, frameUrl }: BridgeSender): boolean {
  // The explicit null test refuses a sender without a window, whatever `liveWindow` gives.
  return window !== null && window === liveWindow(host) && isMainFrame && isAppUrl(host, frameUrl);
}

function hostServices(host: Host): BridgeServices {
  const { shell, printPrograms } = host;
  return {
    shellVersion: shell.facts.shellVersion,
    info: () => ({
      version: shell.facts.appVersion,
      channel: resolveInfoChannel(host.build, shell.facts.installed),
      hostname: sanitizeHostname(shell.facts.hostname),
    }),
    // The database and the secure store are asked for when an operation needs them, not at
    // registration.
    db: () => db(host),
    secure: () => secure(host),
    // The window is looked up at each call, so a handler never holds on to an earlier one.
    listPrinters: () => listPrinters(requireWindow(host)),
    printRaw: (printerName, base64) => printRaw(printPrograms, printerName, base64),
    listBluetoothPrinters: () => listBluetoothPrinters(printPrograms),
    printBluetooth: (mac, base64) => printBluetooth(printPrograms, mac, base64),
    saveFile: (input) => saveFile(shell, requireWindow(host), input),
    htmlToPdf: createHtmlToPdf(shell),
  };
}
